import { Check, Compass, Keyboard } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useSelector } from 'react-redux'
import { useUiHost } from '../../ui/host.tsx'
import { ShortcutKeys } from '../../ui/keys/ShortcutKeys.tsx'
import { useShortcutOverlay } from '../../ui/keys/shortcutOverlay.tsx'
import { useArePhotographsCovered } from '../../ui/layout/covering.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useIsInDialog } from '../../ui/modal/DialogTitle.tsx'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { AnchoredPopover } from '../../ui/popovers/Popover.tsx'
import type { PopoverAlignment, PopoverOrientation } from '../../ui/popovers/placement.ts'
import { openTessaryQuickstartGuide } from '../guides.ts'
import {
  PROMPT_DISPLAY_MS,
  PROMPT_TIMER_CIRCUMFERENCE,
  PROMPT_TIMER_RADIUS,
  type PromptType,
  SHORTCUT_PROMPT_TYPES,
} from '../model/promptTypes.ts'
import { promptTimerProgress } from '../promptManager.ts'
import { usePrompt } from '../usePrompt.ts'
import { PromptText } from './PromptText.tsx'

interface PromptBubbleProps {
  /** The prompts that can appear at this place. */
  promptType: PromptType | readonly PromptType[]
  orientation: PopoverOrientation
  alignment: PopoverAlignment
  /** The distance from the anchor. */
  offset?: number
  arrowSideInset?: number
  noArrow?: boolean
  channel?: string
  /** Hides the button that leads to more help. */
  hideIconButton?: boolean
  /** Shown above the text. */
  header?: ReactNode
  theme?: string
  /** The name for screen readers. */
  label?: string
}

/** Shows a prompt beside the element that it explains, while it is the current one. */
export function PromptBubble({ promptType, channel, hideIconButton, header, label, ...place }: PromptBubbleProps) {
  const { currentlyShowingType, hidePrompt, pausePromptTimer, resumePromptTimer } = usePrompt(channel)
  const { t } = useTranslation()
  const [isPaused, setPaused] = useState(false)
  const shown = [promptType].flat().find(type => type === currentlyShowingType)
  if (!shown && isPaused) setPaused(false)
  const isBehind = useIsBehind()
  return (
    <AnchoredPopover
      {...place}
      label={label ?? t('toolbar.button.help.tooltip')}
      show={!!shown && !isBehind}
      testId={`active-prompt-${shown}`}
      onMouseEnter={() => {
        pausePromptTimer()
        setPaused(true)
      }}
      onMouseLeave={() => {
        resumePromptTimer()
        setPaused(false)
      }}
    >
      {shown && (
        <div className="flex gap-3">
          <div role="status">
            {header}
            <PromptContent type={shown} />
          </div>
          <div className="flex flex-col items-center gap-2">
            <button
              type="button"
              data-testid="close-prompt-button"
              aria-label={t('sidenav.close')}
              className="hover:text-arcticFox"
              onClick={() => hidePrompt(shown, 'user-dismiss')}
            >
              <CountdownTick isPaused={isPaused} progress={promptTimerProgress(channel)} />
            </button>
            {!hideIconButton && <HelpButton type={shown} />}
          </div>
        </div>
      )}
    </AnchoredPopover>
  )
}

/** Whether something covers the element that the prompt explains. */
function useIsBehind(): boolean {
  const isCovered = useArePhotographsCovered()
  const hasDialog = !!useSelector(selectActiveModal)
  return !useIsInDialog() && (isCovered || hasDialog)
}

/** Leads to the list of shortcuts if the prompt is about a key, otherwise to the guide. */
function HelpButton({ type }: { type: PromptType }) {
  const { t } = useTranslation()
  const { showShortcuts } = useShortcutOverlay()
  const isAboutKeys = SHORTCUT_PROMPT_TYPES.includes(type)
  const Icon = isAboutKeys ? Keyboard : Compass
  return (
    <button
      type="button"
      aria-label={t(isAboutKeys ? 'preferences.shortcutPreferences.viewAll.link' : 'onboardingChecklist.video.cta')}
      className="hover:text-arcticFox"
      onClick={isAboutKeys ? showShortcuts : () => openTessaryQuickstartGuide(`${type}-prompt`)}
    >
      <Icon size={16} strokeWidth={1.5} />
    </button>
  )
}

/** A tick in a ring that is full when the prompt's time is over. */
function CountdownTick({ isPaused, progress }: { isPaused: boolean; progress: number }) {
  const circle = { cx: 12, cy: 12, r: PROMPT_TIMER_RADIUS }
  const left = PROMPT_TIMER_CIRCUMFERENCE * (1 - progress)
  return (
    <span className="relative flex size-6 items-center justify-center">
      <svg
        viewBox="0 0 24 24"
        fill="none"
        stroke="currentColor"
        aria-hidden="true"
        className="absolute inset-0 -rotate-90"
      >
        <circle {...circle} opacity={0.25} />
        <circle
          key={String(isPaused)}
          {...circle}
          strokeDasharray={PROMPT_TIMER_CIRCUMFERENCE}
          opacity={isPaused ? 0.5 : 1}
          style={{
            strokeDashoffset: isPaused ? left : 0,
            animation: isPaused ? undefined : `stroke-circumference ${(1 - progress) * PROMPT_DISPLAY_MS}ms linear`,
            ['--stroke-dashoffset-animation-length' as string]: `${left}px`,
          }}
        />
      </svg>
      <Check size={12} />
    </span>
  )
}

/** Shows the text of a prompt. Prompts without a text here draw their own bubbles. */
function PromptContent({ type }: { type: PromptType }): ReactNode {
  const text = texts[type]
  return text && <PromptText {...text} />
}

const waysTo = (target: 'face' | 'scene') => ({
  previousShortcut: <Keys of={`previous-${target}`} />,
  nextShortcut: <Keys of={`next-${target}`} />,
})

const texts: { [Type in PromptType]?: { className: string; snug?: boolean; children: ReactNode } } = {
  assessments: { className: 'w-[11.5rem]', snug: true, children: <Message id="prompts.assessments" /> },
  'closeups-panel': {
    className: 'w-[11.5rem]',
    children: <Message id="prompts.closeupsPanel" values={{ shortcut: <Keys of="toggle-face-panel" /> }} />,
  },
  'traverse-zoomed-faces': {
    className: 'w-[10rem]',
    children: <Message id="prompts.traverseZoomedFaces" values={waysTo('face')} />,
  },
  'zoom-to-face': {
    className: 'w-[9.25rem]',
    children: <Message id="prompts.zoomToFace" values={{ shortcut: <Keys of="toggle-zoom-to-face" /> }} />,
  },
  'scene-navigation-shortcuts': {
    className: 'w-[13rem]',
    children: <Message id="prompts.sceneNavigationShortcuts" values={waysTo('scene')} />,
  },
  'background-faces': { className: 'w-[11.25rem]', snug: true, children: <Message id="prompts.backgroundFaces" /> },
  'trying-to-untag': {
    className: 'w-[12.5rem]',
    children: <Message id="prompts.tryingToUntag" values={{ shortcut: <Keys of="untag-image" /> }} />,
  },
  'individual-file-selected': {
    className: 'w-[12.5rem]',
    children: <Message id="prompts.individualFileSelected" />,
  },
  'create-style-or-use-ours': { className: 'w-[10rem]', children: <Message id="prompts.createStyleOrUseOurs" /> },
  'shoot-type-tailor': { className: 'w-[180px]', snug: true, children: <Message id="prompts.shootTypeTailor" /> },
}

function Keys({ of: command }: { of: string }) {
  const shortcut = useUiHost().useShortcut(command)
  return shortcut && <ShortcutKeys shortcuts={[shortcut]} />
}
