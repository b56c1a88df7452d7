import { appStore } from '../../../core/store.ts'
import type { StyleBuilderFormValues } from '../../model/selections.ts'

export type BuilderActivity = 'add' | 'review'

interface StyleBuilderTabContext {
  formValues?: StyleBuilderFormValues
  selectedCatalogPaths?: readonly string[]
  activity?: BuilderActivity
}

/** By the tab. For this run only. */
const contexts = new Map<string, StyleBuilderTabContext>()

/** The tab of a style: another one can still be the active one when its page shows. */
export const tabOfStyle = (styleId: string) =>
  appStore.getState().tabBar.tabs.find(({ entityType, entityId }) => entityType === 'profile' && entityId === styleId)

/** Where the photographer was in the builder, for when they come back to its tab. */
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
