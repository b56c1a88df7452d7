import { appStore } from '../../../core/store.ts'
import type { StyleBuilderFormValues } from '../../model/selections.ts'

export type BuilderActivity = 'add' | 'review'

interface StyleBuilderTabContext {
  formValues?: StyleBuilderFormValues
  selectedCatalogPaths?: readonly string[]
  activity?: BuilderActivity
}

/** Keyed by tab id, and forgotten when the program quits. */
const contexts = new Map<string, StyleBuilderTabContext>()

/** Returns the tab of a style. While its page opens, another tab can still be the active one. */
export const tabOfStyle = (styleId: string) =>
  appStore.getState().tabBar.tabs.find(({ entityType, entityId }) => entityType === 'profile' && entityId === styleId)

/** Remembers the photographer's place in the builder, for when they return to its tab. */
export const styleBuilderTabMemory = {
  getTabContext(styleId: string): StyleBuilderTabContext | undefined {
    const context = contexts.get(tabOfStyle(styleId)?.id ?? '')
    return context?.formValues && context.formValues.profileId !== styleId
      ? { ...context, formValues: undefined }
      : context
  },
  remember(styleId: string, change: StyleBuilderTabContext): void {
    const tab = tabOfStyle(styleId)
    if (tab) contexts.set(tab.id, { ...contexts.get(tab.id), ...change })
  },
}
