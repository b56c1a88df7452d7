/*
 * Asks whether the detected shoot type of the open project is right, and turns the outcome into
 * store updates and analytics events. The outer component picks the project and decides whether
 * the prompt is mounted; the inner one runs the countdown and handles the outcome. A timeout just
 * dismisses the prompt, while an answer also marks the project as asked. A "no" then sets the type
 * to "other" and may lead on to a correction.
 */
import { AnimatePresence } from 'motion/react'
import { useDispatch, useSelector } from 'react-redux'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import type { AnalyticsTopic } from '../../../core/analyticsTopics.ts'
import type { RootState } from '../../../core/store.ts'
import { shootTypeCategoryOf } from '../../../projects/model/shootTypes.ts'
import { selectActiveProjectId, selectProjectById } from '../../../projects/select.ts'
import { dismissShootTypePrompt, selectPendingShootTypePromptProjectId } from '../../../projects/shootTypePrompt.ts'
import { setProjectShootType, shootTypeAsked } from '../../../projects/state.ts'
import { shootTypeIconOf, shootTypeLabelOf } from '../../../projects/views/shootTypes.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { noteShootTypePromptShown, showShootTypeCorrection } from '../../shootTypePrompt.ts'
import { ShootTypePromptCard } from './ShootTypePromptCard.tsx'
import { useCountdown } from './useCountdown.ts'

/**
 * In milliseconds: the prompt waits twenty seconds, not counting pauses.
 */
const OPEN_FOR_MS = 20_000

/** Asks the photographer to confirm the type of the open project, if the engine has detected it. */
export function ShootTypePrompt() {
  const { enabled } = useFeatureFlag('shootTypeDetection')
  // A prompt that is pending for a project other than the active one gives undefined, so it stays
  // hidden until that project is the active one.
  const project = useSelector((state: RootState) => {
    const id = selectPendingShootTypePromptProjectId(state)
    return id === selectActiveProjectId(state) ? selectProjectById(state, id) : undefined
  })
  return (
    <AnimatePresence>
      {enabled && project?.shootType && (
        <ShootTypeConfirmationPrompt
          key={project.id}
          projectId={project.id}
          shootType={project.shootType}
          confidence={project.shootTypeConfidence ?? null}
        />
      )}
    </AnimatePresence>
  )
}

interface ShootTypeConfirmationPromptProps {
  projectId: string
  shootType: string
  /**
   * Null when the project has no confidence value, so that the events still carry the field.
   */
  confidence: number | null
}

/**
 * Keyed by project id where it is rendered, so another project mounts a new instance with a fresh
 * countdown instead of inheriting the time already passed.
 */
function ShootTypeConfirmationPrompt({ projectId, shootType, confidence }: ShootTypeConfirmationPromptProps) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const tell = (topic: AnalyticsTopic) =>
    trackAnalyticsEvent({ topic, data: { project_id: projectId, detected_type: shootType, confidence } })
  const { progress, pause, resume, cancel } = useCountdown({
    durationMs: OPEN_FOR_MS,
    // Unlike answer, this does not dispatch shootTypeAsked: letting the time run out does not
    // count as an answer.
    onTimeout() {
      tell('shoot_type_prompt_dismissed_timeout')
      dispatch(dismissShootTypePrompt())
    },
  })
  useRunOnce(() => {
    tell('shoot_type_prompt_shown')
    noteShootTypePromptShown(projectId, shootType)
  })

  const answer = (topic: AnalyticsTopic) => {
    // Comes first because AnimatePresence keeps the card mounted while it fades out. A countdown
    // still running then could report a timeout after the answer.
    cancel()
    tell(topic)
    dispatch(shootTypeAsked(projectId))
    dispatch(dismissShootTypePrompt())
  }
  // The category serves the label and the icon alone; the events keep reporting the shootType as
  // it was detected.
  const category = shootTypeCategoryOf(shootType)
  return (
    <ShootTypePromptCard
      label={shootTypeLabelOf(category, t)}
      icon={shootTypeIconOf(category)}
      progress={progress}
      onYes={() => answer('shoot_type_confirmed')}
      onNo={() => {
        answer('shoot_type_rejected')
        dispatch(setProjectShootType({ projectId, shootType: 'other' }))
        // The event is sent only if the correction really opened. It still reports the detected
        // type and not "other", because tell holds the shootType of the render in which the button
        // was pressed.
        if (showShootTypeCorrection()) tell('shoot_type_prompt_correction_opened')
      }}
      onPause={pause}
      onResume={resume}
    />
  )
}
