import { createContext, Suspense, useMemo } from 'react'
import { createPortal } from 'react-dom'
import { useSelector } from 'react-redux'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { useDocumentKey } from '../keys/useDocumentKey.ts'
import { LightThemeRoot, ThemeRoot } from '../ThemeRoot.tsx'
import { isUnasked } from './automaticDialogs.ts'
import { ConfirmationModal } from './ConfirmationModal.tsx'
import { isDialogCovered, isForContent } from './LayerOverDialog.tsx'
import { ModalOverlay } from './ModalOverlay.tsx'
import type { ModalCloseReason, ModalRequest, ModalType } from './requests.ts'
import { modalSizing } from './sizing.ts'
import { dialogOf, isClosableModal, selectActiveModal } from './state.ts'
import { OwnModalContext, useHideModal } from './useModal.ts'

/**
 * The reason why a dialog was closed, which its view can read when it is unmounted. It is null after a click on its own
 * buttons.
 */
export const ModalCloseReasonContext = createContext<{ current: ModalCloseReason | null }>({ current: null })

const alwaysNotifyCloseModalTypes: readonly ModalType[] = ['edit-opt-out-video']
const lightThemeModalTypes: readonly ModalType[] = [
  'ingest-welcome',
  'ingest-prompt',
  'survey-mode',
  'preferences',
  'filename-formula',
  'preset-type-selection',
  'batch-crop',
  'zen-mode',
  'update-ready',
]

/** Shows the open dialog. Mount it once in the page. */
export function ModalHost() {
  const request = useSelector(selectActiveModal)
  const hideModal = useHideModal()
  const dialog = dialogOf(request)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each dialog has its own
  const { id, closeReason } = useMemo(
    () => ({ id: crypto.randomUUID(), closeReason: { current: null as ModalCloseReason | null } }),
    [dialog],
  )

  function close(reason: ModalCloseReason) {
    if (!request || !isClosableModal(request)) return
    closeReason.current = reason
    if (reason === 'overlay_click' || alwaysNotifyCloseModalTypes.includes(request.type)) request.onClose?.(reason)
    hideModal()
  }

  useDocumentKey('Escape', event => {
    if (!request || !isClosableModal(request) || isForContent(event.target) || isDialogCovered()) return
    event.stopImmediatePropagation()
    close('escape')
  })

  const Theme = request && lightThemeModalTypes.includes(request.type) ? LightThemeRoot : ThemeRoot
  return (
    <ModalOverlay show={!!request} frameId={id} {...modalSizing(request?.type)} onHide={() => close('overlay_click')}>
      {request && (
        <Theme>
          <ModalCloseReasonContext value={closeReason}>
            <OwnModalContext value={dialog}>
              <Suspense fallback={isUnasked(request) && <Cover />}>
                <RequestedModal request={request} />
                {isUnasked(request) && <Cover className="animate-take-first-clicks" />}
              </Suspense>
            </OwnModalContext>
          </ModalCloseReasonContext>
        </Theme>
      )}
    </ModalOverlay>
  )
}

/** Lies over the whole window and takes all clicks, so that nobody answers a dialog before they have read it. */
function Cover({ className }: { className?: string }) {
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps clicks from doing something
    <div
      className={cn('fixed inset-0 z-[1000]', className)}
      onMouseDown={event => event.preventDefault()} // keeps the keyboard focus in the dialog
    />,
    document.getElementById('portal-host')!,
  )
}

function RequestedModal({ request }: { request: ModalRequest }) {
  const { dialogs } = useUiHost()
  if (request.type === 'confirmation') return <ConfirmationModal {...request.options} />
  const { type, ...properties } = request
  const Dialog = dialogs[type] as React.ElementType | undefined
  if (Dialog) return <Dialog {...properties} />
  console.error(`There is no dialog "${type}".`)
  return null
}
