import { Layers } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { track, trackInProject } from '../../analytics/events/track.ts'
import { selectDuplicateTotals } from '../../assessments/select/stacks.ts'
import { selectDuplicateStackModalDismissalCount } from '../../preferences/select.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { stackAllDuplicates, unstackAllDuplicates } from '../../projects/state.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LabelledCheckbox } from '../../ui/forms/Checkbox.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'

/** Offers once per shoot to stack near-duplicates, after the shoot has been scanned. */
export function StackDuplicatesModal() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  const projectId = useSelector(selectActiveProjectId)
  const dismissals = useSelector(selectDuplicateStackModalDismissalCount)
  const { photoCount } = useSelector(selectDuplicateTotals)
  const [remembered, setRemembered] = useState(false)
  const [modal_id] = useState(() => crypto.randomUUID())
  const isAnswered = useRef(false)

  const opened = useEffectEvent(() =>
    trackInProject('duplicate_stack_modal_opened', { modal_id, duplicate_photos_count: photoCount }),
  )
  const closed = useEffectEvent(() => {
    if (isAnswered.current) return
    dispatch(preferencesActions.recordDuplicateStackModalDismissal())
    track('duplicate_stack_modal_outcome', {
      modal_id,
      action: 'dismissed',
      remembered: false,
      dismissal_count: dismissals + 1,
    })
  })
  useEffect(() => {
    opened()
    return () => closed()
  }, [])

  function choose(stack: boolean) {
    isAnswered.current = true
    if (projectId) dispatch((stack ? stackAllDuplicates : unstackAllDuplicates)({ projectId }))
    if (remembered) {
      dispatch(preferencesActions.setDuplicateStackMode(stack ? 'stack' : 'dont-stack'))
      dispatch(preferencesActions.setDuplicateStackPreferenceRemembered(true))
    }
    dispatch(preferencesActions.resetDuplicateStackModalDismissals())
    const action = stack ? 'stack' : 'dont_stack'
    track('duplicate_stack_modal_outcome', { modal_id, action, remembered, dismissal_count: dismissals })
    hideModal()
  }
  return (
    <ModalShell
      testId="stack-duplicates"
      title={
        <span className="flex items-center gap-3">
          <Layers size={24} strokeWidth={1.5} aria-hidden />
          {t('viewer.stackModal.title')}
        </span>
      }
      onClose={hideModal}
      footerStart={
        <LabelledCheckbox
          dataTestId="remember-stacking"
          checked={remembered}
          handleClick={() => setRemembered(!remembered)}
        >
          {t('viewer.stackModal.remember')}
        </LabelledCheckbox>
      }
      actions={
        <>
          <Button variant="secondary" minWidth={160} data-closes-dialog onClick={() => choose(false)}>
            {t('viewer.stackModal.dontStackButton')}
          </Button>
          <Button minWidth={160} onClick={() => choose(true)}>
            {t('viewer.stackModal.stackButton')}
          </Button>
        </>
      }
    >
      <p>
        <Message id="viewer.stackModal.body" values={{ count: photoCount }} />
      </p>
      <p className="mt-2">{t('viewer.stackModal.bodySecondary')}</p>
    </ModalShell>
  )
}
