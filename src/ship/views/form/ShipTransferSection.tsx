/*
 * Lets the photographer send the files to another folder before they are shipped, by copying or
 * moving them. The switch, the operation and the project checkbox each write their part of the
 * copyMove group through change and then report the choice to analytics with the modal's id.
 * Destination handles the folder itself: it offers a button while none is chosen, and afterwards
 * shows the path with a menu. Nothing is copied or moved here; the section just edits form values,
 * which are validated in useShipForm.
 */
import { Folder } from 'lucide-react'
import { useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { selectActiveProjectPath } from '../../../projects/select.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { FieldError } from '../../../ui/forms/FieldError.tsx'
import { FormRowLabel, ToggleSwitch } from '../../../ui/forms/formParts.tsx'
import { PanelBox } from '../../../ui/forms/PanelBox.tsx'
import { ShortenedPath } from '../../../ui/forms/ShortenedPath.tsx'
import { useUiHost } from '../../../ui/host.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MoreMenuButton } from '../../../ui/menus/MoreMenuButton.tsx'
import { Select } from '../../../ui/menus/Select.tsx'
import { computeDestinationRelationship } from '../../model/destination.ts'
import { useShipForm } from './useShipForm.ts'

/** Chooses whether the files are first copied or moved to another folder. */
export function ShipTransferSection() {
  const { t } = useTranslation()
  const { values, change, modalId } = useShipForm()
  const { copyMove } = values
  const { transferOperation: operation, projectAction } = copyMove
  return (
    <>
      <FormRowLabel className="justify-between">
        <span id="transfer-files-label">{t('ship.shipModal.transferFiles.label')}</span>
        <ToggleSwitch
          id="transfer-files"
          testId="transfer-files-toggle"
          aria-labelledby="transfer-files-label"
          checked={copyMove.toggledOn}
          onChange={toggledOn => {
            // Changes are merged into the group, so switching the transfer off and on again brings
            // back the same folder and operation.
            change('copyMove', { toggledOn })
            const topic = toggledOn ? 'ship_enable_file_transfer' : 'ship_disable_file_transfer'
            track(topic, { modal_id: modalId })
          }}
        />
      </FormRowLabel>
      {copyMove.toggledOn && (
        <div className="mt-3 flex flex-col gap-3">
          <Select
            bordered
            testId="transfer-operation-select"
            label={t('ship.shipModal.transferFiles.label')}
            value={operation}
            options={(['copy', 'move'] as const).map(value => ({
              type: 'item',
              value,
              label: t(`ship.shipModal.transferFiles.form.transferOptions.${value}`),
            }))}
            onChange={type => {
              change('copyMove', { transferOperation: type })
              track('ship_transfer_type_changed', { type, modal_id: modalId })
            }}
          />
          <Destination />
          {copyMove.destination && (
            <Checkbox
              isSelected={projectAction === 'create'}
              onChange={isSelected => {
                // The checkbox stands for two values of projectAction: ticked is 'create',
                // unticked is 'none'. It appears once a folder has been chosen, and its label
                // names the current operation, so it changes between copy and move.
                const action = isSelected ? 'create' : 'none'
                change('copyMove', { projectAction: action })
                track('ship_transfer_project_action_changed', { modal_id: modalId, action })
              }}
            >
              {t({ id: 'ship.shipModal.transferFiles.form.projectOptions.create', values: { operation } })}
            </Checkbox>
          )}
        </div>
      )}
    </>
  )
}

/**
 * Has two faces, depending on whether a folder is chosen. Both start the same choose function, so
 * the first choice and a later change behave alike.
 */
function Destination() {
  const { t } = useTranslation()
  const { values, errors, change } = useShipForm()
  const { chooseFolder, showInFileManager } = useUiHost()
  // Without an active project the source is an empty string, because the comparison with the
  // destination expects a string.
  const source = useSelector(selectActiveProjectPath) ?? ''
  const { destination } = values.copyMove

  // Opens the host's folder dialog and waits for it. The relationship between the chosen folder
  // and the active project's folder is worked out at once, so an unsuitable folder is reported
  // before the photographer tries to submit.
  async function choose() {
    const path = await chooseFolder({
      buttonLabel: t('ship.shipModal.transferFiles.form.destination.dialog.button'),
      message: t('ship.shipModal.transferFiles.form.destination.dialog.message'),
    })
    // A dialog that gives no path leaves the earlier folder as it was. Path and relationship go
    // into one change, because a relationship left over from the former folder would show the
    // wrong error or hide a real one.
    if (path)
      change('copyMove', {
        destination: path,
        destinationRelationship: computeDestinationRelationship(path, source),
      })
  }
  // A missing folder becomes an error after the first attempt to submit, since useShipForm holds
  // that error back until then. Until that time the button keeps its primary look.
  if (!destination) {
    const error = t(errors?.copyMove?.destination)
    return (
      <PanelBox error={error}>
        <PanelBox.Label>{t('ship.shipModal.transferFiles.form.destination.label')}</PanelBox.Label>
        <PanelBox.Button
          data-testid="add-ship-transfer-destination"
          variant={error ? 'danger' : 'primary'}
          onClick={choose}
        >
          {t('ship.shipModal.newCatalog.chooseLocation.button')}
        </PanelBox.Button>
      </PanelBox>
    )
  }
  return (
    <div>
      <div className="flex h-10 items-center justify-between border border-cinderBlock pr-1 pl-3 dark:border-tyranus">
        <ShortenedPath path={destination} icon={<Folder size={14} strokeWidth={1.5} />} layout="compact" />
        <MoreMenuButton
          testId="ship-transfer-destination-menu"
          options={[
            {
              type: 'item',
              content: t('ship.shipModal.transferFiles.form.destination.contextMenu.openWith'),
              // This closure is created after the early return above, so destination is a
              // non-empty path here.
              onClick: () => showInFileManager(destination),
            },
            {
              type: 'item',
              content: t('ship.shipModal.transferFiles.form.destination.contextMenu.changeFolder'),
              onClick: choose,
            },
          ]}
        />
      </div>
      {errors?.copyMove?.destinationRelationship && (
        <FieldError>{t(errors.copyMove.destinationRelationship)}</FieldError>
      )}
    </div>
  )
}
