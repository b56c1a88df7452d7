/*
 * Shows two copying preferences as checkboxes. Their state comes from the store and goes back
 * through the preference actions, so nothing is held here and there is no step for saving.
 */
import { useSelector } from 'react-redux'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { selectDontIncludeDuplicates, selectRenameFilesOnIngest } from '../../preferences/select.ts'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { LabelledCheckbox } from '../../ui/forms/Checkbox.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'

/**
 * Options for copying, which are kept for the next time. Photographs that are added to an existing shoot are not
 * renamed.
 */
export function IngestOptions({ isForExistingProject }: { isForExistingProject: boolean }) {
  const { setDontIncludeDuplicates, setRenameFiles } = usePreferenceActions()
  const showModal = useShowModal()
  // Read up here because its checkbox is rendered conditionally, and a hook inside that condition
  // would break the order of hooks. The selector for duplicates can stay in the markup, which is
  // always rendered.
  const renameFiles = useSelector(selectRenameFilesOnIngest)
  // For an existing project the renaming row is only hidden, and the stored preference keeps its
  // value. The link to the formula works whether or not renaming is switched on.
  return (
    <div className="flex flex-col gap-2">
      <LabelledCheckbox
        dataTestId="dont-include-duplicates"
        checked={useSelector(selectDontIncludeDuplicates)}
        handleClick={isOn => setDontIncludeDuplicates(isOn)}
      >
        <Message id="ingest.dontIncludeDuplicates" />
      </LabelledCheckbox>
      {!isForExistingProject && (
        <div className="flex flex-wrap items-center gap-x-1">
          <LabelledCheckbox dataTestId="rename-files" checked={renameFiles} handleClick={isOn => setRenameFiles(isOn)}>
            <Message id="ingest.renameIngestedFilesWith" />
          </LabelledCheckbox>
          <LinkButton className="text-11 hover:text-pukeko" onClick={() => showModal({ type: 'filename-formula' })}>
            <Message id="ingest.defaultFormula" />
          </LinkButton>
        </div>
      )}
    </div>
  )
}
