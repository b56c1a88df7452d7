/*
 * Builds the translated sentences that explain why an image got its verdict, for a tooltip, an
 * explainer and an info panel. One component serves images with a `firstPassPlusResult` and takes
 * its message ids from `verdictTextIds`; the other works from the engine's own result and composes
 * the id from the position in the scene. Both give `t` a set of values along with functions that
 * wrap parts of a message in markup, so that wording and word order stay with the messages.
 */
import type { ReactNode } from 'react'
import { classIcon } from '../../assessments/model/classes.ts'
import { persistedFlag } from '../../core/persistedValue.ts'
import { rankWithin, type SceneMetadata } from '../../filters/model/sceneSizes.ts'
import type { Asset, FirstPassResult } from '../../images/model/image.ts'
import type { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { FirstPassAssessmentLabel } from '../../ui/ratings/firstPassAssessment.tsx'
import { placeInScene, verdictTextIds } from './model/textIds.ts'

/** Whether the photographer has opened an explanation before, and no longer needs the hint. */
export const hasClickedFirstPassIndicator = persistedFlag('has-clicked-first-pass-indicator')

type TextLocation = 'explainer' | 'infoPanel' | 'tooltip'
interface FirstPassPlusTextProps {
  place: TextLocation
  image: Asset
  type: FirstPassPlusAssessmentType
  isInHighlightScene: boolean
  sceneSize: number
}

/** Explains the verdict, with the rank in the scene. */
export function FirstPassPlusText({ place, image, type, isInHighlightScene, sceneSize }: FirstPassPlusTextProps) {
  const { t } = useTranslation()
  const result = image.firstPassPlusResult
  if (!result) return null
  const ids = verdictTextIds(type, result, sceneSize)
  // An image that could not be assessed shows no rank, even if it has a `sceneRank`. The flag also
  // guards the `rankWithin` call below, which therefore only runs with a defined rank.
  const showRank = !result.isUnableToAssess && result.sceneRank !== undefined
  const values = {
    showRank: String(showRank),
    rank: showRank ? rankWithin(result.sceneRank, sceneSize)! + 1 : '',
    sceneSize,
    decorate: (text: ReactNode) => (
      <FirstPassAssessmentLabel assessmentType={classIcon(type)} inHighlightScene={isInHighlightScene}>
        {text}
      </FirstPassAssessmentLabel>
    ),
    decorateAlt: (text: ReactNode) => <b className="font-bold text-robotFriend">{text}</b>,
    subline: (text: ReactNode) => <span className="block font-normal">{text}</span>,
  }
  // `more` is spread last, so it can add to the shared values or replace them.
  const say = (id: string, more?: object): ReactNode => t({ id, values: { ...values, ...more } } as never)
  if (place === 'infoPanel') return say(ids.description)
  // The description is translated first and then becomes a value inside the explainer's message.
  if (place === 'explainer') return say(ids.explainer, { description: say(ids.description) })
  // The class 'unableToAssess' has no tooltip text, so nothing is rendered for it there.
  return ids.tooltip ? say(ids.tooltip) : null
}

/** The letters that stand for the results in message texts. */
export const firstPassLetters: Record<FirstPassResult, string> = { potential: 'Y', unlikely: 'M', undesirable: 'N' }
const resultClasses: Record<FirstPassResult, string> = {
  potential: 'text-squirtle',
  unlikely: 'text-robotFriend',
  undesirable: 'text-parasect',
}
/** Returns a function that shows the name of a result in its colour. */
export const decorateFirstPassResult = (result: FirstPassResult | undefined) => (text: ReactNode) => (
  <span className={cn(result && ['font-semibold', resultClasses[result]])}>{text}</span>
)

interface FirstPassTextProps {
  place: TextLocation
  image: Asset
  scene?: SceneMetadata
}

/** Explains the engine's own verdict, which is used while the finer one is turned off. */
export function FirstPassText({ place, image, scene }: FirstPassTextProps) {
  const { t } = useTranslation()
  const { firstPassResult: result } = image
  const sceneRank = scene ? rankWithin(image.sceneRank, scene.totalSize) : image.sceneRank
  // Without a scene the size is 0, so rank 0 gives 'firstInScene' and an unknown rank gives
  // 'midScene'.
  const at = placeInScene(sceneRank, scene?.totalSize ?? 0)
  // Counts from 1, unlike `sceneRank`. In a scene of 5, a `sceneRank` of 2 becomes rank 3, with 2
  // better and 2 worse images.
  const rank = sceneRank === undefined ? null : sceneRank + 1
  const values = {
    firstPassResult: result ? firstPassLetters[result] : '',
    decorate: decorateFirstPassResult(result ?? undefined),
    embolden: (text: ReactNode) => <b className="font-semibold">{text}</b>,
    lightelic: (text: ReactNode) => <em className="font-normal">{text}</em>,
    sceneRank: rank ?? '',
    betterImagesCount: rank === null ? '' : rank - 1,
    worseImagesCount: rank === null || !scene ? '' : scene.totalSize - rank,
    sceneSize: scene?.totalSize ?? '',
    sceneSizeFiltered: scene?.filteredSize ?? '',
    sceneIsFiltered: String(!!scene && scene.filteredSize !== scene.totalSize),
    hasClickedToLearnMore: String(hasClickedFirstPassIndicator.get()),
  }
  const id = place === 'infoPanel' ? `firstPass.text.${at}.infoPanel` : `firstPass.text.${at}.viewer.${place}`
  return t({ id, values } as never) as ReactNode
}
