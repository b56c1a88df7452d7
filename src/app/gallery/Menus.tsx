/*
 * Shows the context menus, dropdown menus and selects of the application with sample entries. The
 * entries that never change are built once at module level; those that depend on state are built
 * inside the component on each render. The same arrays and props go to several menus, so the
 * samples differ only in their appearance props, and a change made in one menu shows in the
 * others.
 */
import { useState } from 'react'
import { Button } from '../../ui/buttons/Button.tsx'
import { SearchInput } from '../../ui/combobox/SearchInput.tsx'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import {
  ClickContextMenu,
  ContextMenu,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextSubMenu,
} from '../../ui/menus/ContextMenu.tsx'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import type { DropdownItems } from '../../ui/menus/dropdownItems.tsx'
import { CheckedMenuLabel } from '../../ui/menus/MenuParts.tsx'
import { MoreMenuButton } from '../../ui/menus/MoreMenuButton.tsx'
import { Select, type SelectOption } from '../../ui/menus/Select.tsx'
import { Sample, Section } from './Sample.tsx'

/**
 * Used by both the secondary-click and the click menu. The items have no handlers, so choosing one
 * changes nothing; the rating of two stars is fixed as the chosen one through `stars === 2`.
 */
const contextItems = (
  <>
    <ContextMenuItem>
      Open <MenuShortcutHint shortcut="CmdOrCtrl+O" />
    </ContextMenuItem>
    <ContextMenuItem disabled>Paste edits</ContextMenuItem>
    <ContextMenuSeparator />
    <ContextSubMenu title="Rating">
      {[1, 2, 3].map(stars => (
        <ContextMenuItem key={stars} isChosen={stars === 2}>
          <CheckedMenuLabel text={'★'.repeat(stars)} checked={stars === 2} />
        </ContextMenuItem>
      ))}
    </ContextSubMenu>
  </>
)

/**
 * Forty years in descending order: age 0 gives 2025 and age 39 gives 1986. The value stays a
 * number, to match the `year` state, and only the label is a string.
 */
const years: SelectOption<number>[] = Array.from({ length: 40 }, (_, age) => ({
  type: 'item',
  value: 2025 - age,
  label: String(2025 - age),
}))

/**
 * A short menu with a text field as its first entry. The field is not connected to the list, so
 * typing does not filter it.
 */
const people: DropdownItems = [
  { type: 'custom', content: <SearchInput variant="plain" placeholder="Name" /> },
  { type: 'item', content: 'Anna' },
]

export function Menus() {
  // Belongs to the DropdownMenu sample alone; the MoreMenuButton samples are given no open state
  // from here.
  const [open, setOpen] = useState(false)
  // Null stands for no choice. The "No year" button sets it back to null, which brings the selects
  // back to their unchosen state.
  const [year, setYear] = useState<number | null>(null)
  const [tagged, setTagged] = useState(true)
  // Spread into all five selects, including the one inside the menu items, so a year picked in one
  // is the value of each. What sets them apart, such as `testId` or `bordered`, is added after the
  // spread.
  const fields = { value: year, onChange: setYear, options: years, placeholder: 'Year' }
  // Built on each render because the 'Tagged' entry reads `tagged` and its handler stores the
  // opposite; a constant array would keep the first value. The bare `false` is a permitted entry,
  // which lets a caller write an optional item as `condition && item`. The nested Select shows
  // that a custom entry can hold a control with its own popup.
  const items: DropdownItems = [
    { type: 'menu-heading', text: 'Filters' },
    { type: 'section-heading', text: 'Tags' },
    { type: 'checkbox', content: 'Tagged', isSelected: tagged, onClick: () => setTagged(!tagged), showHeader: true },
    { type: 'checkbox', content: 'Rejected', isSelected: false, disabled: true, inset: 16 },
    { type: 'divider' },
    { type: 'tick', content: 'Capture time', isSelected: true, isActiveItem: true, isBoldText: true },
    { type: 'tick', content: 'Filename' },
    false,
    { type: 'spinner', content: 'Scenes' },
    { type: 'spacer', height: 8 },
    { type: 'custom', content: <Select {...fields} testId="inner-year" rootClassName="mx-0" /> },
    { type: 'item', content: 'Clear all' },
    { type: 'item', content: 'Small', small: true },
    { type: 'item', content: 'Not now', disabled: true },
  ]
  return (
    <Section title="Menus">
      <Sample name="ContextMenu">
        <ContextMenu themed content={contextItems} triggerClassName="bg-ballBearing p-4 text-14 dark:bg-white/10">
          Secondary click
        </ContextMenu>
        <ClickContextMenu themed content={contextItems} triggerClassName="bg-ballBearing p-4 text-14 dark:bg-white/10">
          Click
        </ClickContextMenu>
      </Sample>
      <Sample name="DropdownMenu">
        <DropdownMenu
          open={open}
          setOpen={setOpen}
          items={items}
          label="Filters"
          buttonTooltipText="Filters"
          buttonClassName="px-2 py-1 text-14"
          icon="Filters"
        />
        <MoreMenuButton options={items} showButtonTooltip />
        <MoreMenuButton options={items} backgroundHover />
        <MoreMenuButton options={items} alwaysFilledIcon />
        <MoreMenuButton label="People" options={people} />
      </Sample>
      <Sample name="Select" className="items-start">
        <div className="w-44 px-4">
          <Select {...fields} testId="year" />
        </div>
        <div className="w-44">
          <Select {...fields} bordered testId="bordered-year" />
        </div>
        <div className="w-44">
          <Select {...fields} bordered darkTheme smallButtonText />
        </div>
        <div className="w-44">
          <Select {...fields} bordered disabled />
        </div>
        <Button compact variant="secondary" onClick={() => setYear(null)}>
          No year
        </Button>
      </Sample>
    </Section>
  )
}
