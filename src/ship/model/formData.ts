import type { RecordList } from '../../core/records.ts'
import type { Asset } from '../../images/model/image.ts'
import type { Profile } from '../../styles/profiles.ts'
import type { ShipFormValues } from './formValues.ts'

/** What follows from the values, and from the shoot as it is now. */
export interface ShipFormData {
  images: RecordList<Asset>
  rawCount: number
  /** Already in the catalog: Lightroom would not take them again. */
  previouslyShippedImageCount: number
  toShipCount: number
  /** The program can show edits. */
  shouldShowEdit: boolean
  isEditToggledOn: boolean
  /** The photographer drags the files into the program. */
  isDragged: boolean
  /** A catalog is chosen here; files that are dragged over go into the one that is open. */
  isCatalogShown: boolean
  /** There is an empty one for the installed version. */
  canCreateCatalog: boolean
  currentCatalog: string | undefined
  recentCatalogs: readonly string[]
  shipToVersion: string | undefined
  preEditSeedApplied: boolean
  /** The style to edit with while no other is chosen. */
  defaultProfile: Profile | undefined
}

/** The form as it is sent. */
export interface SentShipForm {
  /** Of this opening; the ship that follows has it too. */
  modalId: string
  values: ShipFormValues
  data: ShipFormData
}
