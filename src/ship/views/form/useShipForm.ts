/*
 * Owns the state of the ship form and shares it with the sections through a context.
 * useNewShipForm creates the state, derives the values in effect and the data about images and
 * catalogs from it, and validates the result on each render. Sections read that through
 * useShipForm and write through change, which starts the next round. On submit the destination is
 * compared afresh, the form is validated once more, and the caller's submit runs if no errors
 * remain.
 */
import { createContext, use, useEffect, useMemo, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import type { AppStore, RootState } from '../../../core/store.ts'
import { selectIsFlagEnabled } from '../../../core/surroundings.ts'
import { selectActiveProjectId, selectActiveProjectPath } from '../../../projects/select.ts'
import { selectImagesToShip, selectRawCount } from '../../images.ts'
import { computeDestinationRelationship } from '../../model/destination.ts'
import { type ShipFormErrors, validateShipForm } from '../../model/form.ts'
import type { SentShipForm, ShipFormData } from '../../model/formData.ts'
import type { ShipFormValues } from '../../model/formValues.ts'
import { canDragDropShip, isEditShipProgram } from '../../model/programs.ts'
import { openShipForm, rememberShipForm } from '../../opening.ts'
import { selectShipToVersion } from '../../select.ts'
import { useCanCreateCatalog, useImportedCount, useLightroomCatalogs } from './useLightroomCatalogs.ts'

/** The state of the form, which its sections read and change. */
export interface ShipForm extends SentShipForm {
  errors: ShipFormErrors | undefined
  isSubmitting: boolean
  /**
   * Merges the changes into one group of the values; fields that are not named keep their value.
   */
  change: <Group extends keyof ShipFormValues>(group: Group, changes: Partial<ShipFormValues[Group]>) => void
}

export const ShipFormContext = createContext<ShipForm | null>(null)
/**
 * The assertion hides the null that the context holds by default. A component rendered outside the
 * provider gets null and fails as soon as it reads a field.
 */
export const useShipForm = (): ShipForm => use(ShipFormContext)!

/** Holds the form's state while it is open. Only the photographer changes it. */
export function useNewShipForm(submit: (form: ShipForm) => Promise<void>): ShipForm & { submit: () => void } {
  const store = useStore() as AppStore
  const projectId = useSelector(selectActiveProjectId)
  const source = useSelector(selectActiveProjectPath)
  // The state initializer runs once per mount, so the id stays the same for as long as the form is
  // open and ties its analytics events together.
  const [modalId] = useState(() => crypto.randomUUID())
  // Read from the store once. Later changes to the store do not overwrite what the photographer
  // has entered.
  const [opening] = useState(() => openShipForm(store.getState()))
  const [chosen, setValues] = useState(opening.values)
  const [hasTried, setTried] = useState(false)
  const [isSubmitting, setSubmitting] = useState(false)
  // Remembers the raw choice rather than the adjusted values, so a 'new-catalog' choice is not
  // lost just because the check for it has not answered yet. It also runs once after mounting.
  useEffect(() => rememberShipForm(chosen, projectId), [chosen, projectId])

  const shipToVersion = useSelector((state: RootState) => selectShipToVersion(state, chosen.program.shipTo))
  const canCreateCatalog = useCanCreateCatalog(shipToVersion)
  // canCreateCatalog starts as false, so a remembered 'new-catalog' counts as 'recent-catalog'
  // until the check succeeds; then the original choice takes effect by itself.
  const values = useMemo(() => (canCreateCatalog ? chosen : withoutNewCatalog(chosen)), [canCreateCatalog, chosen])
  const data: ShipFormData = {
    ...useShipFormData(values, isSubmitting),
    shipToVersion,
    canCreateCatalog,
    preEditSeedApplied: opening.preEditSeedApplied,
    defaultProfile: opening.defaultProfile,
  }
  // Computed on each render but mostly held back until the first attempt to submit. The exception
  // is a bad destination relationship, which brings the copyMove errors out at once.
  const errors = validateShipForm(values, data.isCatalogShown)
  const form: ShipForm = {
    modalId,
    values,
    errors: hasTried ? errors : errors?.copyMove?.destinationRelationship ? { copyMove: errors.copyMove } : undefined,
    isSubmitting,
    // Builds on the latest state instead of this render's values, so two changes in a row do not
    // undo each other.
    change: (group, changes) => setValues(now => ({ ...now, [group]: { ...now[group], ...changes } })),
    data,
  }
  return {
    ...form,
    submit() {
      if (isSubmitting) return
      setTried(true)
      // A remembered folder has not been compared with the folder of the shoot yet.
      const { destination } = values.copyMove
      // A missing project path is compared as an empty string, as in the transfer section.
      const destinationRelationship = computeDestinationRelationship(destination, source ?? '')
      const checked = { ...values, copyMove: { ...values.copyMove, destinationRelationship } }
      setValues(checked)
      // Stops here with the errors now visible, because setTried and setValues have already been
      // called. It has to validate checked, since values still belongs to this render and lacks
      // the fresh relationship.
      if (validateShipForm(checked, data.isCatalogShown)) return
      setSubmitting(true)
      // form also carries this render's values, so they are replaced by the checked ones. finally
      // unlocks the form whether the shipment succeeds or fails.
      void submit({ ...form, values: checked }).finally(() => setSubmitting(false))
    },
  }
}

function useShipFormData(
  { program, imageSelection, edit }: ShipFormValues,
  isSubmitting: boolean,
): Omit<ShipFormData, 'shipToVersion' | 'canCreateCatalog' | 'preEditSeedApplied' | 'defaultProfile'> {
  const images = useSelector((state: RootState) => selectImagesToShip(state, imageSelection))
  const rawCount = useSelector((state: RootState) => selectRawCount(state, images))
  const isDragged = useSelector((state: RootState) =>
    canDragDropShip(program.shipTo, selectIsFlagEnabled(state, 'dragDropShipMac')),
  )
  const isClassic = program.shipTo === 'lightroomClassic'
  const { currentCatalog, recentCatalogs } = useLightroomCatalogs(isClassic && !isSubmitting)
  // The open catalog takes precedence; failing that, the first of the recent ones is used.
  const catalog = targetCatalog(program, currentCatalog ?? recentCatalogs[0])
  // The count lowers toShipCount while the program is toggled on: of 10 images with 4 already
  // imported, 6 remain. With the program toggled off, all 10 count. Programs other than Classic
  // pass no catalog and get 0.
  const previouslyShippedImageCount = useImportedCount(images, isClassic ? catalog : undefined)
  const shouldShowEdit = isEditShipProgram(program.shipTo)
  return {
    images,
    rawCount,
    previouslyShippedImageCount,
    toShipCount: program.toggledOn ? Math.max(0, images.length - previouslyShippedImageCount) : images.length,
    shouldShowEdit,
    isEditToggledOn: shouldShowEdit && edit.toggledOn,
    isDragged,
    isCatalogShown: isClassic && !isDragged,
    currentCatalog,
    recentCatalogs,
  }
}

/** Leaves out a new catalog, because the installed version may have changed since it was chosen. */
const withoutNewCatalog = (values: ShipFormValues): ShipFormValues =>
  values.program.catalogSelectionMode === 'new-catalog'
    ? { ...values, program: { ...values.program, catalogSelectionMode: 'recent-catalog' } }
    : values

function targetCatalog(program: ShipFormValues['program'], lastUsed: string | undefined): string | undefined {
  // A catalog that does not exist yet contains no photographs, so there is nothing to count.
  if (program.catalogSelectionMode === 'new-catalog') return undefined
  return program.catalogSelectionMode === 'recent-catalog' ? lastUsed : program.chosenLrCatalog
}
