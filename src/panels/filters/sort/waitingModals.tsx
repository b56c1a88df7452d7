/*
 * Holds two dialogs for sorts whose data is still being prepared, one for cameras and one for
 * scenes. Each reads its own progress and readiness from the store, works out isDone, and passes
 * that with its texts to the shared WaitingModal. While the work goes on, the confirm button just
 * closes the dialog; once it is done, the same button also applies the target sort. The dialog
 * follows the store while it is open, so it can change from waiting to done in front of the user.
 */
import type { ReactNode } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { setSortKey, setSortOption } from '../../../images/images.ts'
import { isSortKey } from '../../../images/model/sort.ts'
import { selectAreScenesReady, selectIsActiveProjectMetadataRead } from '../../../projects/select.ts'
import { selectAssessmentProgress, selectMetadataProgress } from '../../../projects/workflows/progress.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'

/** Shown until every photograph has been read, because only then are all cameras known. */
export function ReadingCameraModelsModal() {
  const { t } = useTranslation()
  // The estimate is a message for t, not finished text, and it can be empty. The line with the
  // remaining time is therefore drawn only when there is an estimate and reading hasn't finished.
  const { timeRemaining } = useSelector(selectMetadataProgress)
  const isRead = useSelector(selectIsActiveProjectMetadataRead)
  // Both conditions must hold: the metadata is read and no remaining time is reported any more.
  // The completion text and the sorting in WaitingModal depend on this.
  const isDone = isRead && !timeRemaining
  return (
    <WaitingModal
      title={t('toolbar.filters.readingCameraModal.title')}
      target="cameraSerial"
      isDone={isDone}
      cancel={t('common.cancel')}
      confirm={t(
        isRead
          ? 'toolbar.filters.readingCameraModal.button.changeSort'
          : 'toolbar.filters.readingCameraModal.button.ok',
      )}
    >
      <p>{t('toolbar.filters.readingCameraModal.description')}</p>
      {!isRead && timeRemaining && (
        <Message
          id="toolbar.filters.readingCameraModal.timeRemaining"
          values={{ timeRemaining: t(timeRemaining) as string }}
        />
      )}
      {isDone && t('toolbar.filters.readingCameraModal.complete')}
    </WaitingModal>
  )
}

export function CalculatingScenesModal({ targetSort }: { targetSort: string }) {
  const { t } = useTranslation()
  const { timeRemaining } = useSelector(selectAssessmentProgress)
  const areReady = useSelector(selectAreScenesReady)
  // The same rule as for the cameras, with scenes being ready in place of metadata being read. The
  // confirm label follows this value too, so it offers to change the sort exactly when a click
  // will do so.
  const isDone = areReady && !timeRemaining
  return (
    <WaitingModal
      title={t('scenes.calculatingScenesModal.title')}
      target={targetSort}
      isDone={isDone}
      cancel={t('scenes.calculatingScenesModal.button.cancel')}
      confirm={t(
        isDone ? 'scenes.calculatingScenesModal.button.changeSort' : 'scenes.calculatingScenesModal.button.ok',
      )}
    >
      <p>{t('scenes.calculatingScenesModal.instructions1')}</p>
      <p>{t('scenes.calculatingScenesModal.instructions2')}</p>
      {!areReady && timeRemaining && (
        <Message id="scenes.calculatingScenesModal.timeRemaining" values={{ time: t(timeRemaining) as string }} />
      )}
      {isDone && t('scenes.calculatingScenesModal.scenesComplete')}
    </WaitingModal>
  )
}

interface WaitingModalProps {
  title: ReactNode
  /**
   * The sort to apply, as a plain string. It may be a value that isSortKey doesn't accept.
   */
  target: string
  isDone: boolean
  cancel: ReactNode
  confirm: ReactNode
  children: ReactNode
}

/** Explains why a sort option is not available yet, and applies it once it is. */
function WaitingModal({ title, target, isDone, cancel, confirm, children }: WaitingModalProps) {
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  function sort() {
    // Before the work is done, confirming only closes the dialog and leaves the sort as it was.
    if (isDone) {
      dispatch(setSortKey(target))
      // The key is set for every target, but the option only for one that isSortKey accepts, which
      // also narrows the string to the type that setSortOption needs.
      if (isSortKey(target)) dispatch(setSortOption(target))
    }
    hideModal()
  }
  // Enter runs the same function as the confirm button, so it too sorts only when the work is
  // done.
  useEnterKey(sort)
  return (
    <ModalShell
      title={title}
      width={670}
      onClose={hideModal}
      actions={
        <>
          <Button variant="secondary" data-closes-dialog onClick={hideModal}>
            {cancel}
          </Button>
          <Button onClick={sort}>{confirm}</Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">{children}</div>
    </ModalShell>
  )
}
