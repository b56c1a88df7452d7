import { separatorOf } from '../../core/fileNames.ts'
import type { Profile } from '../../styles/profiles.ts'
import { MANUAL_CATALOG_VALUE, newCatalogPath } from './catalogs.ts'
import type { ShipFormValues } from './formValues.ts'
import type { ShipOperationArguments } from './operations.ts'
import { isPluginShipProgram } from './programs.ts'

interface Given {
  /** The chosen styles. Empty for programs that cannot show edits. */
  profiles: readonly Profile[]
  /** Style ids, keyed by image id, when each photograph keeps its own. */
  ownPresets?: ReadonlyMap<string, string>
  programPath: string
  imageIds: readonly string[]
  toShipCount: number
  currentCatalog?: string
  recentCatalog?: string
  isPluginThere: boolean
  onEdited: () => void
}

/** Returns the operations in order: the files are transferred first, then edited, then opened. */
export function shipOperations(values: ShipFormValues, given: Given): ShipOperationArguments[] {
  const { program, copyMove, edit, imageSelection } = values
  const { profiles, ownPresets } = given
  // the plug-in opens all photographs with the same style
  const shipWithPlugin =
    given.isPluginThere &&
    !ownPresets &&
    profiles.length > 0 &&
    program.toggledOn &&
    program.shipTo === 'lightroomClassic'
  const operations: ShipOperationArguments[] = []
  if (copyMove.toggledOn) {
    const { transferOperation: type, destination, destinationRelationship, projectAction } = copyMove
    const isEdited = profiles.length > 0
    const presetForAll = ownPresets ? undefined : profiles[0]?.id
    operations.push({ type, destination, destinationRelationship, projectAction, isEdited, presetForAll })
  }
  if (profiles.length)
    operations.push({
      type: 'edit',
      editProfiles: profiles.map((profile, index) => ({
        ...profile,
        output: shipWithPlugin || (ownPresets ? isPluginShipProgram(program.shipTo) : index) ? 'snapshot' : 'cameraRaw',
      })),
      ownPresets,
      editPreferences: edit.preferences,
      onComplete: given.onEdited,
    })
  if (program.toggledOn)
    operations.push({
      type: 'ship',
      editingProgram: { id: program.shipTo, path: given.programPath },
      imageIds: given.imageIds,
      currentCatalog: given.currentCatalog,
      selectedImagesToShipCount: given.toShipCount,
      lrCatalogPath: catalogPath(program),
      imageSelectionMode: imageSelection.imageSelectionMode,
      shouldCreateCatalog: program.catalogSelectionMode === 'new-catalog',
      mostRecentLRCatalog: given.recentCatalog,
      shipWithPlugin,
      snapshot: profiles[0]?.name,
      snapshotStyles: profiles,
    })
  if (shipWithPlugin) operations.push({ type: 'applySnapshots' })
  return operations
}

/** Returns an empty path for the catalog that is open or was used last. */
function catalogPath({ catalogSelectionMode, chosenLrCatalog, newCatalogDirPath, newCatalogName }: Program): string {
  if (catalogSelectionMode === 'recent-catalog') return ''
  if (catalogSelectionMode === 'existing-catalog')
    return chosenLrCatalog === MANUAL_CATALOG_VALUE ? '' : (chosenLrCatalog ?? '')
  const folder = newCatalogDirPath ?? ''
  return newCatalogPath(folder, newCatalogName ?? '', separatorOf(folder))
}
type Program = ShipFormValues['program']
