/*
 * Turns the builder's form values into a training order and sends it. Before the request goes out,
 * the submission is written to the remembered stores under the preset's id; a failure takes those
 * entries out again, and a success adds the image count and moves on to the training page. The
 * active tab is noted before the wait and compared afterwards, because the photographer may have
 * switched tabs meanwhile.
 */
import { useState } from 'react'
import { useDispatch } from 'react-redux'
import { networkStatus } from '../../../../clients/cloud/networkStatus.ts'
import { appHistory } from '../../../../core/appHistory.ts'
import type { PersistedValue } from '../../../../core/persistedValue.ts'
import { routes } from '../../../../core/routes.ts'
import type { AppDispatch } from '../../../../core/store.ts'
import { tabManager } from '../../../../projects/tabManager.ts'
import { profileImageCounts } from '../../../../styles/remembered.ts'
import { useCurrentStyleIds, useIsStyleModificationRoute, useRouteStyle } from '../../../../styles/routeStyle.ts'
import { profileSubmissions, profileSubmissionTimes } from '../../../../styles/submissions.ts'
import { toast } from '../../../../ui/toasts/toast.ts'
import { catalogListStore } from '../../../catalogs/catalogList.ts'
import { selectionsToTrainArgs } from '../../../model/selections.ts'
import { trainingQueries } from '../../../queries.ts'
import { trackTrainingView } from '../../events.ts'
import { useBuilderForm } from '../form.ts'
import type { BuilderActivity } from '../tabMemory.ts'

/**
 * Counts images the preset has not learned from yet; the settings panel adds the learned ones on
 * top.
 */
export const MANUAL_TRAINING_MAX_IMAGES = 30_000
const SHOWN_MS = 5000

/** Submits the selection to the engine. The submission is remembered, so that the list of presets shows it at once. */
export function useTraining(imageCount: number, mode: BuilderActivity) {
  const { values } = useBuilderForm()
  const { profileId } = values
  const isModification = useIsStyleModificationRoute()
  const style = useRouteStyle()
  const [style_id, style_creation_id] = useCurrentStyleIds()
  const dispatch = useDispatch<AppDispatch>()
  const [isSubmitting, setSubmitting] = useState(false)

  async function submitTraining(): Promise<void> {
    // Comes before anything is remembered, so an offline attempt leaves nothing to undo.
    if (networkStatus.isOffline)
      return toast.error({ messageId: 'profiles.new.builder.settingsPanel.submit.offline' }, { duration: SHOWN_MS })
    const tab = tabManager.getActiveTab()
    setSubmitting(true)
    // Not every style has a model id; a missing or empty one is stored as null.
    const modelId = ('modelId' in style && style.modelId) || null
    profileSubmissionTimes.set(times => ({ ...times, [profileId]: Date.now() }))
    profileSubmissions.set(submissions => ({ ...submissions, [profileId]: { modelId } }))
    const order = { ...selectionsToTrainArgs(values, catalogListStore.getSnapshot().catalogs), isModification }
    // A failed request resolves with an error instead of throwing, so the result has to be checked
    // here.
    const { error } = await dispatch(trainingQueries.endpoints.trainProfile.initiate(order))
    if (error) {
      forget(profileSubmissionTimes, profileId)
      forget(profileSubmissions, profileId)
      setSubmitting(false)
      return toast.error({ messageId: 'profiles.new.name.submit.error' })
    }
    profileImageCounts.set(counts => ({ ...counts, [profileId]: imageCount }))
    trackTrainingView('style_start_training', { style_id, style_creation_id, style_image_count: imageCount, mode })
    const isStillThere = tab?.id === tabManager.getActiveTab()?.id
    // from now on, the preset's status decides what the tab shows
    if (isModification) tabManager.setRoute(null, tab?.id ?? null)
    // Navigates just when the tab that started the training is still in front; otherwise the page
    // of another tab would be replaced.
    if (isStillThere) appHistory.push(routes.newProfileTraining.replace(':id', profileId))
  }
  return { submitTraining, isSubmitting }
}

/**
 * Copies the record without the given id, so submissions of other presets stay.
 */
const forget = <Value>(remembered: PersistedValue<Record<string, Value>>, id: string): void =>
  remembered.set(({ [id]: _, ...others }) => others)
