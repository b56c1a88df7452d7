/*
 * Draws the row of tabs and moves categories that do not fit into a menu. A hidden copy of the
 * complete row supplies the natural width of each tab, and an observer supplies the width
 * available. fitTabs turns these into a shown and a hidden list, so a resize, another set of
 * categories or another language leads to a new split. The active tab is passed in from outside,
 * and clicks are only reported back.
 */
import { Ellipsis } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { ShootTypeCategory } from '../../../projects/model/shootTypes.ts'
import { shootTypeIconOf, shootTypeLabelOf, TruncatedIconLabel } from '../../../projects/views/shootTypes.tsx'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../../ui/menus/DropdownMenu.tsx'
import { fitTabs } from '../../model/fitTabs.ts'

interface ProjectsToolbarTabsProps {
  /** "all", "archived" or a category of shoots. */
  projectTabType: string
  shootTypeTabs: readonly ShootTypeCategory[]
  archivedProjectCount: number
  onSelectTab: (tab: string) => void
}

/** The tabs that choose which projects the home page shows. Categories that do not fit are in a menu. */
export function ProjectsToolbarTabs(props: ProjectsToolbarTabsProps) {
  const { projectTabType, shootTypeTabs, archivedProjectCount, onSelectTab } = props
  const { t } = useTranslation()
  const [isMenuOpen, setMenuOpen] = useState(false)
  const { row, copy, available, widths } = useTabWidths(shootTypeTabs)
  // The active tab is an input to the split too, so the split is worked out on every render and
  // not only after a measurement.
  const { shown, hidden } = fitTabs(shootTypeTabs, projectTabType, available, widths)
  // Makes one visible tab. The archived tab stays in the row when there is nothing archived, but
  // is disabled.
  const tab = (type: string, label: ReactNode, disabled = false) => (
    <Tab
      key={type}
      testId={`projects-tab-${type}`}
      isActive={type === projectTabType}
      disabled={disabled}
      onClick={() => onSelectTab(type)}
    >
      {label}
    </Tab>
  )
  return (
    <div ref={row} className="relative flex gap-2">
      {tab('all', <Message id="projects.toolbar.tab.all" />)}
      {shown.map(category => tab(category, <ShootTypeTabLabel label={category} truncate />))}
      {hidden.length > 0 && (
        <DropdownMenu
          open={isMenuOpen}
          setOpen={setMenuOpen}
          offset={4}
          alignment="bottom-start"
          label={t('toolbar.button.more')}
          testId="projects-more-shoot-types"
          buttonClassName={tabClass(hidden.some(category => category === projectTabType))}
          icon={more}
          items={hidden.map(category => ({
            type: 'item',
            content: <ShootTypeTabLabel label={category} />,
            onClick: () => onSelectTab(category),
          }))}
        />
      )}
      {tab('archived', <Message id="projects.toolbar.tab.archived" />, !archivedProjectCount)}
      <div className="invisible absolute size-0 overflow-hidden">
        <div ref={copy} inert className="flex">
          <Tab>
            <Message id="projects.toolbar.tab.all" />
          </Tab>
          {shootTypeTabs.map(category => (
            <Tab key={category}>
              <ShootTypeTabLabel label={category} />
            </Tab>
          ))}
          <Tab>{more}</Tab>
          <Tab>
            <Message id="projects.toolbar.tab.archived" />
          </Tab>
        </div>
      </div>
    </div>
  )
}

/** Measures the available width, and the width of each tab in a hidden copy of the whole row. */
function useTabWidths(categories: readonly ShootTypeCategory[]) {
  const { t } = useTranslation()
  const row = useRef<HTMLDivElement>(null)
  const copy = useRef<HTMLDivElement>(null)
  const [available, setAvailable] = useState(0)
  // Everything is zero until the first measurement. Both effects below are layout effects, so the
  // renders they cause are finished before the browser paints and the unmeasured row is not seen.
  const [widths, setWidths] = useState({ all: 0, categories: [] as number[], more: 0, archived: 0 })
  useLayoutEffect(() => {
    // Stores the width of the visible row. It runs once by hand so that a value is there at the
    // first layout, and later whenever the observer reports a change.
    const measure = () => setAvailable(row.current!.clientWidth)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(row.current!)
    return () => observer.disconnect()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: other categories or another language change the copy
  useLayoutEffect(() => {
    // On the first pass the stored width is still 0, so nothing is measured. The effect runs again
    // once the row's width is known.
    if (!available) return
    // Depends on the order of the copy's children: all, the categories, more, archived. Widths of
    // 40, 90, 70, 36 and 80 give all = 40 and leave the other four in others.
    const [all = 0, ...others] = Array.from(copy.current!.children, tab => tab.getBoundingClientRect().width)
    // splice removes the last two entries from others as well as returning them. In the example
    // more is 36 and archived is 80, which leaves 90 and 70 for the categories.
    const [more = 0, archived = 0] = others.splice(-2)
    setWidths({ all, categories: others, more, archived })
  }, [available, categories, t])
  return { row, copy, available, widths }
}

/**
 * With truncate the label may become narrower than its text, because min-w-0 lifts the minimum
 * width of a flex item. The hidden copy leaves it out in order to measure the full label.
 */
function ShootTypeTabLabel({ label, truncate = false }: { label: ShootTypeCategory; truncate?: boolean }) {
  const { t } = useTranslation()
  const Icon = shootTypeIconOf(label)
  return (
    <span className={cn('flex', truncate && 'min-w-0')}>
      <TruncatedIconLabel
        icon={<Icon size={14} strokeWidth={1.5} className="shrink-0" aria-hidden />}
        label={shootTypeLabelOf(label, t)}
      />
    </span>
  )
}

/**
 * Used both in the menu's button and in the hidden copy, so the measured width belongs to the same
 * icon.
 */
const more = <Ellipsis size={16} aria-hidden />

interface TabProps {
  isActive?: boolean
  disabled?: boolean
  testId?: string
  onClick?: () => void
  children: ReactNode
}

/**
 * The remaining props, disabled and onClick, go straight to the button. Tabs in the hidden copy
 * pass none of them and are there just for their size.
 */
const Tab = ({ isActive = false, testId, children, ...button }: TabProps) => (
  <button type="button" {...button} aria-pressed={isActive} data-testid={testId} className={tabClass(isActive)}>
    {children}
  </button>
)

/**
 * The menu's button uses these classes too and looks active when the chosen category is inside the
 * menu. Tabs must not shrink or wrap, or the measured widths would not match the visible ones.
 */
const tabClass = (isActive: boolean) =>
  cn(
    'flex h-8 shrink-0 items-center whitespace-nowrap rounded-3 px-3 font-semibold text-13 transition-colors',
    isActive
      ? 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber'
      : 'text-gumboot hover:bg-ballBearing dark:text-cinderBlock dark:hover:bg-white/10',
    'disabled:pointer-events-none disabled:text-robotFriend dark:disabled:text-tyranus',
  )
