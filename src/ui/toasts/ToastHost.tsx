/*
 * Draws the host's progress toasts, followed by those of the shared toastQueue, as one animated
 * column. The queue lives outside React, so the component subscribes to it and renders again when
 * its list is replaced. On mount and on each change of the path, an effect clears the queued
 * toasts that don't survive navigation. Clicks in a ToastBox go to the host, which opens links, or
 * back to the queue, which removes the toast.
 */
import { X } from 'lucide-react'
import * as m from 'motion/react-m'
import { type ReactNode, useEffect, useSyncExternalStore } from 'react'
import { useLocation } from 'react-router'
import { LinkButton } from '../buttons/LinkButton.tsx'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { type Translate, useTranslation } from '../locales/useTranslation.ts'
import { Spinner } from '../progress/Spinner.tsx'
import type { Toast, ToastContent, ToastMessage } from './queue.ts'
import { toastQueue } from './toast.ts'
import { toastPosition } from './toastPosition.ts'

/** The stack of toasts in the top right corner. Mount it once in the page. */
export function ToastHost({ largeTopMargin = false }: { largeTopMargin?: boolean }) {
  const { pathname } = useLocation()
  const host = useUiHost()
  const position = toastPosition(pathname, largeTopMargin, host.useToastSurroundings())
  const ofProgress = host.useProgressToasts()
  // The queue returns the same array until something changes. useSyncExternalStore relies on that:
  // a fresh array from each call would make it render again and again.
  const queued = useSyncExternalStore(toastQueue.subscribe, toastQueue.current)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the route clears
  useEffect(() => toastQueue.clearToasts({ navigation: true }), [pathname])

  return (
    <m.div
      aria-live="polite"
      className="pointer-events-none absolute z-[1001] flex flex-col items-end gap-2 *:pointer-events-auto"
      style={position}
      initial="hidden"
      animate="shown"
      variants={{ shown: { transition: { staggerChildren: 0.05 } } }}
    >
      {[...ofProgress, ...queued].map(toast => (
        <ToastBox key={toast.id} {...toast} />
      ))}
    </m.div>
  )
}

/**
 * There is no entry for "custom", because such content draws its own box and ToastBox skips these
 * classes for it.
 */
const boxColours = {
  info: 'bg-white font-medium text-stealthBomber',
  success: 'bg-squirtleDeep font-bold text-arcticFox',
  error: 'bg-parasect font-bold text-arcticFox',
}

function ToastBox({ id, type, content, url, urlText, spinner, persistent, onClose }: Toast) {
  const { t } = useTranslation()
  const { openLink } = useUiHost()
  return (
    <m.div
      data-testid="toast"
      className={cn(
        'wrap-anywhere max-w-96 overflow-clip rounded-sm text-14 drop-shadow-[0_2px_4px_rgb(0_0_0/10%)]',
        type !== 'custom' && ['flex items-center gap-3 py-4 pr-5 pl-4', boxColours[type]],
      )}
      variants={{
        hidden: { opacity: 0, y: -8 },
        shown: { opacity: 1, y: 0, transition: { duration: 0.2, ease: 'easeOut' } },
      }}
    >
      <div className="flex min-w-0 flex-col items-start gap-1">
        {shownContent(content, t)}
        {url && (
          <LinkButton
            onClick={event => {
              // Cancels the browser's own handling of the click, so that opening the address is
              // left to the host.
              event.preventDefault()
              openLink(url)
            }}
          >
            {urlText ?? t('toast.link.learnMore')}
          </LinkButton>
        )}
      </div>
      {spinner && <Spinner variant="loading" />}
      {persistent && type === 'error' && (
        <button
          type="button"
          aria-label={t('sidenav.close')}
          onClick={() => {
            // Clearing comes first: if onClose shows a new toast with the same id, a later clear
            // would remove that one too.
            toastQueue.clearToast(id)
            onClose?.()
          }}
          className="-mr-2 flex size-8 shrink-0 items-center justify-center self-start"
        >
          <X size={16} aria-hidden />
        </button>
      )}
    </m.div>
  )
}

function shownContent(content: ToastContent, t: Translate): ReactNode {
  if (!isMessage(content)) return content
  return t({ id: content.messageId, values: content.values } as unknown as Parameters<Translate>[0])
}

/**
 * The typeof test keeps strings away from "in", which throws on primitives, and null needs its own
 * test because its typeof is "object" too.
 */
function isMessage(content: ToastContent): content is ToastMessage {
  return typeof content === 'object' && content !== null && 'messageId' in content
}
