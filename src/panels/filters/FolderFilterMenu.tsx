/*
 * Renders the toolbar menu that filters photographs by folder. The rows come from a folder tree in
 * the store, which is read just while the menu is open; the button needs no more than the chosen
 * values. One row can stand for several folder keys, so a click toggles them together and writes
 * the resulting list once. If there are no subfolders, the menu is not rendered.
 */
import { Folder } from 'lucide-react'
import { useState } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { truncateMiddle } from '../../core/fileNames.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectFolderFilterParam } from '../../filters/activeFilters.ts'
import { setFilterValues } from '../../filters/clicks.ts'
import { selectFolderLines, selectHasSubfolders } from '../../filters/folders.ts'
import { type FolderLine, folderLabel } from '../../filters/model/folderTree.ts'
import { selectStackedPlaces } from '../../filters/select.ts'
import { filterCleared } from '../../images/images.ts'
import { toggleFilterValue } from '../../images/model/filter.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { CountedLabel, FilterMenu } from './FilterMenu.tsx'

export function FolderFilterMenu() {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const dispatch = useDispatch()
  const [open, setOpen] = useState(false)
  // The fallback stands outside the selector: a new array returned from inside it would look like
  // a change after each store update.
  const values = useSelector(selectFolderFilterParam) ?? []
  const total = useSelector((state: RootState) => selectStackedPlaces(state).length)
  const isShown = useSelector(selectHasSubfolders)
  // A closed menu gets the constant `none`, so the tree is not worked out and store updates cause
  // no render through this selector.
  const lines = useSelector((state: RootState) => (open ? selectFolderLines(state) : none))
  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (!isShown) return null
  const label = t('toolbar.filters.folder.ariaLabel')
  return (
    <FilterMenu
      open={open}
      setOpen={setOpen}
      label={label}
      icon={<Folder size={16} strokeWidth={values.length ? 2 : 1.5} aria-hidden />}
      isActive={values.length > 0}
      items={() => [
        {
          type: 'checkbox',
          showHeader: true,
          isSelected: !values.length,
          onClick: () => dispatch(filterCleared({ filterType: 'SHOW_BY_FOLDER' })),
          content: <CountedLabel count={total}>{t('toolbar.filters.folder.allFolders')}</CountedLabel>,
        },
        { type: 'divider' },
        ...lines.map(line => ({
          type: 'checkbox' as const,
          isSelected: values.includes(line.key),
          disabled: line.fileCount === 0,
          inset: 14 * line.depth,
          // Each key is toggled in the result of the one before, starting from a copy so that the
          // stored list is not touched. The store then sees a single change per click.
          onClick: () =>
            setFilterValues(
              store,
              'SHOW_BY_FOLDER',
              line.keys.reduce((chosen, key) => toggleFilterValue(key, chosen), [...values]),
            ),
          content: (
            <CountedLabel count={line.fileCount}>
              <FolderName {...line} />
            </CountedLabel>
          ),
        })),
      ]}
    >
      {t({
        id: 'toolbar.filters.folder',
        values: { count: values.length, folder: values.length ? folderLabel(String(values[0])) : '' },
      })}
    </FilterMenu>
  )
}
/**
 * Kept outside the component so that the reference stays the same between renders.
 */
const none: readonly FolderLine[] = []

/**
 * Depth 0 is a source folder and is labelled as such. The number of subfolders is left out when it
 * is zero.
 */
const FolderName = ({ name, depth, subFolderCount }: FolderLine) => (
  <span>
    {truncateMiddle(name, 23)}{' '}
    {depth === 0 && (
      <em>
        <Message id="toolbar.filters.folder.sourceFolderLabel" />
      </em>
    )}
    {subFolderCount > 0 && (
      <em>
        <Message id="toolbar.filters.folder.subfolderCount" values={{ count: subFolderCount }} />
      </em>
    )}
  </span>
)
