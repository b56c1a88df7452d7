/*
 * Shows a folder that stands for all files of the ship operation and can be dragged into the
 * editing program. For Lightroom Classic a checklist comes first, unless the photographer has
 * chosen to skip it. The folder stays dimmed and fixed until the operation carries an onComplete
 * callback. Starting a drag hands the paths to the main process and starts a timer, which calls
 * that callback in the end.
 */
import { type DragEvent, type ReactNode, useState } from 'react'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { cn } from '../../../ui/cn.ts'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { dragPicture } from '../../../ui/pictures/dragPicture.ts'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { useShipTransactionSnapshot } from '../../manager.ts'
import { skipDragDropPreflightStore } from '../../remembered.ts'
import { FolderIllustration } from './illustrations.tsx'
import { ScreenTitle } from './lightroomScreens.tsx'

/** Lets the photographer drag all the files into the editing program at once. */
export function DragDropShipScreen() {
  // Undefined while there is no ship operation. The early return for that case has to stay below
  // the useState call, because hooks must run in the same order on each render.
  const operation = useShipTransactionSnapshot()?.operationsByType.ship
  const isClassic = operation?.editingProgram.id === 'lightroomClassic'
  // The stored preference is read once, on mounting. Afterwards the checklist opens and closes
  // through setPreparing.
  const [isPreparing, setPreparing] = useState(isClassic && !skipDragDropPreflightStore.get())
  if (!operation) return null
  const onComplete = operation.meta?.onComplete

  // Stores the answer in both cases. Someone who had skipped the checklist, reopens it and
  // confirms normally will therefore see it again next time.
  const begin = (skipsNextTime: boolean) => {
    skipDragDropPreflightStore.set(skipsNextTime)
    setPreparing(false)
  }
  const drag = (event: DragEvent) => {
    event.preventDefault() // the main process does the dragging
    const paths = (operation.meta?.files ?? []).map(({ path }) => path)
    // The picture is made from the dragged element and the number of files.
    tessaryApi.messages.send('ondragstart', paths, dragPicture(event.currentTarget, paths.length))
    // The callback is the one from the render in which the drag began.
    completeSoon(onComplete)
  }
  if (isPreparing) return <Checklist onDone={begin} />
  return (
    <>
      <ScreenTitle>
        <Message id="ship.shipManager.dragDropShip.dragDrop.title" />
      </ScreenTitle>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: dragging needs a pointer */}
      <div
        data-testid="ship-drag-folder"
        draggable={!!onComplete}
        aria-busy={!onComplete}
        onDragStart={drag}
        className={cn(
          'relative flex size-[170px] items-center justify-center border border-arcticFox',
          onComplete && 'cursor-grab hover:bg-white/10',
        )}
      >
        <div className={cn('transition-opacity', !onComplete && 'opacity-30')}>
          <FolderIllustration />
        </div>
        {!onComplete && <Spinner variant="edit" className="absolute" />}
      </div>
      <p className="max-w-[648px] text-16 text-cinderBlock leading-6">
        <Message
          id="ship.shipManager.dragDropShip.dragDrop.description"
          values={{
            preflightEnabled: isClassic,
            // Brings the checklist back for this visit, even if it is set to be skipped.
            link: text => <LinkButton onClick={() => setPreparing(true)}>{text}</LinkButton>,
          }}
        />
      </p>
    </>
  )
}

function Checklist({ onDone }: { onDone: (skipsNextTime: boolean) => void }) {
  const { t } = useTranslation()
  // Enter does the same as the main button: it goes on without skipping the checklist next time.
  useEnterKey(() => onDone(false))
  return (
    <>
      <ScreenTitle>{t('ship.shipManager.dragDropShip.preflight.title')}</ScreenTitle>
      <div className="flex w-[640px] max-w-full flex-col gap-3">
        {(['stepOne', 'stepTwo', 'stepThree'] as const).map(step => (
          <PreflightStepRow
            key={step}
            step={t(`ship.shipManager.dragDropShip.preflight.${step}.number`)}
            text={t(`ship.shipManager.dragDropShip.preflight.${step}.text`)}
          />
        ))}
      </div>
      <div className="flex flex-col items-center gap-5">
        <Button variant="edit-primary" minWidth={225} onClick={() => onDone(false)}>
          {t('ship.shipManager.dragDropShip.preflight.confirm')}
        </Button>
        <LinkButton data-closes-dialog className="text-12" onClick={() => onDone(true)}>
          {t('ship.shipManager.dragDropShip.dragDrop.skipNextTime')}
        </LinkButton>
      </div>
    </>
  )
}

const PreflightStepRow = ({ step, text }: { step: ReactNode; text: ReactNode }) => (
  <div className="flex min-h-14 items-center border border-gumboot text-left text-16">
    <span className="flex size-[54px] shrink-0 items-center justify-center border-gumboot border-r font-light text-26">
      {step}
    </span>
    <span className="px-5 leading-5">{text}</span>
  </div>
)

/**
 * The other program does not report whether it took the files. This long after the last drag began, it counts as done.
 */
const COMPLETE_AFTER_MS = 3500
/**
 * Kept outside the component so that there is a single timer, which a new render or an unmount
 * does not reset.
 */
let completion: ReturnType<typeof setTimeout> | undefined

/**
 * Each drag cancels the timer of the one before. With drags at 0 and 2 seconds, the callback runs
 * once, at 5.5 seconds, so a second attempt is not cut off by the first.
 */
function completeSoon(complete: (() => void) | undefined): void {
  clearTimeout(completion)
  completion = setTimeout(() => complete?.(), COMPLETE_AFTER_MS)
}
