/*
 * Lets the photographer choose the folder of a shoot and the folders for its backups. The
 * components keep no paths themselves: they show what the parent passes in and report changes
 * through callbacks. A picked folder reaches the parent only if the picker was not cancelled and,
 * for backups, if the path passed the checks for duplicates and overlaps.
 */
import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import { PanelBox } from '../../ui/forms/PanelBox.tsx'
import { DestinationPlaceholderField } from '../../ui/forms/PathSelector.tsx'
import { useUiHost } from '../../ui/host.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { MOST_BACKUPS, pathsOverlap } from '../model/backups.ts'
import { useDestinationQuestion } from '../useDestinationQuestion.ts'
import { PathCard } from './PathCard.tsx'

export const FolderHeading = ({ children, className }: { children: ReactNode; className?: string }) => (
  <h3 className={cn('mb-2 font-semibold text-12', className)}>{children}</h3>
)

/** Reminds the photographer that other files are not copied, because the card is often formatted next. */
export const OnlyPhotos = () => (
  <p className="mb-3 text-12 text-shadyLady dark:text-tyranus">
    <Message id="ingest.onlyPhotos" />
  </p>
)

/**
 * The parent has to pass the chosen path back as `path`. Until then the row keeps asking.
 */
interface DestinationFolderProps {
  path: string | null
  removeLabel: string
  /** Without this, the folder cannot be removed, as for an existing shoot. */
  onRemove?: () => void
  onChoose: (path: string) => void
  /**
   * Called before the picker opens, so also when the photographer then cancels.
   */
  onBrowse?: () => void
}

/** Shows the folder of the shoot, or asks for it. */
export function DestinationFolderRow({ path, removeLabel, onRemove, onChoose, onBrowse }: DestinationFolderProps) {
  const pickIngestDestination = useDestinationQuestion()
  if (path) return <PathCard variant="fixedHeight" path={path} removeLabel={removeLabel} onRemove={onRemove} />
  return (
    <DestinationPlaceholderField
      onBrowseClick={async () => {
        // The destination question itself remembers where to start the next time, so nothing needs
        // to be stored here.
        onBrowse?.()
        const folder = await pickIngestDestination()
        if (folder) onChoose(folder)
      }}
    />
  )
}

interface BackupFoldersProps {
  paths: readonly string[]
  /** The folder of the shoot. */
  destination: string
  /**
   * Receives only paths that are not yet in the list and overlap with neither the shoot nor
   * another backup.
   */
  onAdd: (path: string) => void
  onRemove: (path: string) => void
  onBrowse?: () => void
}

/** The folders for backup copies. They must not overlap with each other or with the shoot. */
export function BackupDestinationsPanel({ paths, destination, onAdd, onRemove, onBrowse }: BackupFoldersProps) {
  const { t } = useTranslation()
  const { chooseFolder } = useUiHost()

  async function add() {
    onBrowse?.()
    const path = await chooseFolder({
      buttonLabel: t('ingest.selectDestination'),
      message: t('ingest.selectBackupMessage'),
    })
    // Choosing a listed folder again changes nothing and needs no message. This comes before the
    // overlap checks, so that such a folder is not compared with itself.
    if (!path || paths.includes(path)) return
    // The shoot is checked first, so a path that overlaps with both the shoot and a backup gives
    // only the message about the shoot.
    if (pathsOverlap(path, destination)) toast.info({ messageId: 'ingest.backupOverlapsWorkingFolder' })
    else if (paths.some(other => pathsOverlap(path, other)))
      toast.info({ messageId: 'ingest.backupOverlapsAnotherBackup' })
    else onAdd(path)
  }

  // The field for adding disappears once the list has reached `MOST_BACKUPS`. `add` does not
  // count, so the limit rests on this condition. Removing a folder brings the field back.
  return (
    <section>
      <FolderHeading>{t(paths.length ? 'ingest.backupFolders' : 'ingest.backupFolder')}</FolderHeading>
      {paths.map(path => (
        <PathCard key={path} path={path} removeLabel={t('ingest.removeBackupFolder')} onRemove={() => onRemove(path)} />
      ))}
      {paths.length < MOST_BACKUPS && (
        <PanelBox>
          <PanelBox.Label>
            {t(paths.length ? 'ingest.addAnotherBackupFolder' : 'ingest.addBackupFolder')}
          </PanelBox.Label>
          <PanelBox.Button data-testid="add-backup-folder" onClick={add}>
            {t('quickIngest.browse')}
          </PanelBox.Button>
        </PanelBox>
      )}
    </section>
  )
}
