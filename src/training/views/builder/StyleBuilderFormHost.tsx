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

/** Holds what the photographer chooses. It begins with what the tab remembers, or with what the style knows already. */
export function StyleBuilderFormHost({ styleId, ...page }: StyleBuilderFormHostProps) {
  const form = useNewBuilderForm(
    () =>
      styleBuilderTabMemory.getTabContext(styleId)?.formValues ?? {
        profileId: styleId,
        filters: defaultBuilderFilters(page.catalogList),
        selections: selectionsFromTrainingData(page.catalogList.trainingDataCatalogs),
      },
  )
  return (
    <BuilderFormProvider value={form}>
      <StyleBuilderPage {...page} />
    </BuilderFormProvider>
  )
}
