/*
 * Builds the help menu of the menu bar from a list of entries that open support, guides, shortcuts
 * or the changelog. The component holds only whether the menu is open; the entries call functions
 * that live elsewhere, and the reset of the demo data is handed in by the parent. The last entry
 * depends on three conditions that are read from the flags and the preferences.
 */
import { BookOpen, CircleQuestionMark, Keyboard, LifeBuoy, RotateCcw, Sparkles, Wand } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useSelector } from 'react-redux'
import { contactSupport } from '../../analytics/supportPack.ts'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import { openChangelog, openEditQuickstartGuide, openTessaryQuickstartGuide } from '../../guidance/guides.ts'
import { selectDemoModeEnabled, selectDemoProjectPath } from '../../preferences/select.ts'
import { useShortcutOverlay } from '../../ui/keys/shortcutOverlay.tsx'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { IconLabel } from '../../ui/menus/MenuParts.tsx'

/**
 * Passed to the guides and the changelog to tell them where they were opened from.
 */
const fromHere = 'menu-bar-help'

/** The menu with all kinds of help, available on every screen. `resetDemoData` is used in demo mode. */
export function HelpMenu({ resetDemoData }: { resetDemoData: () => void }) {
  const { t } = useTranslation()
  const { showShortcuts } = useShortcutOverlay()
  const [open, setOpen] = useState(false)
  const isDemo = useIsDemo()
  // Gives the entries one shape. The const assertion keeps the type as the literal 'item' instead
  // of a string, which the menu needs to tell entries from dividers and custom content.
  const item = (id: PlainMessageId, icon: ReactNode, onClick: () => void, testId?: string) =>
    ({ type: 'item', content: <IconLabel icon={icon} text={t(id)} />, onClick, testId }) as const
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('toolbar.button.help.tooltip')}
      testId="help-button"
      icon={<CircleQuestionMark {...look} size={15} />}
      alignment="bottom-end"
      popupClassName="w-56"
      buttonClassName="flex size-[22px] items-center justify-center rounded-full hover:bg-black/10 dark:hover:bg-white/15"
      buttonTooltipText={t('toolbar.button.help.tooltip')}
      items={[
        item('toolbar.menu.help.getSupport', <LifeBuoy {...look} />, contactSupport),
        item('toolbar.menu.help.tessaryQuickstartTutorial', <BookOpen {...look} />, () =>
          openTessaryQuickstartGuide(fromHere),
        ),
        item('toolbar.menu.help.editQuickstartTutorial', <Wand {...look} />, () => openEditQuickstartGuide(fromHere)),
        item(
          'toolbar.menu.help.keyboardShortcuts',
          <Keyboard {...look} />,
          showShortcuts,
          'keyboard-shortcuts-menu-item',
        ),
        item('toolbar.menu.help.changelog', <Sparkles {...look} />, () => openChangelog(fromHere)),
        isDemo &&
          item('toolbar.menu.help.resetDemoData', <RotateCcw {...look} />, resetDemoData, 'reset-demo-mode-menu-item'),
      ]}
    />
  )
}
/**
 * Stands below the component that uses it, which works because it is read only on rendering, after
 * the module has loaded.
 */
const look = { size: 14, strokeWidth: 1.5 }

function useIsDemo(): boolean {
  const isOffered = useFeatureFlag('demoMode').enabled
  const isOn = useSelector(selectDemoModeEnabled)
  const hasFolder = !!useSelector(selectDemoProjectPath)
  // Combined only here, after the hooks have run: joining the calls themselves with && would skip
  // some hooks in some renders, which React forbids. Without a demo folder there is nothing to
  // reset, so the entry is left out.
  return isOffered && isOn && hasFolder
}
