import type { RecordList } from '../../core/records.ts'
import type { Asset } from '../../images/model/image.ts'
import type { Profile } from '../../styles/profiles.ts'
import type { ShipFormValues } from './formValues.ts'

/** Data that follows from the form's values and the current state of the shoot. */
export interface ShipFormData {
  images: RecordList<Asset>
  rawCount: number
  /** Counts photographs that are already in the catalog. Lightroom would not import them again. */
  previouslyShippedImageCount: number
  toShipCount: number
  /** Whether the program can show edits. */
  shouldShowEdit: boolean
  isEditToggledOn: boolean
  /** Whether the photographer drags the files into the program. */
  isDragged: boolean
  /** Whether the form asks for a catalog. Dragged files go into the one that is open. */
  isCatalogShown: boolean
  /** Whether an empty catalog exists for the installed version. */
  canCreateCatalog: boolean
  currentCatalog: string | undefined
  recentCatalogs: readonly string[]
  shipToVersion: string | undefined
  preEditSeedApplied: boolean
  /** The style to edit with until another is chosen. */
  defaultProfile: Profile | undefined
}

/** The form at the moment it is sent. */
export interface SentShipForm {
  /** Identifies this opening of the form. The shipment gets the same id. */
  modalId: string
  values: ShipFormValues
  data: ShipFormData
}
