import { appStore } from '../../../core/store.ts'
import { selectProfileById } from '../../../styles/profiles.ts'
import type { CatalogList } from '../../model/catalogList.ts'
import { defaultBuilderFilters, selectionsFromTrainingData } from '../../model/selections.ts'
import { BuilderFormProvider, useNewBuilderForm } from './form.ts'
import { StyleBuilderPage } from './StyleBuilderPage.tsx'
import { styleBuilderTabMemory } from './tabMemory.ts'

interface StyleBuilderFormHostProps {
  styleId: string
  catalogList: CatalogList
  manuallyAddCatalogs: () => void
}

/**
 * Holds the photographer's choices. They start with what the tab remembers, or with what the style has learned from.
 */
export function StyleBuilderFormHost({ styleId, ...page }: StyleBuilderFormHostProps) {
  const form = useNewBuilderForm(() => {
    const values = styleBuilderTabMemory.getTabContext(styleId)?.formValues ?? {
      profileId: styleId,
      filters: defaultBuilderFilters(page.catalogList),
      selections: selectionsFromTrainingData(page.catalogList.trainingDataCatalogs),
    }
    // From both kinds of images, a style would learn only the more frequent one. A trained style keeps its kind.
    const { presetType, hasModel } = selectProfileById(appStore.getState(), styleId) ?? {}
    const colourType = (hasModel ? presetType : values.filters.colourType) ?? 'colour'
    return { ...values, filters: { ...values.filters, colourType } }
  })
  return (
    <BuilderFormProvider value={form}>
      <StyleBuilderPage {...page} />
    </BuilderFormProvider>
  )
}
