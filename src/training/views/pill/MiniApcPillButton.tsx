import { ChevronDown, ChevronUp, SlidersHorizontal } from 'lucide-react'
import { type MouseEvent, type ReactNode, useState } from 'react'
import { appHistory } from '../../../core/appHistory.ts'
import { routes } from '../../../core/routes.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { cn } from '../../../ui/cn.ts'
import { StylesNavIcon } from '../../../ui/home/navIcons.tsx'
import { SparkleIcon } from '../../../ui/icons/commonIcons.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MenuItemButton } from '../../../ui/menus/MenuItemButton.tsx'
import { MenuPopup } from '../../../ui/menus/MenuPopup.tsx'
import type { ApcStatus } from '../../automatic/status.ts'
import type { ApcProgressStep } from '../../model/progress.ts'
import { trackTrainingView } from '../events.ts'
import { MiniApcPopoverContent } from './MiniApcPopoverContent.tsx'

interface MiniApcPillButtonProps {
  apcStatus: ApcStatus
  currentProgressStep: ApcProgressStep | null
  progressPercentage: number
  isWaiting: boolean
  remainingTime: string
  hasPersonalPreset: boolean
  /** Whether a new preset is ready to be used. */
  shouldPromptToUsePreset: boolean
  showManualPresetTrainingOption: boolean
  onStartApc: () => void
  onStartManualTraining: () => void
  goToNewProfileTab: () => void
  onCancelTraining: () => void
  onTroubleshoot: () => void
  styleCreationId: string | undefined
  open: boolean
  setOpen: (open: boolean) => void
}

export function MiniApcPillButton(props: MiniApcPillButtonProps) {
  const { apcStatus, progressPercentage, hasPersonalPreset, shouldPromptToUsePreset, open, styleCreationId } = props
  const { t } = useTranslation()
  const [isOpenedByKey, setOpenedByKey] = useState(false) // it can also open by itself when preset creation starts
  const setOpen = (next: boolean, isByKey = false) => {
    if (next === open) return
    setOpenedByKey(isByKey)
    props.setOpen(next)
    if (styleCreationId)
      trackTrainingView(next ? 'mini_apc_pill_opened' : 'mini_apc_pill_closed', { style_creation_id: styleCreationId })
  }
  /** Closes the popover first, so that the result behind it is visible. */
  const after = (act: () => void) => () => {
    setOpen(false)
    act()
  }
  const Chevron = open ? ChevronUp : ChevronDown
  const chevron = <Chevron size={10} strokeWidth={2} aria-hidden />
  const toggle = {
    type: 'button' as const,
    'aria-label': t(apcStatus === 'idle' ? 'toolbar.miniApcPill.menu.viewPresets' : 'profiles.new.automatic.tab'),
    'aria-haspopup': true,
    'aria-expanded': open,
    onClick: ({ detail: clicks }: MouseEvent) => setOpen(!open, !clicks),
  }
  const isIdle = apcStatus === 'idle'
  return (
    <MenuPopup
      open={open}
      setOpen={next => setOpen(next)}
      role={isIdle ? 'menu' : 'dialog'}
      takesKeys={isIdle || isOpenedByKey}
      label={t('profiles.new.automatic.tab')}
      placement="bottom-end"
      offset={6}
      host={
        isIdle && !hasPersonalPreset ? (
          <div className={cn(pillStyle, 'bg-pukeko text-white')}>
            <button
              type="button"
              data-testid="train-preset"
              onClick={props.onStartApc}
              className="flex h-full items-center gap-1 rounded-l-full pr-2 pl-[3px] hover:bg-tint-white-15"
            >
              <span className="flex size-[14px] items-center justify-center rounded-full border border-current/50">
                <SparkleIcon />
              </span>
              <span className="whitespace-nowrap font-bold text-9 uppercase">
                <Message id="toolbar.miniApcPill.prompt" />
              </span>
            </button>
            <button {...toggle} className="flex h-full items-center rounded-r-full border-white/40 border-l pr-2 pl-1">
              {chevron}
            </button>
          </div>
        ) : (
          <button {...toggle} data-testid="apc-pill" className={cn(pillStyle, 'gap-1 px-[6px]', lookOf(props))}>
            <span className="relative flex h-[14px] w-4 items-center justify-center">
              <PillIcon {...{ apcStatus, progressPercentage }} />
            </span>
            {chevron}
          </button>
        )
      }
    >
      {isIdle ? (
        <div className="flex min-w-[252px] flex-col">
          <MiniApcMenuRow
            icon={<StylesNavIcon active={false} />}
            text={<Message id="toolbar.miniApcPill.menu.viewPresets" />}
            showIndicator={shouldPromptToUsePreset}
            onClick={after(() => {
              tabManager.blur({ trigger: 'mini_apc_pill_menu_view_presets' })
              appHistory.push(routes.stylesHome)
            })}
          />
          <MiniApcMenuRow
            icon={<SparkleIcon />}
            text={<Message id="toolbar.miniApcPill.menu.trainPreset" />}
            onClick={after(props.onStartApc)}
          />
          {props.showManualPresetTrainingOption && (
            <MiniApcMenuRow
              icon={<SlidersHorizontal size={14} strokeWidth={1.5} aria-hidden />}
              text={<Message id="toolbar.miniApcPill.menu.trainPresetManually" />}
              onClick={after(props.onStartManualTraining)}
            />
          )}
        </div>
      ) : (
        <MiniApcPopoverContent
          {...{ apcStatus, progressPercentage }}
          isWaiting={props.isWaiting}
          remainingTime={props.remainingTime}
          currentProgressStep={props.currentProgressStep}
          onClose={() => setOpen(false)}
          goToNewProfileTab={after(props.goToNewProfileTab)}
          onCancelTraining={after(props.onCancelTraining)}
          onTroubleshoot={after(props.onTroubleshoot)}
        />
      )}
    </MenuPopup>
  )
}

const pillStyle = 'flex h-5 items-center rounded-full'

function lookOf({ apcStatus, shouldPromptToUsePreset, open }: MiniApcPillButtonProps): string {
  if (apcStatus === 'progress') return 'text-pukeko dark:text-piwakawaka'
  if (apcStatus !== 'idle') return 'bg-voltorb text-white'
  if (shouldPromptToUsePreset) return 'bg-tieke text-white'
  return cn(
    'hover:bg-black/5 dark:hover:bg-white/10',
    open ? 'text-stealthBomber dark:text-arcticFox' : 'text-shadyLady dark:text-tyranus',
  )
}

function PillIcon({ apcStatus, progressPercentage }: Pick<MiniApcPillButtonProps, 'apcStatus' | 'progressPercentage'>) {
  if (apcStatus === 'idle') return <SparkleIcon />
  if (apcStatus !== 'progress')
    return (
      <span className="flex size-[14px] items-center justify-center rounded-full border border-current font-bold text-9">
        !
      </span>
    )
  return (
    <>
      <span className="flex size-[14px] items-center justify-center rounded-full border border-current/20">
        <SparkleIcon />
      </span>
      <ProgressRing radius={7} progressPercentage={Math.max(10, progressPercentage)} className="absolute" />
    </>
  )
}

interface ProgressRingProps {
  progressPercentage: number
  radius: number
  className?: string
}

/** Draws a ring that grows clockwise from the top. */
export function ProgressRing({ progressPercentage, radius, className }: ProgressRingProps) {
  const r = radius - 0.5
  const circumference = 2 * Math.PI * r
  return (
    <svg width={2 * radius} height={2 * radius} fill="none" stroke="currentColor" className={className} aria-hidden>
      <circle
        cx={radius}
        cy={radius}
        r={r}
        strokeLinecap="round"
        strokeDasharray={circumference}
        strokeDashoffset={circumference * (1 - progressPercentage / 100)}
        transform={`rotate(-90 ${radius} ${radius})`}
        className="transition-[stroke-dashoffset] duration-500 ease-in-out"
      />
    </svg>
  )
}

interface MiniApcMenuRowProps {
  icon: ReactNode
  text: ReactNode
  showIndicator?: boolean
  onClick: () => void
}

const MiniApcMenuRow = ({ icon, text, showIndicator, onClick }: MiniApcMenuRowProps) => (
  <MenuItemButton onClick={onClick}>
    <span className="flex items-center gap-2">
      <span className="flex w-5 justify-center [&_svg]:max-h-4">{icon}</span>
      {text}
      {showIndicator && <span className="size-[7px] rounded-full bg-tieke" />}
    </span>
  </MenuItemButton>
)
