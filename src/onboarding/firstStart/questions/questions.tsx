/*
 * Holds the three onboarding questions that take exactly one answer. Each step builds its choices
 * from a list of keys and passes them to a shared frame with cards; choosing a card saves the
 * answer and moves on at once, without a next button. The answers are merged into the onboarding
 * state, where later steps can read them.
 */
import { GalleryVerticalEnd, Image, Images, Layers } from 'lucide-react'
import type { ComponentType } from 'react'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { OnboardingStepFrame } from '../OnboardingStepFrame.tsx'
import { useOnboardingSteps } from '../useOnboardingSteps.ts'
import { ChoiceCards } from './ChoiceCards.tsx'

export function OnboardingExperienceStep() {
  const { t } = useTranslation()
  const { setData, next } = useOnboardingSteps()
  // The literal types survive the mapping, so the message ids and the chosen value are checked by
  // the compiler.
  const choices = (['novice', 'intermediate', 'expert'] as const).map(value => ({
    value,
    label: t(`onboarding.intro.experience.${value}`),
  }))
  return (
    <Question
      title="onboarding.intro.experience.title"
      choices={choices}
      onChoose={experience => {
        setData({ experience })
        next()
      }}
    />
  )
}

export function OnboardingDesiredSolutionStep() {
  const { t } = useTranslation()
  const { setData, next } = useOnboardingSteps()
  const choices = (['manual', 'mostlyManual', 'mostlyAutomatic', 'automatic'] as const).map(value => ({
    value,
    label: t(`onboarding.intro.desiredSolution.${value}`),
  }))
  return (
    <Question
      title="onboarding.intro.desiredSolution.title"
      choices={choices}
      onChoose={chosen => {
        // Stores the translated label, unlike the other two questions, which store the key. The
        // lookup finds an entry because the value comes from these same choices.
        setData({ desiredSolution: choices.find(({ value }) => value === chosen)!.label })
        next()
      }}
    />
  )
}

/** The number of photographs in a busy month. */
const volumeOptions = { small: Image, medium: Images, large: GalleryVerticalEnd, extraLarge: Layers }
/**
 * The table of hours saved is keyed by this type too, so a new size does not compile until it has
 * an estimate there.
 */
export type Volume = keyof typeof volumeOptions

export function OnboardingVolumeStep() {
  const { t } = useTranslation()
  const { setData, next } = useOnboardingSteps()
  const choices = (
    Object.entries(volumeOptions) as [Volume, ComponentType<{ size: number; strokeWidth: number }>][]
  ).map(([value, Icon]) => ({
    value,
    label: t(`onboarding.intro.volume.${value}`),
    icon: <Icon size={44} strokeWidth={1} />,
  }))
  return (
    <Question
      title="onboarding.intro.volume.title"
      choices={choices}
      onChoose={volume => {
        // Has to be the key, not the label: the benefits step looks up the hours with it.
        setData({ volume })
        next()
      }}
    />
  )
}

interface QuestionProps<Value extends string> {
  title: PlainMessageId
  /**
   * Taken from the props of the cards, so that the two cannot drift apart.
   */
  choices: Parameters<typeof ChoiceCards<Value>>[0]['choices']
  onChoose: (value: Value) => void
}
/**
 * The title is used twice, as the visible heading and as the label of the cards. The rest, choices
 * and onChoose, is passed through.
 */
function Question<Value extends string>({ title, ...cards }: QuestionProps<Value>) {
  const { t } = useTranslation()
  return (
    <OnboardingStepFrame title={t(title)} className="my-auto">
      <ChoiceCards label={t(title) as string} {...cards} />
    </OnboardingStepFrame>
  )
}
