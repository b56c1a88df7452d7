import { ChevronRight, LayoutGrid } from 'lucide-react'
import { useState } from 'react'
import { useStore } from 'react-redux'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { lastSegment } from '../../../core/fileNames.ts'
import type { AppStore } from '../../../core/store.ts'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { selectDontIncludeDuplicates, selectRenameFilesOnIngest } from '../../../preferences/select.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ConfirmationModal } from '../../../ui/modal/ConfirmationModal.tsx'
import { LayerOverDialog } from '../../../ui/modal/LayerOverDialog.tsx'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import type { IngestSession } from '../../model/sessions.ts'
import type { InsufficientSpace } from '../../model/space.ts'
import { driveTitle, volumeLabel } from '../../model/volumes.ts'
import { openIngestPage } from '../../openIngestPage.ts'
import { NEW_PROJECT_TAB_ID } from '../../remembered.ts'
import { startIngest } from '../../starting.ts'
import { useCardSessions } from '../../useCardSessions.ts'
import { FilenameFormulaModal } from '../FilenameFormulaModal.tsx'
import { BackupFolders, DestinationFolder, FolderHeading } from '../FolderPanels.tsx'
import { insufficientSpaceNotice } from '../InsufficientSpaceDetails.tsx'
import { SessionCard } from './SessionCard.tsx'
import { SettingsMenu } from './SettingsMenu.tsx'
import { useQuickIngestEvents } from './useQuickIngestEvents.ts'

interface QuickIngestModalProps {
  mountPoint: string
  entrypoint: string
}

/** Copies what was photographed last, with one click. */
export function QuickIngestModal({ mountPoint, entrypoint }: QuickIngestModalProps) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const hideModal = useHideModal()
  const { enabled: hasBackups } = useFeatureFlag('ingestBackup')
  const { sessions, chosenIds, toggle, drive } = useCardSessions(mountPoint)
  const [destination, setDestination] = useState<string | null>(null)
  const [backups, setBackups] = useState<readonly string[]>([])
  const [isStarting, setStarting] = useState(false)
  const [layer, setLayer] = useState<'formula' | InsufficientSpace | null>(null)

  const chosen = sessions?.filter(({ id }) => chosenIds.has(id)) ?? []
  const count = countPhotos(chosen)
  const canStart = !!count && !!destination && !isStarting
  const cardName = drive ? volumeLabel({ drive }) : mountPoint
  const events = useQuickIngestEvents({ entrypoint, cardName, sessions, chosenIds, hasDestination: !!destination })

  function changeDestination(path: string | null) {
    if (path !== destination) setBackups([])
    setDestination(path)
    if (path) events.destinationSelected(path)
    else if (destination) events.destinationUnselected(destination)
  }

  async function start() {
    if (!canStart) return
    const settings = store.getState()
    const renameFiles = selectRenameFilesOnIngest(settings)
    const dontIncludeDuplicates = selectDontIncludeDuplicates(settings)
    setStarting(true)
    const failed = events.started(destination, { renameFiles, dontIncludeDuplicates })
    const paths = chosen.flatMap(({ images }) => images.map(({ path }) => path))
    const started = await startIngest({
      payload: {
        orders: [{ source: mountPoint, destination, flatten: true, paths }],
        backups: hasBackups ? backups : [],
        copyDuplicates: !dontIncludeDuplicates,
        renameFiles,
      },
      projectName: lastSegment(destination),
      generatePreviews: false,
      quickIngest: { modalId: events.modalId, cardName },
      onStart: showIngestion,
    })
    if (started.type === 'started') return hideModal()
    setStarting(false)
    failed(started, backups)
    if (started.type === 'noRoom') setLayer(started.space)
    else if (started.type === 'alreadyRunning') toast.error({ messageId: 'ingest.alreadyRunning' })
    else toast.error({ messageId: 'ingest.toast.failedToStart' })
  }
  useEnterKey(() => !layer && void start())

  return (
    <div
      data-testid="quick-ingest-modal"
      className="flex h-[620px] max-h-full w-[1040px] max-w-full flex-col rounded-sm bg-white dark:bg-kahu"
    >
      <ModalHeader
        title={t('quickIngest.promptModal.title')}
        icon={helpArticles.cardIngest && <HelpArticleButton url={helpArticles.cardIngest} />}
      />
      <div className="flex min-h-0 grow">
        <section className="flex min-w-0 grow flex-col border-cinderBlock border-r dark:border-white/10">
          <header className="flex h-12 shrink-0 items-center justify-between px-5">
            <h3 className="truncate font-semibold text-14">
              <Message
                id="ingest.sessionsIn"
                values={{ driveName: drive ? driveTitle({ drive }, t) : lastSegment(mountPoint) }}
              />
            </h3>
            <SettingsMenu
              onOpen={events.settingsOpened}
              onChange={events.settingChanged}
              onShowFormula={() => {
                events.formulaShown()
                setLayer('formula')
              }}
            />
          </header>
          <div className="flex min-h-0 grow flex-col gap-1 overflow-y-auto px-5 pb-4" role="status">
            {!sessions?.length && (
              <p className="m-auto text-14 text-shadyLady dark:text-tyranus">
                {t(sessions ? 'ingest.noSessions' : 'ingest.loading')}
              </p>
            )}
            {sessions?.map(session => (
              <SessionCard
                key={session.id}
                session={session}
                isChosen={chosenIds.has(session.id)}
                onToggle={id => {
                  toggle(id)
                  events.sessionToggled(session)
                }}
              />
            ))}
          </div>
          <button
            type="button"
            data-closes-dialog
            onClick={() => {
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
        <section className="flex w-[37%] shrink-0 flex-col justify-between gap-4 overflow-y-auto p-6">
          <div>
            <h3 className="mb-5 font-semibold text-16">{t('quickIngest.destinationPanelTitle')}</h3>
            <FolderHeading>{t('ingest.projectFolder')}</FolderHeading>
            <DestinationFolder
              path={destination}
              removeLabel={t('quickIngest.clearDestination')}
              onRemove={() => changeDestination(null)}
              onChoose={changeDestination}
              onBrowse={events.browsed}
            />
            {hasBackups && destination && (
              <div className="mt-6">
                <BackupFolders
                  paths={backups}
                  destination={destination}
                  onBrowse={events.backupBrowsed}
                  onAdd={path => {
                    setBackups([...backups, path])
                    events.backupSelected(path, backups.length + 1)
                  }}
                  onRemove={path => {
                    setBackups(backups.filter(other => other !== path))
                    events.backupUnselected(path, backups.length - 1)
                  }}
                />
              </div>
            )}
          </div>
          <Button
            variant="pukeko"
            data-testid="quick-ingest-confirm"
            disabled={!canStart}
            onClick={start}
            className="h-13 shrink-0 whitespace-normal px-3 text-12 uppercase"
          >
            <Message {...confirmText({ isStarting, count, hasDestination: !!destination })} />
          </Button>
        </section>
      </div>
      {layer && (
        <LayerOverDialog onClose={() => setLayer(null)}>
          {layer === 'formula' ? (
            <FilenameFormulaModal
              closeLayer={() => {
                events.formulaClosed()
                setLayer(null)
              }}
            />
          ) : (
            <ConfirmationModal
              {...insufficientSpaceNotice(layer)}
              disableAutoHide
              onConfirm={() => setLayer(null)}
              onClose={() => setLayer(null)}
            />
          )}
        </LayerOverDialog>
      )}
    </div>
  )
}

export const countPhotos = (sessions: readonly IngestSession[]) => sessions.reduce((sum, { count }) => sum + count, 0)

function confirmText({
  isStarting,
  count,
  hasDestination,
}: {
  isStarting: boolean
  count: number
  hasDestination: boolean
}) {
  if (isStarting) return { id: 'common.loading' } as const
  if (!count) return { id: 'quickIngest.promptModal.selectSession' } as const
  if (!hasDestination) return { id: 'quickIngest.promptModal.selectDestination' } as const
  return { id: 'quickIngest.promptModal.confirmText', values: { count } } as const
}

function showIngestion(projectId: string): void {
  const meta = { trigger: 'ingest_builder_cta_clicked' }
  tabManager.open({ entityType: 'projectWithIngestions', entityId: projectId }, meta)
  tabManager.closeEntity('draft-project', NEW_PROJECT_TAB_ID, meta)
}
