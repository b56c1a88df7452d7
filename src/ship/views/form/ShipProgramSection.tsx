/*
 * Chooses the editing program and, where the form data call for it, the catalog that receives the
 * photographs. The catalog mode decides which further fields appear: a name and folder for a new
 * catalog, a picker for an existing one, and nothing more for the recent one. The parts pass no
 * values to each other; each reads the shared form and writes its own patch to 'program'. Changing
 * the program also adapts the edit settings.
 */
import { Folder } from 'lucide-react'
import { useEffect, useState } from 'react'
import { track } from '../../../analytics/events/track.ts'
import { lastPathSegment } from '../../../core/fileNames.ts'
import { FormRowLabel, ToggleSwitch } from '../../../ui/forms/formParts.tsx'
import { PathSelector } from '../../../ui/forms/PathSelector.tsx'
import { ShortenedPath } from '../../../ui/forms/ShortenedPath.tsx'
import { TextInput } from '../../../ui/forms/TextInput.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select, type SelectOption } from '../../../ui/menus/Select.tsx'
import { CATALOG_SUFFIX, listedCatalogs, MANUAL_CATALOG_VALUE, shownCatalogName } from '../../model/catalogs.ts'
import { editFor } from '../../model/form.ts'
import type { EditingProgramId } from '../../model/programs.ts'
import { editingProgramOptions } from '../../model/programs.ts'
import { useShipForm } from './useShipForm.ts'

/**
 * Limits the two catalog menus, whose popups open near the bottom of the form; the program menu
 * sets no limit.
 */
const POPUP_HEIGHT = 200

/** Chooses the program that opens the photographs. */
export function ShipProgramSection() {
  const { t } = useTranslation()
  const { values, change, data, modalId } = useShipForm()
  const { program, edit } = values

  function toggle(toggledOn: boolean) {
    change('program', { toggledOn })
    track(toggledOn ? 'ship_open_in_editing_program' : 'ship_disable_open_in_editing_program', { modal_id: modalId })
  }
  function shipTo(id: EditingProgramId) {
    // The new id is passed explicitly, because `program.shipTo` still holds the old program here.
    // The edit settings have to follow the program, since programs differ in how many styles they
    // take.
    change('edit', editFor(id, edit))
    change('program', { shipTo: id })
  }
  // 'other' has no switch of its own. For the rest, switching off hides the program menu and the
  // catalog fields but leaves their values in the form.
  return (
    <>
      <FormRowLabel className="mb-3 justify-between">
        <span id="editing-program-label">{t('ship.shipModal.editingProgram.label')}</span>
        {program.shipTo !== 'other' && (
          <ToggleSwitch
            id="editing-program"
            testId="editing-program-toggle"
            aria-labelledby="editing-program-label"
            checked={program.toggledOn}
            onChange={toggle}
          />
        )}
      </FormRowLabel>
      {program.toggledOn && (
        <div className="flex flex-col gap-3">
          <Select
            bordered
            testId="ship-to-select"
            label={t('ship.shipModal.editingProgram.label')}
            value={program.shipTo}
            options={editingProgramOptions(t) as SelectOption<EditingProgramId>[]}
            onChange={shipTo}
          />
          {data.isCatalogShown && <CatalogSelectionOptions />}
          {data.isDragged && <p className="text-12 leading-4">{t('ship.shipModal.editingProgram.dragDrop')}</p>}
        </div>
      )}
    </>
  )
}

function CatalogSelectionOptions() {
  const { t } = useTranslation()
  const { values, change, data } = useShipForm()
  const { catalogSelectionMode: mode } = values.program
  // The current catalog comes before the most recent one. If neither exists, the label below is
  // given false in place of a name.
  const lastUsed = data.currentCatalog ?? data.recentCatalogs[0]
  const labels = {
    'existing-catalog': t('ship.shipModal.programForm.catalogSelectionMethod.option.existing'),
    'new-catalog': t('ship.shipModal.programForm.catalogSelectionMethod.option.new'),
    'recent-catalog': t({
      id: 'ship.shipModal.programForm.catalogSelectionMethod.option.lastUsed',
      values: {
        isCurrent: !!data.currentCatalog,
        lastUsed: lastUsed ? shownCatalogName(lastPathSegment(lastUsed)) : false,
      },
    }),
  }
  // The order here is the order of the menu. Creating a catalog is left out if the form data do
  // not allow it; the other two modes are offered regardless.
  const offered = (['existing-catalog', 'new-catalog', 'recent-catalog'] as const).filter(
    value => value !== 'new-catalog' || data.canCreateCatalog,
  )
  return (
    <>
      <Select
        bordered
        testId="ship-catalog-options"
        label={labels[mode]}
        popupMaxHeight={POPUP_HEIGHT}
        value={mode}
        options={offered.map(value => ({ type: 'item', value, label: labels[value] }))}
        onChange={catalogSelectionMode => change('program', { catalogSelectionMode })}
      />
      {mode === 'new-catalog' && <NewCatalogFields />}
      {mode === 'existing-catalog' && <ExistingCatalogPicker />}
    </>
  )
}

function NewCatalogFields() {
  const { t } = useTranslation()
  const { values, errors, change } = useShipForm()
  // Holds the text while it is being typed. The form receives it on blur and trimmed, so " Summer
  // 12 " is stored as "Summer 12" and typing does not change the form with each key. Code that
  // reads the form sees the old name until the field loses focus.
  const [name, setName] = useState(values.program.newCatalogName ?? '')
  return (
    <>
      <TextInput
        testId="new-catalog-name"
        placeholder={t('ship.shipModal.newCatalog.namePlaceholder')}
        value={name}
        error={t(errors?.program?.newCatalogName)}
        onChange={event => setName(event.target.value)}
        onBlur={() => change('program', { newCatalogName: name.trim() })}
      />
      <PathSelector
        selectedPath={values.program.newCatalogDirPath}
        onPathSelected={newCatalogDirPath => change('program', { newCatalogDirPath })}
        error={t(errors?.program?.newCatalogDirPath)}
        labelMessage={t('ship.shipModal.newCatalog.chooseLocation.label')}
        buttonMessage={t('ship.shipModal.newCatalog.chooseLocation.button')}
        dialogButtonLabel={t('ship.shipModal.newCatalog.dialogButtonLabel')}
        dialogMessage={t('ship.shipModal.newCatalog.dialogMessage')}
      />
    </>
  )
}

function ExistingCatalogPicker() {
  const { t } = useTranslation()
  const { values, change, data } = useShipForm()
  const { chosenLrCatalog, manuallyAddedCatalogs } = values.program
  const { currentCatalog, recentCatalogs } = data
  // Passes over the catalog that the recent mode already offers. With no current catalog and
  // recent ones A and B, that mode stands for A, so the picker starts at B; with a current catalog
  // C it stands for C, so the picker starts at A. A single recent catalog is used either way, and
  // without any catalog the result is undefined.
  const first = (currentCatalog ? recentCatalogs[0] : recentCatalogs[1]) ?? recentCatalogs[0] ?? currentCatalog
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen once, as soon as a catalog is known
  useEffect(() => {
    // A choice already in the form is kept, so returning to this mode does not reset it. With no
    // catalog known, the manual entry is chosen.
    if (!chosenLrCatalog) change('program', { chosenLrCatalog: first ?? MANUAL_CATALOG_VALUE })
  }, [chosenLrCatalog, first])

  async function chooseFile() {
    const { filePaths } = await tessaryApi.dialog.showOpenDialog({
      buttonLabel: t('ship.shipModal.programForm.manuallySelect.dialog.button'),
      title: t('ship.shipModal.programForm.manuallySelect.dialog.message'),
      properties: ['openFile'],
      filters: [
        { name: t('ship.shipModal.programForm.manuallySelect.dialog.lrcatFilter'), extensions: [CATALOG_SUFFIX] },
      ],
    })
    // Cancelling the dialog gives an empty list, so the path is undefined and the form stays as it
    // was.
    const path = filePaths[0]
    // Adds the path and selects it in one change, so the menu is not asked to show a value that is
    // missing from its options.
    if (path) change('program', { manuallyAddedCatalogs: [...manuallyAddedCatalogs, path], chosenLrCatalog: path })
  }
  // The value is an empty string only until the effect above has filled in a choice.
  return (
    <Select
      bordered
      testId="existing-catalogs-options"
      label={t('ship.shipModal.programForm.catalogSelectionMethod.option.existing')}
      popupMaxHeight={POPUP_HEIGHT}
      value={chosenLrCatalog ?? ''}
      onChange={path => change('program', { chosenLrCatalog: path })}
      options={[
        {
          type: 'item',
          value: MANUAL_CATALOG_VALUE,
          label: t('ship.shipModal.chooseLRCatalog.manualCatalog'),
          // The dialog is opened by the click because onChange merely stores the value. The
          // promise is dropped on purpose: chooseFile writes its result to the form itself.
          onClick: () => void chooseFile(),
        },
        ...listedCatalogs(manuallyAddedCatalogs, recentCatalogs, currentCatalog).map(path => ({
          type: 'item' as const,
          value: path,
          // The same path is drawn in two ways: compact with a folder icon on the closed button,
          // and with up to 75 characters in the open menu.
          label: (onButton: boolean) =>
            onButton ? (
              <ShortenedPath path={path} layout="compact" icon={<Folder size={14} strokeWidth={1.5} />} />
            ) : (
              <ShortenedPath path={path} maxLength={75} />
            ),
        })),
      ]}
    />
  )
}
