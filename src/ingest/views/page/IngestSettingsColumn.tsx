import { useEffect, useRef, useState } from 'react'
import { useStore } from 'react-redux'
import { withPathDriveType } from '../../../analytics/driveTypes.ts'
import { trackIngest } from '../../../analytics/events/ingest.ts'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { lastPathSegment } from '../../../core/fileNames.ts'
import type { AppStore } from '../../../core/store.ts'
import { ingestDestinationSelectedOnce } from '../../../guidance/promptTracking.ts'
import { usePrompt } from '../../../guidance/usePrompt.ts'
import { useSelectDestinationPrompt } from '../../../guidance/useSelectDestinationPrompt.ts'
import { selectDontIncludeDuplicates, selectRenameFilesOnIngest } from '../../../preferences/select.ts'
import type { IngestPayload } from '../../../projects/model/creation.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Popover } from '../../../ui/popovers/Popover.tsx'
import { useIngestIntroState } from '../../intro/ingestIntro.ts'
import { ingestPayload } from '../../model/payload.ts'
import { runIngest } from '../../running.tsx'
import type { IngestStart } from '../../starting.ts'
import { addBackupDestination, removeBackupDestination, updateDestination } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'
import { BackupDestinationsPanel, DestinationFolderRow, FolderHeading, OnlyPhotos } from '../FolderPanels.tsx'
import { IngestOptions } from '../IngestOptions.tsx'
import { keepChoice, useIngestRoute } from './route.ts'

interface SettingsColumnProps {
  createProject: (payload: IngestPayload, name: string) => Promise<IngestStart | undefined>
}

/** The destination, the options, and the button that starts copying. */
export function IngestSettingsColumn({ createProject }: SettingsColumnProps) {
  const { t } = useTranslation()
  const { existingProject } = useIngestRoute()
  const { enabled: hasBackups } = useFeatureFlag('ingestBackup')
  const { state, dispatch } = useIngest()
  const { destination, backups } = state
  const [isStarting, setStarting] = useState(false)
  return (
    <div className="flex min-h-0 grow flex-col justify-between overflow-y-auto px-6 pt-4 pb-6">
      <SelectDestinationPromptAnchor />
      <div inert={isStarting} className="flex flex-col gap-6">
        <Destination />
        {hasBackups && destination && (
          <BackupDestinationsPanel
            paths={backups}
            destination={destination}
            onBrowse={() => trackIngest('ingest_backup_browse_clicked', {})}
            onAdd={path => {
              dispatch(addBackupDestination(path))
              trackBackup('ingest_backup_destination_selected', path, backups.length + 1)
            }}
            onRemove={path => {
              dispatch(removeBackupDestination(path))
              trackBackup('ingest_backup_destination_unselected', path, backups.length - 1)
            }}
          />
        )}
      </div>
      <div className="mt-6 flex flex-col">
        <div className="-mx-6 mb-5 h-px shrink-0 bg-cinderBlock" />
        <FolderHeading>{t('ingest.settings')}</FolderHeading>
        <div inert={isStarting}>
          <IngestOptions isForExistingProject={!!existingProject} />
        </div>
        <div className="-mx-6 my-5 h-px shrink-0 bg-cinderBlock" />
        <OnlyPhotos />
        <StartButton createProject={createProject} isStarting={isStarting} setStarting={setStarting} />
      </div>
    </div>
  )
}

function trackBackup(
  topic: 'ingest_backup_destination_selected' | 'ingest_backup_destination_unselected',
  path: string,
  backup_destination_count_after: number,
): void {
  void withPathDriveType(path, destination_drive_type =>
    trackIngest(topic, { backup_destination_count_after, destination_drive_type }),
  )
}

/** The hint beside the column, at the height of the destination. */
function SelectDestinationPromptAnchor() {
  const { t } = useTranslation()
  const { currentlyShowingType } = usePrompt()
  const hasImages = useIngest().images.length > 0
  return (
    <Popover
      show={hasImages && currentlyShowingType === 'select-destination'}
      orientation="left"
      style={{ left: -8, top: 103 }}
    >
      <p className="w-56 font-semibold">{t('ingest.destinationPromptMessage')}</p>
    </Popover>
  )
}

function Destination() {
  const { t } = useTranslation()
  const { existingProject } = useIngestRoute()
  const { state, dispatch, images } = useIngest()
  const { destination } = state
  const [, setIntro] = useIngestIntroState()
  useSelectDestinationPrompt(images.length > 0 && !existingProject)

  const folder = existingProject?.path
  useEffect(() => {
    if (folder) dispatch(updateDestination(folder))
  }, [folder, dispatch])

  const change = (path: string | null) => {
    dispatch(updateDestination(path))
    const topic = path ? 'ingest_destination_selected' : 'ingest_destination_unselected'
    void withPathDriveType(path ?? destination!, type => trackIngest(topic, { destination_drive_type: type }))
  }
  return (
    <section>
      <h2 className="mb-4 font-semibold text-16">{t('ingest.destinationPanelTitle')}</h2>
      <FolderHeading>{t('ingest.projectFolder')}</FolderHeading>
      <DestinationFolderRow
        path={destination}
        removeLabel={t('ingest.removeDestinationFolder')}
        onRemove={existingProject ? undefined : () => change(null)}
        onChoose={change}
        onBrowse={() => {
          trackIngest('ingest_destination_browse_clicked', {})
          setIntro('inactive')
          ingestDestinationSelectedOnce.set(true)
        }}
      />
    </section>
  )
}

interface StartButtonProps extends SettingsColumnProps {
  /** While copying starts, the order cannot be changed. */
  isStarting: boolean
  setStarting: (isStarting: boolean) => void
}

function StartButton({ createProject, isStarting, setStarting }: StartButtonProps) {
  const store = useStore() as AppStore
  const { existingProject } = useIngestRoute()
  const { enabled: hasBackups } = useFeatureFlag('ingestBackup')
  const { state, getState, chosenCount: count } = useIngest()
  const { destination } = state
  const isHere = useRef(true)
  useEffect(() => {
    isHere.current = true
    return () => {
      isHere.current = false
    }
  }, [])

  async function start() {
    if (!destination || isStarting) return
    setStarting(true)
    const preferences = store.getState()
    const payload = ingestPayload(getState(), {
      destination,
      dontIncludeDuplicates: selectDontIncludeDuplicates(preferences),
      renameFiles: !existingProject && selectRenameFilesOnIngest(preferences),
    })
    const ordered = hasBackups ? payload : { ...payload, backups: [] }
    if (existingProject) {
      const { id, name } = existingProject
      await runIngest(ordered, { projectName: name, projectId: id, generatePreviews: true })
    } else {
      keepChoice(getState())
      await createProject(ordered, lastPathSegment(destination))
    }
    if (isHere.current) setStarting(false)
  }

  return (
    <Button
      data-testid="ingest-button"
      minWidth="100%"
      loading={isStarting}
      disabled={!count || !destination}
      onClick={start}
    >
      {!count ? (
        <Message id="ingest.ingestButton.selectPhotos" />
      ) : !destination ? (
        <Message id="ingest.ingestButton.selectDestination" />
      ) : existingProject ? (
        <Message id="ingest.ingestButton.addToProject" values={{ count }} />
      ) : (
        <Message id="ingest.ingestButton.confirmText" values={{ count }} />
      )}
    </Button>
  )
}
