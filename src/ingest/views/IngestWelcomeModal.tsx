/*
 * Presents the introduction to ingest as an illustrated dialog. The button, the Enter key and the
 * close button all end in the same function, which reports the choice, moves the intro state on
 * and hides the dialog. The choice affects only the usage event.
 */
import { trackInProject } from '../../analytics/events/track.ts'
import { currentProjectCreationId } from '../../projects/creation.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DialogTitle } from '../../ui/modal/DialogTitle.tsx'
import { ModalCloseButton } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { ingestIntroIllustrations, useIngestIntroState } from '../intro/ingestIntro.ts'

/**
 * Each number selects both a picture and its texts: 1 stands for `points[1]` and the keys under
 * `ingest.introModal.content.1`. Another point therefore needs an illustration as well as a title
 * and a description.
 */
const POINTS = [0, 1, 2] as const

/** Explains the advantages of copying with this application. It is shown once. */
export function IngestWelcomeModal() {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [, setIntro] = useIngestIntroState()
  const close = (choice: 'get_started' | 'close') => {
    // Read when the dialog closes, not when it opens. Without an id no event is sent, but the
    // steps below still run.
    if (currentProjectCreationId)
      trackInProject('ingest_welcome_modal_closed', {
        choice,
        modal_id: 'ingest-welcome',
        project_creation_id: currentProjectCreationId,
      })
    // Set for both choices, so closing the dialog moves the introduction on just as getting
    // started does.
    setIntro('pending')
    hideModal()
  }
  // Enter counts as pressing the button, not as closing.
  useEnterKey(() => close('get_started'))
  const { large, points } = ingestIntroIllustrations
  return (
    <div
      data-testid="ingest-welcome-modal"
      className="relative flex w-[900px] max-w-full overflow-y-auto rounded-sm bg-white"
    >
      <img src={large} alt="" className="w-2/5 shrink-0 self-stretch bg-puweto object-contain p-4" />
      <div className="flex min-w-0 grow flex-col gap-6 p-10">
        <DialogTitle className="pr-6 font-light text-26 leading-tight">{t('ingest.introModal.title')}</DialogTitle>
        {POINTS.map(at => (
          <div key={at} className="flex gap-4">
            <img src={points[at]} alt="" className="size-10 shrink-0" />
            <div>
              <h3 className="mb-1 font-semibold text-14">{t(`ingest.introModal.content.${at}.title`)}</h3>
              <p className="text-13 leading-5">{t(`ingest.introModal.content.${at}.description`)}</p>
            </div>
          </div>
        ))}
        <Button data-testid="ingest-modal-get-started-button" onClick={() => close('get_started')}>
          {t('ingest.introModal.getStartedButton')}
        </Button>
      </div>
      <ModalCloseButton onClick={() => close('close')} className="absolute top-4 right-4" />
    </div>
  )
}
