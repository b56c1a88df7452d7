import type { Filters } from '../../images/model/filter.ts'
import type { Profile } from '../../styles/profiles.ts'
import type { EditingProgramId } from './programs.ts'

/** Where the chosen folder lies, seen from that of the shoot. */
export type DestinationRelationship = 'self' | 'child' | 'parent' | 'sibling' | 'none'

export type ImageSelectionMode = 'filters' | 'project' | 'all' | 'selected'

export interface EditPreferences {
  autoLevel: boolean
  filmGrain: boolean
  lensCorrection: boolean
}

/** What the photographer chose: which photographs go where, and what is done with them on the way. */
export interface ShipFormValues {
  program: {
    toggledOn: boolean
    shipTo: EditingProgramId
    catalogSelectionMode: 'recent-catalog' | 'existing-catalog' | 'new-catalog'
    /** "manual-catalog": none is picked yet. */
    chosenLrCatalog?: string
    manuallyAddedCatalogs: string[]
    newCatalogName?: string
    newCatalogDirPath?: string
  }
  copyMove: {
    toggledOn: boolean
    transferOperation: 'copy' | 'move'
    projectAction: 'create' | 'none'
    destination: string
    destinationRelationship: DestinationRelationship
  }
  imageSelection: {
    imageSelectionMode: ImageSelectionMode
    filters: Filters
    shipFilterMethod: 'any' | 'all'
  }
  edit: {
    toggledOn: boolean
    /** The photographs open with the first, unless each keeps its own; the others are added as snapshots. */
    selectedProfiles: Profile[]
    /** What the photographs are shown in, "no style" too. Absent once one was chosen for all. */
    ownPresetIds?: readonly string[]
    /** The first was chosen elsewhere, for the next edit of this shoot: what its photographs are shown in does not count. */
    isWished?: boolean
    preferences: EditPreferences
  }
  /** What the photographer would like to ship to. */
  otherProgram: { selected?: string; userProvidedProgramName?: string }
}

/** What is kept for all shoots. */
export interface RememberedShipValues {
  imageSelection?: Partial<Pick<ShipFormValues['imageSelection'], 'imageSelectionMode'>>
  program?: Partial<Pick<ShipFormValues['program'], 'toggledOn' | 'shipTo'>>
  copyMove?: Partial<Pick<ShipFormValues['copyMove'], 'toggledOn' | 'transferOperation' | 'projectAction'>>
  edit?: Partial<Pick<ShipFormValues['edit'], 'toggledOn' | 'preferences'>>
}
/** What is kept for one. */
export interface RememberedProjectShipValues {
  imageSelection?: Partial<Pick<ShipFormValues['imageSelection'], 'filters'>>
  program?: Partial<Omit<ShipFormValues['program'], 'toggledOn' | 'shipTo'>>
  edit?: Partial<Pick<ShipFormValues['edit'], 'selectedProfiles' | 'isWished'>>
  copyMove?: Partial<Pick<ShipFormValues['copyMove'], 'destination'>>
}
