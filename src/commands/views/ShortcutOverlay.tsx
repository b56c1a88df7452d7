/*
 * Shows a floating panel with the shortcuts in effect and registers the command that opens and
 * closes it. Whether it is visible is kept by the shortcut overlay hooks, which the outer
 * component, the panel and its header all use. The panel takes the focus when it appears, and the
 * Escape key closes it only while the focus is inside. The rows combine the list of sections with
 * the user's current keys, so a changed shortcut appears here at once.
 */
import { Settings } from 'lucide-react'
import { AnimatePresence, motion } from 'motion/react'
import { type ReactNode, useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { platform } from '../../core/platform.ts'
import { isAppRoute } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { ShortcutKeyCaps } from '../../ui/keys/ShortcutKeyCaps.tsx'
import { useIsShortcutOverlayVisible, useShortcutOverlay } from '../../ui/keys/shortcutOverlay.tsx'
import { formatShortcutForDisplay, type ShortcutRecord } from '../../ui/keys/shortcuts.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ModalCloseButton } from '../../ui/modal/ModalShell.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { isReachable, listShortcuts } from '../model/shortcutSections.ts'
import { isProvided, provideCommands } from '../runCommand.ts'
import { selectEffectiveShortcuts } from '../select.ts'
import { PreferencesSectionHeading } from './preferences/PreferencesSectionHeading.tsx'

/** Lists all shortcuts beside the photographs, so that they can be tried while the list is open. */
export function ShortcutOverlay() {
  const { toggleShortcuts, hideShortcuts } = useShortcutOverlay()
  // The value that provideCommands returns becomes the cleanup of the effect, so the registration
  // follows the life of this component.
  useEffect(() => provideCommands({ OPEN_SHORTCUTS: toggleShortcuts }), [toggleShortcuts])
  const isSignedOut = !isAppRoute(useSelector(selectRoute))
  // Closes the list as soon as the route is no longer one of the app's, because the visible state
  // would otherwise outlast the screen it belongs to.
  useEffect(() => {
    if (isSignedOut) hideShortcuts()
  }, [isSignedOut, hideShortcuts])
  const isVisible = useIsShortcutOverlayVisible()
  // AnimatePresence keeps the panel mounted until its exit animation has ended, so the condition
  // must stay inside it.
  return <AnimatePresence>{isVisible && <ShortcutPanel />}</AnimatePresence>
}

/**
 * Gives the list the focus a moment later, because a dialog that closes for it first returns the focus to where it was.
 */
const focusOnce = (list: HTMLElement | null) => void setTimeout(() => list?.focus({ preventScroll: true }))

function ShortcutPanel() {
  const { t } = useTranslation()
  // The closing event is sent on unmounting, which covers every way of closing but comes after the
  // exit animation.
  useEffect(() => {
    trackAnalyticsEvent({ topic: 'keyboard_shortcuts_opened' })
    return () => trackAnalyticsEvent({ topic: 'keyboard_shortcuts_closed' })
  }, [])
  const panel = useRef<HTMLElement>(null)
  const { hideShortcuts } = useShortcutOverlay()
  useEffect(() => {
    const close = ({ key, defaultPrevented }: KeyboardEvent) => {
      // An Escape that another handler has already dealt with, for example by closing something on
      // top, is left alone.
      const isMeant = !defaultPrevented && panel.current?.contains(document.activeElement) // not for a photograph
      if (key === 'Escape' && isMeant) hideShortcuts()
    }
    addEventListener('keydown', close)
    return () => removeEventListener('keydown', close)
  }, [hideShortcuts])
  // Used both as the start and as the end, so the panel leaves the way it came.
  const hidden = { opacity: 0, scale: 0.8, y: 8 }
  return (
    <motion.aside
      ref={panel}
      data-testid="shortcut-viewer"
      aria-label={t('shortcutViewer.header')}
      initial={hidden}
      animate={{ opacity: 1, scale: 1, y: 0 }}
      exit={hidden}
      transition={{ duration: 0.15 }}
      className="fixed right-4 bottom-12 z-[60] flex h-3/4 max-h-[700px] w-[375px] origin-bottom-right flex-col rounded-sm bg-white shadow-modal dark:bg-kahu"
    >
      <ShortcutOverlayHeader />
      <div
        ref={focusOnce}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys that turn pages work where the keyboard is
        tabIndex={0}
        className="min-h-0 grow overflow-y-auto px-5 pb-5 outline-shadyLady/50 -outline-offset-2"
      >
        <Sections />
      </div>
    </motion.aside>
  )
}

function ShortcutOverlayHeader() {
  const { t } = useTranslation()
  const { hideShortcuts } = useShortcutOverlay()
  const showModal = useShowModal()
  return (
    <header className="flex h-13 shrink-0 items-center justify-between px-4">
      <button
        type="button"
        aria-label={t('toolbar.menu.account.preferences')}
        onClick={() => {
          hideShortcuts()
          showModal({ type: 'preferences', initialMenuItemId: 'keyboard-shortcuts' })
        }}
        className="p-1 text-shadyLady hover:text-stealthBomber dark:hover:text-white"
      >
        <Settings size={16} strokeWidth={1.5} />
      </button>
      <h2 className="font-light text-19">{t('shortcutViewer.header')}</h2>
      <ModalCloseButton onClick={hideShortcuts} testId="shortcut-viewer-close-button" />
    </header>
  )
}

function Sections() {
  const { t } = useTranslation()
  const combinations = useSelector(selectEffectiveShortcuts)
  // Turns a stored combination into what the key caps display, in the user's language and for the
  // current platform.
  const recordOf = (combination: string) => formatShortcutForDisplay(combination, t, platform)
  // A row with a click shows that one combination, marked as a click. Other rows show the keys of
  // those of their commands that can be reached: with two commands of which one is unreachable,
  // one shortcut remains, and with none the label stands alone. The filter has to come before the
  // lookup of the combination, which assumes that there is one.
  return listShortcuts(isProvided).map(({ title, link, rows }) => (
    <section key={title} className="mt-5">
      <PreferencesSectionHeading
        name={t(title)}
        link={link && { url: link.url, title: t(link.title) }}
        className="mb-1"
      />
      {rows.map(({ ids, click, label }) => (
        <ShortcutRow
          key={ids.join('-') + click}
          label={typeof label === 'string' ? t(label) : <Message {...label} />}
          shortcuts={
            click
              ? [{ ...recordOf(click), isClick: true }]
              : ids.filter(id => isReachable(id, combinations, platform)).map(id => recordOf(combinations[id]!))
          }
        />
      ))}
    </section>
  ))
}

function ShortcutRow({ label, shortcuts }: { label: ReactNode; shortcuts: ShortcutRecord[] }) {
  return (
    <div className="flex min-h-9 items-center justify-between gap-4 border-ballBearing border-b py-1 font-medium text-13 dark:border-white/10">
      {label}
      <ShortcutKeyCaps shortcuts={shortcuts} />
    </div>
  )
}
