/*
 * Draws the application's menu from a template and passes the chosen item on as an action. A click
 * only notes the item in a ref; the message goes out once the menu reports that it has closed. The
 * template is built from values selected from the store, the platform and the commands provided at
 * that moment, and submenus are drawn by the same component calling itself.
 */
import { dequal } from 'dequal'
import { Menu } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { platform } from '../../core/platform.ts'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ClickContextMenu, ContextMenuItem, ContextMenuSeparator, ContextSubMenu } from '../../ui/menus/ContextMenu.tsx'
import { MenuTickSlot } from '../../ui/menus/MenuParts.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { menuValuesOf } from '../menuValues.ts'
import { buildSystemMenuTemplate, type ShownMenuItem } from '../model/menu.ts'
import { isProvided } from '../runCommand.ts'

/** Sends an action to the main process, which carries it out or sends it back as a command of the page. */
export const sendMenuAction = (action: string, payload?: unknown) =>
  tessaryApi.messages.send('html-system-menu-item-clicked', action, { payload })

/** The application's menu inside the window. */
export function MainAppMenuButton() {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  // A ref, because noting the choice needs no new rendering, and the closing callback must see the
  // latest value.
  const chosen = useRef<ShownMenuItem>(undefined)

  /** Runs the chosen item after the menu has closed, so that the cursor is back in the text that it may edit. */
  function act() {
    // Closing the menu without a choice leaves the ref empty and sends nothing.
    if (chosen.current) sendMenuAction(chosen.current.action!, chosen.current.payload)
    // Emptied after use, since otherwise closing the menu the next time without a choice would
    // send the old action again.
    chosen.current = undefined
  }
  const label = t('toolbar.menu.mainAppMenu.tooltip')
  return (
    <Tooltip text={label} disabled={isOpen} hideOnClick>
      <ClickContextMenu
        themed
        triggerLabel={label}
        triggerClassName="flex size-[22px] items-center justify-center rounded-3 hover:bg-black/10 dark:hover:bg-white/15"
        content={<InWindowMenuBar onChoose={item => (chosen.current = item)} />}
        onOpenChange={setOpen}
        onClosed={act}
      >
        <Menu size={16} strokeWidth={1.5} aria-hidden />
      </ClickContextMenu>
    </Tooltip>
  )
}

type Choose = (item: ShownMenuItem) => void

function InWindowMenuBar({ onChoose }: { onChoose: Choose }) {
  const { t } = useTranslation()
  // Compared by content, so a new object with equal values does not draw the menu again.
  const values = useSelector(menuValuesOf, dequal)
  return <MenuItems items={buildSystemMenuTemplate({ platform, values, t, isProvided })} onChoose={onChoose} />
}

/**
 * Hands the same onChoose down to every level, so an item deep in a submenu is noted just like one
 * at the top. Labels serve as keys and therefore have to differ within one level.
 */
function MenuItems({ items, onChoose }: { items: ShownMenuItem[]; onChoose: Choose }): ReactNode {
  return items.map((item, at) => {
    // An item counts as disabled unless enabled is set. Only radio and checkbox items are given a
    // chosen state, in which a missing checked means not chosen.
    const { type, label, submenu, enabled, checked, shortcut } = item
    // biome-ignore lint/suspicious/noArrayIndexKey: the entries keep their places while the menu is open
    if (type === 'separator') return <ContextMenuSeparator key={at} />
    if (submenu)
      return (
        <ContextSubMenu key={label} title={label} contentClassName="submenu--large">
          <MenuItems items={submenu} onChoose={onChoose} />
        </ContextSubMenu>
      )
    return (
      <ContextMenuItem
        key={label}
        disabled={!enabled}
        {...((type === 'radio' || type === 'checkbox') && { isChosen: !!checked, choice: type })}
        onClick={() => onChoose(item)}
      >
        <span className="-ml-4 flex items-center whitespace-nowrap">
          <MenuTickSlot isSelected={checked} />
          {label}
          {shortcut && <MenuShortcutHint shortcut={shortcut} />}
        </span>
      </ContextMenuItem>
    )
  })
}
