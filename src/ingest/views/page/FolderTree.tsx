/*
 * Shows the folders of one card as a tree that is drawn as a flat, virtual list. The nested
 * folders and the set of open paths give the rows, and the list view decides which of them are
 * drawn at a fixed height. Open folders and the active row are local state, while the chosen
 * folders come from the ingest state and change through a dispatched action. The tree element
 * keeps the keyboard focus and points to the active row by its id.
 */
import { Folder } from 'lucide-react'
import { type KeyboardEvent, useMemo, useRef, useState } from 'react'
import { truncateMiddle } from '../../../core/fileNames.ts'
import { cn } from '../../../ui/cn.ts'
import { hasClosedMenu } from '../../../ui/keys/press.ts'
import { evenLines } from '../../../ui/lists/lines.ts'
import type { ListItems } from '../../../ui/lists/listView.ts'
import { useElementSize } from '../../../ui/lists/useElementSize.ts'
import { useListView } from '../../../ui/lists/useListView.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { type CardFolder, isInChosenFolder } from '../../model/folders.ts'
import { folderChosen, type IngestOrigin } from '../../state.ts'
import { useIngest } from '../../useIngest.tsx'

/**
 * In pixels. The total height, the offset of each row and the row's own style all depend on it, so
 * the rows must not differ in height.
 */
const ROW_HEIGHT = 24

interface Row {
  folder: CardFolder
  depth: number
}

/**
 * The folders of a card. A click shows only the photographs of that folder, and Ctrl+click adds those of another one.
 */
export function FolderTree({ origin }: { origin: IngestOrigin }) {
  const { t } = useTranslation()
  const { dispatch } = useIngest()
  const { path, folders, chosenFolders, includeSubfolders } = origin
  const tree = useRef<HTMLDivElement>(null)
  const { height } = useElementSize(tree)
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set())
  const [active, setActive] = useState<string | null>(null)

  const rows = useMemo(() => rowsOf(folders, open), [folders, open])
  const items = useMemo(() => itemsOf(rows), [rows])
  const lines = useMemo(() => evenLines(rows.length, ROW_HEIGHT), [rows.length])
  // The active folder is kept by path, so it survives when rows above it open or close. If a
  // closed parent hides it, the index is -1 and no row is active until it shows again or another
  // one is picked.
  const activeIndex = active === null ? -1 : items.indexOf(active)
  const { drawn } = useListView(tree, height, {
    ...{ items, lines, columns: 1, active: activeIndex < 0 ? null : activeIndex },
    ...{ aim: 'middle', overscan: 5, following: stay },
  })

  // Also makes the folder active, so the arrow keys continue from a clicked row.
  const choose = (folder: CardFolder, isOneMore: boolean) => {
    setActive(folder.path)
    dispatch(folderChosen({ origin: path, path: folder.path, isOneMore }))
  }
  // Adds the path if it is missing and removes it if it is there. Folders inside keep their own
  // entries, so they are open again when their parent is reopened. A folder without subfolders is
  // ignored.
  const toggle = ({ path, folders }: CardFolder) => folders.length && setOpen(open.symmetricDifference(new Set([path])))

  function press(event: KeyboardEvent) {
    // Without an active row, the keys work from the first one. The handler is attached only if
    // there are rows, so this row exists.
    const at = Math.max(activeIndex, 0)
    const { folder, depth } = rows[at]!
    const isOpen = open.has(folder.path)
    // The nearest earlier row with a smaller depth is the parent. With depths 0, 1, 2, 1 and the
    // last row active, this finds row 0. At the top level it is -1.
    const around = rows.findLastIndex((row, place) => place < at && row.depth < depth)
    // Limits the target to the existing rows, so the arrows stop at both ends instead of wrapping
    // around.
    const go = (to: number) => setActive(rows[Math.min(Math.max(to, 0), rows.length - 1)]!.folder.path)
    const keys: Record<string, () => unknown> = {
      // Uses the raw index, so that the first press goes from -1 to row 0 instead of skipping it.
      ArrowDown: () => go(activeIndex + 1),
      ArrowUp: () => go(at - 1),
      Home: () => go(0),
      End: () => go(rows.length - 1),
      // An open folder is followed directly by its first subfolder, so the next row is the right
      // one.
      ArrowRight: () => (isOpen ? go(at + 1) : toggle(folder)),
      // Closes an open folder first; on a closed one it moves to the parent, or stays in place at
      // the top level.
      ArrowLeft: () => (isOpen ? toggle(folder) : go(around < 0 ? at : around)),
      Enter: () => choose(folder, false),
      ' ': () => choose(folder, event.ctrlKey || event.metaKey),
    }
    // Other keys keep their normal effect. For handled keys the default is prevented, or the
    // arrows and the space bar would also scroll the tree.
    if (!keys[event.key]) return
    event.preventDefault()
    keys[event.key]!()
  }

  // Only the drawn slice is rendered, inside an element with the height of all rows, so the
  // scrollbar fits the whole list. A row's offset counts from the start of the list: with 10 as
  // the first drawn row, the third one is at 12 × 24 = 288 pixels. If subfolders are included,
  // rows inside a chosen folder are marked too, and the count switches to the folder's total.
  return (
    <div
      ref={tree}
      role="tree"
      aria-label={t('ingest.originPanel.memoryCards')}
      aria-multiselectable
      aria-activedescendant={activeIndex < 0 ? undefined : idOf(path, active!)}
      tabIndex={0}
      onKeyDown={rows.length ? press : undefined}
      className="group absolute inset-0 overflow-y-auto overflow-x-hidden outline-none"
    >
      <div className="relative" style={{ height: lines.total }}>
        {rows.slice(drawn.first, drawn.last).map(({ folder, depth }, place) => (
          <FolderRow
            key={folder.path}
            id={idOf(path, folder.path)}
            folder={folder}
            depth={depth}
            top={(drawn.first + place) * ROW_HEIGHT}
            isOpen={open.has(folder.path)}
            isActive={folder.path === active}
            isChosen={
              chosenFolders.has(folder.path) || (includeSubfolders && isInChosenFolder(chosenFolders, folder.path))
            }
            count={includeSubfolders ? folder.count : folder.images.length}
            onToggle={() => toggle(folder)}
            onChoose={isOneMore => choose(folder, isOneMore)}
          />
        ))}
      </div>
    </div>
  )
}

interface FolderRowProps extends Row {
  id: string
  top: number
  isOpen: boolean
  isActive: boolean
  isChosen: boolean
  count: number
  onToggle: () => void
  onChoose: (isOneMore: boolean) => void
}

/**
 * Each level adds 8 pixels of indent and takes 2 from the length allowed for the name: at depth 3
 * the padding is 32 and the limit is 26.
 */
function FolderRow({ id, folder, depth, top, isOpen, isActive, isChosen, count, onToggle, onChoose }: FolderRowProps) {
  const { formatNumber } = useTranslation()
  const { name, folders } = folder
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the tree hears the keys
    <div
      id={id}
      role="treeitem"
      aria-level={depth + 1}
      aria-selected={isChosen}
      aria-expanded={folders.length ? isOpen : undefined}
      data-testid={`tree-row-${name}`}
      onClick={event => hasClosedMenu(event) || onChoose(event.ctrlKey || event.metaKey)}
      style={{ top, height: ROW_HEIGHT, paddingLeft: 8 + depth * 8 }}
      className={cn(
        'absolute inset-x-0 flex items-center gap-1 border-ballBearing border-b border-l-2 pr-2 text-12 hover:bg-mankey',
        isChosen ? 'border-l-stealthBomber bg-mankey text-stealthBomber' : 'border-l-transparent text-shadyLady',
        isActive &&
          'group-focus-visible:outline-2 group-focus-visible:outline-pukeko group-focus-visible:-outline-offset-2',
      )}
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the arrow keys do the same */}
      <span
        data-testid={`tree-toggle-${name}`}
        onClick={event => {
          // Without this, the click would also reach the row and choose the folder.
          event.stopPropagation()
          onToggle()
        }}
        className="flex h-full w-4 shrink-0 items-center justify-center"
      >
        {folders.length > 0 && (
          <svg
            width="6"
            height="6"
            viewBox="0 0 6 6"
            fill="currentColor"
            aria-hidden
            className={cn(isOpen && 'rotate-90')}
          >
            <path d="M1 0l4 3-4 3z" />
          </svg>
        )}
      </span>
      <Folder size={13} strokeWidth={1.5} aria-hidden className={cn('shrink-0', isChosen && 'fill-current')} />
      <span data-private="" data-testid={`tree-node-${name}`} title={name} className="min-w-0 grow truncate">
        {truncateMiddle(name, 32 - 2 * depth, 5)}
      </span>
      <span className="shrink-0 text-11 tabular-nums">{formatNumber(count)}</span>
    </div>
  )
}

const stay = () => 'stay' as const
/**
 * Includes the card's path, so equal folder paths on two cards get different ids. Spaces are
 * replaced because an id must not contain any.
 */
const idOf = (origin: string, folder: string) => `folder ${origin} ${folder}`.replaceAll(' ', '%20')

/**
 * Lists each folder before its subfolders and enters only open ones, so rows have the order in
 * which they are shown.
 */
const rowsOf = (folders: readonly CardFolder[], open: ReadonlySet<string>, depth = 0): Row[] =>
  folders.flatMap(folder => [
    { folder, depth },
    ...(open.has(folder.path) ? rowsOf(folder.folders, open, depth + 1) : []),
  ])

const itemsOf = (rows: readonly Row[]): ListItems => ({
  length: rows.length,
  idAt: position => rows[position]?.folder.path,
  indexOf: path => rows.findIndex(({ folder }) => folder.path === path),
})
