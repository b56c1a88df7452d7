/*
 * Shows a dialog with three options and hands the chosen one to the caller. The choice lives in
 * local state until the button or the Enter key calls `confirm`, which reports it and then calls
 * `onSelect`. Cancelling only hides the dialog.
 */
import { useState } from 'react'
import { Button } from '../../ui/buttons/Button.tsx'
import { RadioGroup, RadioOption } from '../../ui/forms/RadioGroup.tsx'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ModalShell } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { trackTrainingView } from './events.ts'

type Option = 'both' | 'colour' | 'bw'
/**
 * The endings of the translation ids: 'bw' is labelled by `presetTypeSelection.option.bwOnly`.
 */
const options = { both: 'both', colour: 'colourOnly', bw: 'bwOnly' } as const

interface PresetTypeSelectionModalProps {
  /**
   * Sent along with the statistics event on confirmation.
   */
  availableTypes: { colour: boolean; bw: boolean }
  /** Closes the dialog and continues with the chosen kind. */
  onSelect: (type: Option) => void
}

/** Asks which kinds of presets to make before the creation starts. */
export function PresetTypeSelectionModal({ availableTypes, onSelect }: PresetTypeSelectionModalProps) {
  const hideModal = useHideModal()
  // Pressing Enter straight away therefore confirms both kinds.
  const [chosen, setChosen] = useState<Option>('both')
  const confirm = () => {
    // The statistics take a list of kinds, so 'both' becomes two entries and 'bw' becomes a list
    // of one. `onSelect` receives the option itself.
    const preset_types = chosen === 'both' ? (['colour', 'bw'] as const) : [chosen]
    trackTrainingView('preset_type_selection_confirmed', { preset_types, available_types: availableTypes })
    // The dialog does not hide itself here, so a caller that leaves it open keeps it on screen.
    onSelect(chosen)
  }
  // `confirm` is made anew on each render and closes over the current choice, so the hook has to
  // be given the latest one.
  useEnterKey(confirm)
  return (
    <ModalShell
      title={<Message id="presetTypeSelection.both.title" />}
      onClose={hideModal}
      actions={
        <>
          <Button variant="secondary" minWidth="10rem" data-closes-dialog onClick={hideModal}>
            <Message id="presetTypeSelection.button.cancel" />
          </Button>
          <Button minWidth="10rem" onClick={confirm}>
            <Message id="presetTypeSelection.button.startTraining" />
          </Button>
        </>
      }
    >
      <Message id="presetTypeSelection.both.description" />
      <RadioGroup selectedValue={chosen} onClick={setChosen} className="mt-6">
        {(['both', 'colour', 'bw'] as const).map(option => (
          <RadioOption
            key={option}
            value={option}
            label={isChosen => (
              <span className={isChosen ? undefined : 'text-shadyLady dark:text-tyranus'}>
                <Message id={`presetTypeSelection.option.${options[option]}`} />
              </span>
            )}
          />
        ))}
      </RadioGroup>
    </ModalShell>
  )
}
