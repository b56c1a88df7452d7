/*
 * Shows the folder choices and the copy button from the object that useQuickIngest returns, and
 * holds no state of its own. Choices go back through changeDestination, addBackup and
 * removeBackup, which also send their usage events, so only the two browse events are wired up
 * here. While a start is pending, the folder area is inert and the button disabled, so the choices
 * can't change under the request. The backup section needs both the feature flag and a
 * destination.
 */
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { BackupDestinationsPanel, DestinationFolderRow, FolderHeading, OnlyPhotos } from '../FolderPanels.tsx'
import type { QuickIngest } from './useQuickIngest.ts'

/** The destination for the sessions, and the button that copies them. */
export function QuickIngestDestinationPanel({ ingest }: { ingest: QuickIngest }) {
  const { t } = useTranslation()
  const { destination, backups, hasBackups, isStarting, canStart, events, start } = ingest
  const { changeDestination, addBackup, removeBackup } = ingest
  return (
    <section className="flex w-[37%] shrink-0 flex-col justify-between gap-4 overflow-y-auto p-6">
      <div inert={isStarting} className="flex flex-col gap-6">
        <div>
          <h3 className="mb-5 font-semibold text-16">{t('quickIngest.destinationPanelTitle')}</h3>
          <FolderHeading>{t('ingest.projectFolder')}</FolderHeading>
          <DestinationFolderRow
            path={destination}
            removeLabel={t('quickIngest.clearDestination')}
            onRemove={() => changeDestination(null)}
            onChoose={changeDestination}
            onBrowse={events.browsed}
          />
        </div>
        {hasBackups && destination && (
          <BackupDestinationsPanel
            paths={backups}
            destination={destination}
            onBrowse={events.backupBrowsed}
            onAdd={addBackup}
            onRemove={removeBackup}
          />
        )}
      </div>
      <div className="flex shrink-0 flex-col">
        <OnlyPhotos />
        <Button
          variant="pukeko"
          data-testid="quick-ingest-confirm"
          disabled={!canStart}
          onClick={start}
          className="h-13 whitespace-normal px-3 text-12 uppercase"
        >
          <ConfirmText {...ingest} />
        </Button>
      </div>
    </section>
  )
}

/**
 * The order of the checks decides which hint wins. With count 0 and no destination the button asks
 * for a session; with count 12 and no destination it asks for a folder. The text with the count
 * appears only when nothing is pending and both are there, the same condition as canStart.
 */
function ConfirmText({ isStarting, count, destination }: Pick<QuickIngest, 'isStarting' | 'count' | 'destination'>) {
  if (isStarting) return <Message id="common.loading" />
  if (!count) return <Message id="quickIngest.promptModal.selectSession" />
  if (!destination) return <Message id="quickIngest.promptModal.selectDestination" />
  return <Message id="quickIngest.promptModal.confirmText" values={{ count }} />
}
