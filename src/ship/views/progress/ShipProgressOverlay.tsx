import { type ComponentType, type ReactNode, useEffect, useId, useRef } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectActiveProjectId } from '../../../projects/select.ts'
import { useDocumentKey } from '../../../ui/keys/useDocumentKey.ts'
import { useCoversPhotographs } from '../../../ui/layout/covering.ts'
import { DialogTitleId } from '../../../ui/modal/DialogTitle.tsx'
import { ModalCloseButton } from '../../../ui/modal/ModalShell.tsx'
import { selectActiveModal } from '../../../ui/modal/state.ts'
import { shipManager, useShipTransactionSnapshot } from '../../manager.ts'
import { chooseShipScreen, type ShipScreen } from '../../model/screens.ts'
import { DragDropShipScreen } from './DragDropShipScreen.tsx'
import { ImportConfirmationScreen, LightroomImportWaitScreen } from './lightroomScreens.tsx'
import { ShipOutcomeScreen } from './ShipOutcomeScreen.tsx'
import { ShipProgressScreen } from './ShipProgressScreen.tsx'

const screens: Record<ShipScreen, ComponentType> = {
  'in-progress': ShipProgressScreen,
  'drag-drop-ship': DragDropShipScreen,
  'import-confirmation': ImportConfirmationScreen,
  'lightroom-import-wait': LightroomImportWaitScreen,
  'ship-confirmation': ShipOutcomeScreen,
}

export const useShipScreen = (): ShipScreen | null =>
  chooseShipScreen(useShipTransactionSnapshot(), useSelector(selectActiveProjectId))

/** Covers only the shoot that is being shipped. The tabs stay accessible. */
export function ShipProgressOverlay({ screen }: { screen: ShipScreen }) {
  const Screen = screens[screen]
  return (
    <ShipManagerFrame screen={screen}>
      <Screen />
    </ShipManagerFrame>
  )
}

function ShipManagerFrame({ screen, children }: { screen: ShipScreen; children: ReactNode }) {
  const panel = useRef<HTMLDivElement>(null)
  const titleId = useId()
  useCoversPhotographs()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focused button may have disappeared with its screen
  useEffect(() => panel.current?.focus(), [screen])
  const canClose = screen !== 'in-progress'
  const isBehindDialog = useSelector((state: RootState) => !!selectActiveModal(state))
  useDocumentKey('Escape', () => close(screen), canClose && !isBehindDialog)
  return (
    <div data-theme="dark" className="scheme-dark contents">
      <div className="absolute inset-0 z-200 flex items-center justify-center overflow-auto bg-black/75 p-6">
        <div
          ref={panel}
          role="dialog"
          aria-labelledby={titleId}
          tabIndex={-1}
          data-testid={`ship-screen-${screen}`}
          className="relative flex max-h-full min-h-[480px] w-[1060px] max-w-full flex-col items-center justify-center gap-8 overflow-y-auto rounded-sm bg-stealthBomber px-12 py-16 text-center text-arcticFox shadow-modal outline-none"
        >
          {canClose && <ModalCloseButton onClick={() => close(screen)} className="absolute top-4 right-4" />}
          <DialogTitleId value={titleId}>{children}</DialogTitleId>
        </div>
      </div>
    </div>
  )
}

function close(screen: ShipScreen): void {
  const { copy, move, edit } = shipManager.getSnapshot()?.operationsByType ?? {}
  if (screen === 'ship-confirmation') shipManager.userConfirm()
  // the outcome of earlier operations is shown first
  else if (screen === 'drag-drop-ship' && (copy || move || edit)) shipManager.userCancel()
  else shipManager.userExit()
}
