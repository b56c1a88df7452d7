/*
 * Lets the user pick between one and three subjects from a row of checkboxes drawn as pills. The
 * selection lives in the component while the user toggles, and reaches the store only when the
 * next button is pressed. The real inputs are visually hidden but keep the focus and the keyboard
 * behaviour, while the span after each one draws its state.
 */
import {
  Baby,
  Bird,
  BriefcaseBusiness,
  Check,
  CircleEllipsis,
  Flower,
  Gem,
  Mountain,
  PartyPopper,
  Plane,
  Trophy,
  UserRound,
} from 'lucide-react'
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { selectUserFirstName } from '../../../clients/signIn/select.ts'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { OnboardingNextButton } from '../OnboardingNextButton.tsx'
import { OnboardingStepFrame } from '../OnboardingStepFrame.tsx'
import { useOnboardingSteps } from '../useOnboardingSteps.ts'

/**
 * The order of the keys is the order on the screen and in the stored answer. Each key also needs a
 * message under the options of this step.
 */
const verticalOptions = {
  weddings: Gem,
  family: Baby,
  portrait: UserRound,
  events: PartyPopper,
  commercial: BriefcaseBusiness,
  sport: Trophy,
  boudoir: Flower,
  travel: Plane,
  landscape: Mountain,
  wildlife: Bird,
  other: CircleEllipsis,
}
type Vertical = keyof typeof verticalOptions
/**
 * The upper limit is kept by disabling inputs, not by the toggle itself.
 */
const MOST = 3

/** Asks what the photographer shoots most. */
export function OnboardingVerticalsStep() {
  const { t } = useTranslation()
  const { setData, next } = useOnboardingSteps()
  const user = useSelector(selectUserFirstName) ?? null
  // Starts empty on each mount, even if an earlier answer is in the store.
  const [chosen, setChosen] = useState<readonly Vertical[]>([])
  const toggle = (key: Vertical) =>
    setChosen(chosen.includes(key) ? chosen.filter(other => other !== key) : [...chosen, key])
  const options = Object.entries(verticalOptions) as [Vertical, typeof Gem][]
  const label = (key: Vertical) => t(`onboarding.intro.verticals.options.${key}`)
  return (
    <OnboardingStepFrame
      title={<Message id="onboarding.intro.verticals.title" values={{ user }} />}
      className="my-auto gap-8"
    >
      <div className="flex max-w-[560px] flex-wrap justify-center gap-3">
        {options.map(([key, Icon], index) => {
          const isChosen = chosen.includes(key)
          // With three chosen, the other eight are disabled. The chosen ones stay enabled, so that
          // one can be cleared to make room for another.
          const isDisabled = !isChosen && chosen.length >= MOST
          const Shown = isChosen ? Check : Icon
          return (
            <label key={key}>
              <input
                type="checkbox"
                checked={isChosen}
                disabled={isDisabled}
                // biome-ignore lint/a11y/noAutofocus: the page asks nothing else
                autoFocus={index === 0}
                onChange={() => toggle(key)}
                className="peer sr-only"
              />
              <span
                className={cn(
                  'flex h-11 items-center gap-2 rounded-full border px-4 font-semibold text-14 transition-colors',
                  'outline-pukeko outline-offset-2 peer-focus-visible:outline-2',
                  isChosen
                    ? 'border-pukeko bg-pukeko text-white'
                    : 'border-cinderBlock hover:border-pukeko dark:border-white/20',
                  isDisabled && 'pointer-events-none opacity-40',
                )}
              >
                <Shown size={18} strokeWidth={1.5} />
                {label(key)}
              </span>
            </label>
          )
        })}
      </div>
      <OnboardingNextButton
        disabled={!chosen.length}
        onClick={() => {
          // Stores the translated labels, not the keys, and in the order of the table: clicking
          // travel and then family stores the label of family first. The answer is saved before
          // the step changes.
          setData({ verticals: options.flatMap(([key]) => (chosen.includes(key) ? [label(key)] : [])) })
          next()
        }}
      />
    </OnboardingStepFrame>
  )
}
