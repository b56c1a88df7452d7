import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { isInHouseBuild } from '../../core/platform.ts'
import { usePrompt } from '../../guidance/usePrompt.ts'
import { selectFinElementSelected } from '../../images/select.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Popover } from '../../ui/popovers/Popover.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { openShip } from '../commands.ts'

/** Opens the ship dialog, which leads from culling to the editing program. */
export function ShipAndEditButton() {
  const { t } = useTranslation()
  const isAtEnd = useSelector(selectFinElementSelected)
  const isMarked = useInternalBuildMark()
  const { currentlyShowingType, hidePrompt } = usePrompt()
  useEffect(() => {
    const idle = requestIdleCallback(() => void import('./ShipModal.tsx')) // makes the dialog open at once
    return () => cancelIdleCallback(idle)
  }, [])
  return (
    <div className="relative">
      <Tooltip
        text={t('toolbar.button.shipAndEdit.tooltip')}
        shortcut="ship"
        alignment="right"
        arrowInset={33}
        hideOnClick
        disableWhenPromptsShowing="click-here-to-apply-a-style"
      >
        <Button
          data-testid="ship-button"
          disablePadding
          uppercase={false}
          onClick={() => openShip('system_menu')}
          className={cn(
            'h-8 min-w-[88px] whitespace-nowrap px-3 font-semibold text-11 min-[1280px]:px-4',
            isMarked && 'bg-pikachu',
          )}
        >
          {t('toolbar.button.shipAndEdit')}
        </Button>
      </Tooltip>
      <Popover
        show={currentlyShowingType === 'click-here-to-apply-a-style'}
        orientation="below"
        alignment="end"
        arrowSideInset={32}
        style={{ right: 0, top: 'calc(100% + 12px)' }}
      >
        <div className="flex w-56 flex-col gap-4">
          <span role="status">{t('prompts.clickHereToApplyAStyle')}</span>
          <Button
            compact
            disablePadding
            className="w-full"
            onClick={() => hidePrompt('click-here-to-apply-a-style', 'prompt-cta-actioned', { explicitClose: true })}
          >
            {t('toolbar.button.shipAndEdit.prompt.clickHereToApplyAStyle.cta')}
          </Button>
        </div>
      </Popover>
      {isAtEnd && (
        <div className="-translate-x-1/2 pointer-events-none absolute top-full left-1/2 z-10 mt-2" aria-hidden="true">
          <ShipButtonChevron delay={0} />
          <ShipButtonChevron delay={0.1} />
        </div>
      )}
    </div>
  )
}

const ShipButtonChevron = ({ delay }: { delay: number }) => (
  <svg
    width="31"
    height="20"
    viewBox="0 0 31 20"
    aria-hidden="true"
    fill="none"
    strokeWidth="2"
    className="animate-ship-chevron stroke-arcticFox motion-reduce:animate-none"
    style={{ animationDelay: `${delay}s` }}
  >
    <path d="m3 15 12.5-10L28 15" />
  </svg>
)

/** Marks internal builds, which are not for photographers. Alt+M hides the mark for screenshots. */
function useInternalBuildMark(): boolean {
  const isInternal = isInHouseBuild()
  const [isOff, setOff] = useState(false)
  useEffect(() => {
    if (!isInternal) return
    const toggle = ({ altKey, code }: KeyboardEvent) => {
      if (altKey && code === 'KeyM') setOff(off => !off)
    }
    addEventListener('keydown', toggle)
    return () => removeEventListener('keydown', toggle)
  }, [isInternal])
  return isInternal && !isOff
}
