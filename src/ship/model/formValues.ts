import type { Filters } from '../../images/model/filter.ts'
import type { Profile } from '../../styles/profiles.ts'
import type { EditingProgramId } from './programs.ts'

/** The position of the chosen folder in relation to the folder of the shoot. */
export type DestinationRelationship = 'self' | 'child' | 'parent' | 'sibling' | 'none'

export type ImageSelectionMode = 'filters' | 'project' | 'all' | 'selected'

export interface EditPreferences {
  autoLevel: boolean
  filmGrain: boolean
  lensCorrection: boolean
}

/** The photographer's choices: which photographs to ship, where, and what to do with them on the way. */
export interface ShipFormValues {
  program: {
    toggledOn: boolean
    shipTo: EditingProgramId
    catalogSelectionMode: 'recent-catalog' | 'existing-catalog' | 'new-catalog'
    /** It is "manual-catalog" until one is chosen. */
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
    /** The photographs open with the first style, unless each keeps its own. The others are added as snapshots. */
    selectedProfiles: Profile[]
    /** The styles that the photographs have, including "no style". Undefined once one style was chosen for all. */
    ownPresetIds?: readonly string[]
    /** Whether the first style was requested for the next edit of this shoot. It then replaces the photographs' own. */
    isWished?: boolean
    preferences: EditPreferences
  }
  /** The program that the photographer would like to ship to. */
  otherProgram: { selected?: string; userProvidedProgramName?: string }
}

/** Values that are remembered for all shoots. */
export interface RememberedShipValues {
  imageSelection?: Partial<Pick<ShipFormValues['imageSelection'], 'imageSelectionMode'>>
  program?: Partial<Pick<ShipFormValues['program'], 'toggledOn' | 'shipTo'>>
  copyMove?: Partial<Pick<ShipFormValues['copyMove'], 'toggledOn' | 'transferOperation' | 'projectAction'>>
  edit?: Partial<Pick<ShipFormValues['edit'], 'toggledOn' | 'preferences'>>
}
/** Values that are remembered for one shoot. */
export interface RememberedProjectShipValues {
  imageSelection?: Partial<Pick<ShipFormValues['imageSelection'], 'filters'>>
  program?: Partial<Omit<ShipFormValues['program'], 'toggledOn' | 'shipTo'>>
  edit?: Partial<Pick<ShipFormValues['edit'], 'selectedProfiles' | 'isWished'>>
  copyMove?: Partial<Pick<ShipFormValues['copyMove'], 'destination'>>
}
