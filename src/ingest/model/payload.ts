/*
 * Turns the chosen origins into one copy order each, and gathers figures about the choice for
 * usage events. Marks are shared by all origins, so a photograph that two origins contain is
 * ordered by the first of them alone. An origin left with nothing still gets an order, with empty
 * `paths`, which is why `countImages` adds up paths instead of orders.
 */
import { selectionStateAnalytics } from '../../analytics/values.ts'
import type { IngestPayload } from '../../projects/model/creation.ts'
import type { IngestState } from '../state.ts'
import { activeImages } from './selection.ts'

interface Settings {
  destination: string
  dontIncludeDuplicates: boolean
  renameFiles: boolean
}

/** Returns the order for the engine from the choices on the page. Each photograph is included only once. */
export function ingestPayload(state: IngestState, settings: Settings): IngestPayload {
  const { origins, marks, backups } = state
  const { destination, dontIncludeDuplicates, renameFiles } = settings
  const ordered = new Set<number>()
  const orders = origins.map(origin => {
    // The mark is tested first, so `ordered` holds only marked photographs. The size on the left
    // is read before `add` runs, so the comparison is true only for a mark that was not yet in the
    // set.
    const images = activeImages([origin]).filter(({ mark }) => marks[mark] && ordered.size < ordered.add(mark).size)
    const paths = images.map(({ path }) => path)
    return { source: origin.path, destination, flatten: !origin.maintainFolderStructure, paths }
  })
  const active = activeImages(origins)
  // Counts files, not photographs: one with three `types` adds 3, and one with an empty list still
  // adds 1.
  const files = active.reduce((sum, { mark, types }) => sum + (ordered.has(mark) ? types.length || 1 : 0), 0)
  const count = (isSo: (origin: IngestState['origins'][number]) => boolean) =>
    selectionStateAnalytics(origins.filter(isSo).length, origins.length)
  const choice = {
    all_images: ordered.size === active.length,
    dont_include_duplicates: dontIncludeDuplicates,
    file_count: files,
    include_subfolders: count(({ includeSubfolders }) => includeSubfolders),
    maintain_folder_structure: count(({ maintainFolderStructure }) => maintainFolderStructure),
    origin_count: orders.length,
    rename_files: renameFiles,
  }
  return { orders, backups, copyDuplicates: !dontIncludeDuplicates, renameFiles, choice }
}

export const countImages = ({ orders }: Pick<IngestPayload, 'orders'>) =>
  orders.reduce((sum, { paths }) => sum + paths.length, 0)
