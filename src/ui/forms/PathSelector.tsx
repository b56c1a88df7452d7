/*
 * Lets the user pick a folder through the host's dialog. Without a path `PathSelector` shows a
 * labelled row with a button; with one it shows the shortened path and a menu to open the folder
 * or change it. It does not remember the choice: the parent must store what `onPathSelected`
 * reports and pass it back as `selectedPath`.
 */
import { Folder } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../buttons/Button.tsx'
import { useUiHost } from '../host.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { MoreMenuButton } from '../menus/MoreMenuButton.tsx'
import { PanelBox } from './PanelBox.tsx'
import { ShortenedPath } from './ShortenedPath.tsx'

interface PathSelectorProps {
  selectedPath?: string | null
  onPathSelected: (path: string) => void
  /**
   * Belongs to the row without a path, where it also turns the button into the danger variant.
   */
  error?: ReactNode
  labelMessage: ReactNode
  buttonMessage: ReactNode
  /** The label of the button in the system's folder dialog. */
  dialogButtonLabel?: string
  dialogMessage?: string
}

/** Asks for a folder, then shows it. */
export function PathSelector({
  selectedPath,
  onPathSelected,
  error,
  labelMessage,
  buttonMessage,
  dialogButtonLabel,
  dialogMessage,
}: PathSelectorProps) {
  const { t } = useTranslation()
  const { chooseFolder, showInFileManager } = useUiHost()

  // Used by the first button and by the menu's entry for changing the folder, so both open the
  // same dialog.
  async function choose() {
    const path = await chooseFolder({ buttonLabel: dialogButtonLabel, message: dialogMessage })
    // An empty result leaves the current folder as it is, and the parent hears nothing.
    if (path) onPathSelected(path)
  }

  // An empty string counts as no folder, just like null or undefined.
  if (!selectedPath)
    return (
      <PanelBox error={error}>
        <PanelBox.Label>{labelMessage}</PanelBox.Label>
        <PanelBox.Button data-testid="path-selector" variant={error ? 'danger' : 'primary'} onClick={choose}>
          {buttonMessage}
        </PanelBox.Button>
      </PanelBox>
    )
  return (
    <div className="flex h-10 items-center justify-between border border-cinderBlock pr-1 pl-3 dark:border-tyranus">
      <ShortenedPath path={selectedPath} icon={<Folder size={14} strokeWidth={1.5} />} layout="compact" />
      <MoreMenuButton
        popupStyle={{ marginTop: 1, marginLeft: 4 }}
        options={[
          {
            type: 'item',
            content: t('pathSelector.openWithFinder'),
            onClick: () => showInFileManager(selectedPath),
          },
          { type: 'item', content: t('pathSelector.changeFolder'), onClick: choose },
        ]}
      />
    </div>
  )
}

/** The empty field of the destination folder. */
export function DestinationPlaceholderField({ onBrowseClick }: { onBrowseClick: () => void }) {
  // Opens no dialog itself, unlike `PathSelector`: the caller does the choosing in `onBrowseClick`
  // and decides what takes the place of this field.
  const { t } = useTranslation()
  return (
    <div className="flex min-h-10 items-center gap-2 rounded-3 border border-cinderBlock bg-white px-1 font-medium text-14 text-gumboot tracking-[-0.14px] dark:border-tyranus dark:bg-transparent dark:text-cinderBlock">
      <span className="grow px-2">{t('quickIngest.destinationPlaceholder')}</span>
      <Button
        compact
        variant="pukeko"
        onClick={onBrowseClick}
        className="h-[30px] w-auto px-3 font-semibold uppercase tracking-[0.2px]"
      >
        {t('quickIngest.browse')}
      </Button>
    </div>
  )
}
