/*
 * Lets the user edit a draft of the default filename formula, with example names below it that
 * follow each change. The draft starts as a copy of the stored formula's reference and lives in
 * local state, so cancelling discards it. Saving reports the confirmation, stores the draft,
 * tracks its structure and then closes the dialog.
 */
import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { trackIngest } from '../../../analytics/events/ingest.ts'
import { selectVisibleImages } from '../../../filters/select.ts'
import type { FilenameFormulaBlock } from '../../../preferences/model/preferences.ts'
import { selectFilenameFormula } from '../../../preferences/select.ts'
import { preferencesActions } from '../../../preferences/state.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { useFormulaDialogEvents } from '../../useFormulaDialogEvents.ts'
import { FilenameFormulaEditor } from './FilenameFormulaEditor.tsx'
import { FilenameFormulaExamples } from './FilenameFormulaExamples.tsx'

/** Edits the default formula. `closeLayer` is given when this dialog is on top of another one, which stays open. */
export function FilenameFormulaModal({ closeLayer }: { closeLayer?: () => void }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  // Over another dialog, only this layer is closed; hiding the modal is the fallback when no such
  // callback is given.
  const close = closeLayer ?? hideModal
  const usual = useSelector(selectFilenameFormula)
  // The stored formula is only the initial value. If it changes while the dialog is open, the
  // draft is not replaced.
  const [formula, setFormula] = useState<readonly FilenameFormulaBlock[]>(usual)
  const confirm = useFormulaDialogEvents({ dialog_type: 'edit_preset_rename_pattern', trigger: 'ingest' }, usual)

  function save() {
    // Runs before the dispatch, while the store still holds the previous formula.
    confirm()
    dispatch(preferencesActions.setFilenameFormula([...formula]))
    // Only the types are sent, so text typed into a block is left out. Blocks of the types YYYY, -
    // and seqFrom give "YYYY_-_seqFrom".
    trackIngest('ingest_rename_formula_saved', { formula_version: formula.map(({ type }) => type).join('_') })
    close()
  }
  return (
    <ModalShell
      testId="filename-formula-modal"
      title={t('preferences.generalPreferences.rename.title')}
      width={800}
      onClose={close}
      actions={
        <>
          <Button variant="secondary" data-closes-dialog onClick={close}>
            {t('filenameFormula.modal.cancel')}
          </Button>
          <Button onClick={save}>{t('filenameFormula.modal.saveAsDefault')}</Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <p>{t('preferences.generalPreferences.rename.description')}</p>
        <FilenameFormulaEditor formula={formula} onChange={setFormula} />
        <FilenameFormulaExamples formula={formula} images={useSelector(selectVisibleImages)} />
      </div>
    </ModalShell>
  )
}
