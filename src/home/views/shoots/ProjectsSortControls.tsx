/*
 * Shows a select for the sort key and a button for the sort direction. Both values belong to the
 * caller and changes go back through the two setters, so nothing is stored here.
 */
import { SortDirectionButton } from '../../../ui/buttons/SortDirectionButton.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import type { SortDirection } from '../../model/sortProjects.ts'

type SortKey = 'createdAt' | 'name'
/**
 * The labels are message ids and are translated at render time. The const assertion keeps them and
 * the values as literal types, so that the values fit SortKey.
 */
const projectsSortOptions = [
  { value: 'createdAt', label: 'projects.home.sortBy.creationDate' },
  { value: 'name', label: 'projects.home.sortBy.alphabetical' },
] as const

interface ProjectsSortControlsProps {
  sortKey: SortKey
  sortDirection: SortDirection
  setSortKey: (key: SortKey) => void
  setSortDirection: (direction: SortDirection) => void
}

/**
 * The tooltip's message id is built from the sort key: 'name' gives
 * projects.home.sortDirection.name.tooltip. A new key therefore needs such a message as well as an
 * option. Picking the current key again does not call setSortKey.
 */
export function ProjectsSortControls(props: ProjectsSortControlsProps) {
  const { sortKey, sortDirection, setSortKey, setSortDirection } = props
  const { t } = useTranslation()
  return (
    <div className="flex h-[50px] items-center">
      <Divider />
      <Select<SortKey>
        testId="sort-by-select"
        smallButtonText
        rootClassName="mx-0 w-[170px]"
        popupStyle={{ marginTop: 9 }}
        options={projectsSortOptions.map(({ value, label }) => ({ type: 'item', value, label: t(label) }))}
        value={sortKey}
        onChange={key => key !== sortKey && setSortKey(key)}
      />
      <Divider inset />
      <div className="px-2">
        <SortDirectionButton
          sortDirection={sortDirection}
          setSortDirection={setSortDirection}
          tooltipText={t({ id: `projects.home.sortDirection.${sortKey}.tooltip`, values: { sortDirection } })}
          tooltipOrientation="below"
        />
      </div>
      <Divider />
    </div>
  )
}

/**
 * Fills the height of the 50px bar, or is a short line when inset.
 */
const Divider = ({ inset }: { inset?: boolean }) => (
  <div className={`w-px bg-cinderBlock dark:bg-white/10 ${inset ? 'h-5' : 'h-full'}`} />
)
