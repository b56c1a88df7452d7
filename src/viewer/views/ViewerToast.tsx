import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { selectRoute } from '../../core/surroundings.ts'
import { useUiHost } from '../../ui/host.tsx'
import { ShortcutKeys } from '../../ui/keys/ShortcutKeys.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useSingleToast, useSingleToastState } from '../../ui/toasts/singleToast.tsx'
import { connectViewerToast, type ViewerToast as Toast } from '../viewerToast.ts'

/** Shows the toasts of the viewer near the lower edge of the picture, one at a time. */
export function ViewerToast() {
  const { showToast, clearToast } = useSingleToast()
  const toast = useSingleToastState() as Toast | null
  const route = useSelector(selectRoute)
  useEffect(() => connectViewerToast({ showToast, clearToast }), [showToast, clearToast])
  const said = useRef<Toast>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the toast of the former view, not one about leaving it
  useEffect(() => () => clearToast(toast => toast === said.current), [route, clearToast])
  useEffect(() => {
    said.current = toast
  }, [toast])
  const isSeen = toast?.type !== 'rating' || !toast.isOnlySpoken
  // The element must be there before it has a text, or screen readers do not read it.
  return (
    <div role="status" className="pointer-events-none absolute inset-x-0 bottom-6 flex justify-center">
      {toast && (
        <p data-testid={isSeen ? 'viewer-toast' : undefined} className={isSeen ? look : 'sr-only'}>
          <Content toast={toast} />
        </p>
      )}
    </div>
  )
}

const look =
  'rounded-[6px] bg-stealthBomber px-4 py-2 font-medium text-14 text-arcticFox shadow-tooltip transition-all duration-150 starting:translate-y-2 starting:opacity-20 dark:bg-kahu'

function Content({ toast }: { toast: Toast }) {
  const { t } = useTranslation()
  switch (toast.type) {
    case 'text':
      return t(toast.text as never)
    case 'rating':
      return (
        <>
          {t(toast.text as never)}
          {toast.hint && <NextTimeTry {...toast.hint} />}
        </>
      )
    case 'shortcut':
      return (
        <>
          <NextTimeTry shortcut={toast.shortcut} /> {toast.suffix}
        </>
      )
    case 'zoom':
      return (
        <>
          <Message id="viewer.toast.press" /> <Keys of="toggle-zoom-to-face" />{' '}
          <Message id="viewer.toast.toExitZoomMode" />
        </>
      )
  }
}

/** Names the key of a command, or nothing if the photographer has removed its keys. */
function NextTimeTry({ shortcut, joint }: { shortcut: string; joint?: string }) {
  const hasKeys = !!useUiHost().useShortcut(shortcut)
  return (
    hasKeys && (
      <>
        {joint}
        <Message id="viewer.toast.nextTimeTry" /> <Keys of={shortcut} />
      </>
    )
  )
}

function Keys({ of: command }: { of: string }) {
  const keys = useUiHost().useShortcut(command)
  return (
    keys && (
      <span data-testid="viewer-keyboard-key">
        <ShortcutKeys shortcuts={[keys]} />
      </span>
    )
  )
}
