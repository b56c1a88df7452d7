/*
 * Lists the sessions of the card and passes each toggle to useQuickIngest, whose chosenIds then
 * decide which cards are marked. The header holds the settings menu, and the button at the bottom
 * leaves the dialog for the full ingest page. The whole section is inert while copying is being
 * started, so the selection stays the one that was sent.
 */
import { ChevronRight, LayoutGrid } from 'lucide-react'
import { lastPathSegment } from '../../../core/fileNames.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { driveDisplayTitle } from '../../model/volumes.ts'
import { openIngestPage } from '../../openIngestPage.ts'
import { SessionCard } from './SessionCard.tsx'
import { SettingsMenu } from './SettingsMenu.tsx'
import type { QuickIngest } from './useQuickIngest.ts'

interface SessionListProps {
  ingest: QuickIngest
  /**
   * The dialog opens the formula, not this list, because that layer has to cover the destination
   * panel as well.
   */
  onShowFormula: () => void
}

/** The sessions on the card, with a link for choosing single photographs. */
export function SessionList({ ingest, onShowFormula }: SessionListProps) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  // No sessions value means the card is still being read; an empty list means it was read and
  // holds none. The status element shows a text for either case and stays in the page, empty, once
  // there are sessions, so that screen readers notice its changes.
  const { mountPoint, drive, sessions, chosenIds, isStarting, toggleSession, events } = ingest
  // Until the drive is known, the last part of its path stands in for the name.
  const driveName = drive ? driveDisplayTitle({ drive }, t) : lastPathSegment(mountPoint)
  return (
    <section inert={isStarting} className="flex min-w-0 grow flex-col border-cinderBlock border-r dark:border-white/10">
      <header className="flex h-12 shrink-0 items-center justify-between px-5">
        <h3 className="truncate font-semibold text-14">
          <Message id="ingest.sessionsIn" values={{ driveName }} />
        </h3>
        <SettingsMenu onOpen={events.settingsOpened} onChange={events.settingChanged} onShowFormula={onShowFormula} />
      </header>
      <div className="flex min-h-0 grow flex-col gap-1 overflow-y-auto px-5 pb-4">
        <div role="status" className={sessions?.length ? undefined : 'm-auto text-14 text-shadyLady dark:text-tyranus'}>
          {!sessions?.length && t(sessions ? 'ingest.noSessions' : 'ingest.loading')}
        </div>
        {sessions?.map(session => (
          <SessionCard
            key={session.id}
            session={session}
            isChosen={chosenIds.has(session.id)}
            onToggle={toggleSession}
          />
        ))}
      </div>
      <button
        type="button"
        data-closes-dialog
        onClick={() => {
          // Sent before hideModal, because closing the dialog sends its own closing event and the
          // click should come ahead of that.
          events.advancedClicked()
          hideModal()
          openIngestPage(mountPoint, 'ingest_cta_drive_mounted_modal')
        }}
        className="flex h-12 shrink-0 items-center gap-3 border-cinderBlock border-t px-5 text-13 hover:bg-mankey dark:border-white/10 dark:hover:bg-white/5"
      >
        <LayoutGrid size={16} strokeWidth={1.5} aria-hidden />
        <span className="grow text-left">{t('ingest.chooseIndividual')}</span>
        <ChevronRight size={16} strokeWidth={1.5} aria-hidden />
      </button>
    </section>
  )
}
