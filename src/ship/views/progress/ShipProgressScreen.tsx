import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { useEffect, useState } from 'react'
import { track } from '../../../analytics/events/track.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { SteppedProgressCard } from '../../../ui/progress/SteppedProgressCard.tsx'
import { shipManager, useShipTransactionSnapshot } from '../../manager.ts'
import { shipProgress } from '../../model/screens.ts'

/** Shows the current operation and its progress. */
export function ShipProgressScreen() {
  const { t } = useTranslation()
  const ship = useShipTransactionSnapshot()
  if (!ship) return null
  const { steps, step, currentStepOneBased, progressPercentage } = shipProgress(ship)
  const { edit, ship: program } = ship.operationsByType
  return (
    <>
      {edit && <ShipProgressUserInfoSlides />}
      <SteppedProgressCard
        className="mb-20 max-w-[87%]"
        isDense={!!edit}
        steps={steps.map(step => t({ id: 'ship.shipManager.shipProgress.steps.name', values: { step } }))}
        currentStepOneBased={currentStepOneBased}
        progressPercentage={progressPercentage}
        title={
          step === 'createProject'
            ? t('ship.shipManager.shipProgress.createProjectTitle')
            : t({ id: 'ship.shipManager.shipProgress.progressTitle', values: { step, progressPercentage } })
        }
        description={
          <Message
            id="ship.shipManager.shipProgress.progressDescription"
            values={{
              mentionLightroom: program?.editingProgram.id === 'lightroomClassic',
              cancel: text => <LinkButton onClick={() => shipManager.userCancel()}>{text}</LinkButton>,
            }}
          />
        }
      />
    </>
  )
}

const tips = [1, 2, 3, 4] as const
const TIP_MS = 8000

/** Shows tips to read while styles are applied. */
function ShipProgressUserInfoSlides() {
  const { t } = useTranslation()
  const [shown, setShown] = useState(0)
  useEffect(() => {
    const timer = setTimeout(() => setShown((shown + 1) % tips.length), TIP_MS)
    return () => clearTimeout(timer)
  }, [shown])
  const textOf = (index: number) => t(`ship.shipManager.shipProgress.userInfo.${tips[index]!}`)
  return (
    <div className="flex w-full flex-col items-center gap-4">
      <h3 className="font-bold text-11 uppercase tracking-widest">
        {t('ship.shipManager.shipProgress.userInfo.title')}
      </h3>
      <div className="flex min-h-[145px] max-w-[718px] items-center font-light text-26 leading-tight">
        <AnimatePresence mode="wait">
          <m.p
            key={shown}
            initial={{ opacity: 0 }}
            animate={{ opacity: 1 }}
            exit={{ opacity: 0 }}
            transition={{ duration: 0.3 }}
          >
            {textOf(shown)}
          </m.p>
        </AnimatePresence>
      </div>
      <div className="flex gap-3">
        {tips.map((tip, index) => (
          <button
            key={tip}
            type="button"
            aria-label={textOf(index)}
            aria-pressed={index === shown}
            className={cn('size-2.5 rounded-full border border-arcticFox', index === shown && 'bg-arcticFox')}
            onClick={() => {
              setShown(index)
              track('ship_progress_user_info_slide_changed', { slideIndex: index, text: textOf(index) })
            }}
          />
        ))}
      </div>
    </div>
  )
}
