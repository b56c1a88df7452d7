import { appStore } from '../../core/store.ts'
import { selectGeneratePreviewsActive } from '../../preferences/select.ts'
import { skipIngestSuggestionForMemoryCard } from '../../projects/creation.ts'
import type { CreateProjectParams } from '../../projects/model/creation.ts'
import { createProjectFlow } from '../../projects/state.ts'

/** Makes a project of a folder. Gives whether one can be made of these paths. */
export async function createProjectFromDrop(
  [path, ...others]: readonly string[],
  params: CreateProjectParams,
  replace = false,
): Promise<boolean> {
  if (!path || others.length) return false
  const name = tessaryApi.fileHelper.path.basename(path) || path
  const state = appStore.getState()
  appStore.dispatch(
    createProjectFlow({
      name,
      path,
      generatePreviews: selectGeneratePreviewsActive(state),
      skipIngestSuggestion: params.skipIngestionSuggestionOnce || skipIngestSuggestionForMemoryCard.get(),
      inAdvance: { replace, formState: { ...params, name, path } },
    }),
  )
  return true
}
