/*
 * Runs the work on presets that needs no open view: resuming uploads, requesting corrections,
 * refreshing the list and announcing results. Listeners for engine events are attached at once,
 * while the timed requests begin after the engine is ready and an account is signed in. The
 * submission records link the two: events update them, missing presets remove them, and their
 * presence makes the list refresh more often.
 */
import { engineEventBus } from '../clients/engine/events.ts'
import { selectQuorrinReady } from '../clients/engine/ready.ts'
import { request } from '../clients/engine/request.ts'
import { selectActiveAccountId } from '../clients/signIn/select.ts'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { appHistory } from '../core/appHistory.ts'
import { observe, until } from '../core/observe.ts'
import type { AppStore } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { tabManager } from '../projects/tabManager.ts'
import {
  changeProfile,
  type Profile,
  selectCachedProfiles,
  selectHaveProfilesLoaded,
  selectProfileById,
} from '../styles/profiles.ts'
import { profilesActions } from '../styles/profilesState.ts'
import { type ProfileSubmission, profileSubmissions, profileSubmissionTimes } from '../styles/submissions.ts'
import { toast } from '../ui/toasts/toast.ts'
import { profilesObserver } from './automatic/observer.ts'
import { catalogDiscoveryManager } from './catalogs/discovery.ts'
import { trackTraining } from './events.ts'

const RESUME_MS = 35_000
const WHILE_TRAINING_MS = 30_000
/**
 * The list is read every 15 minutes in any case, and every 30 seconds while submissions are on
 * record.
 */
const ALWAYS_MS = 900_000
const CORRECTIONS_MS = 2_700_000
/** Waits this long after a reading, because catalogs are often read one after another. */
const CORRECTIONS_AFTER_READING_MS = 5000
const REAP_COVERS_MS = 3_600_000
const RECENT_MS = 7 * 24 * 3_600_000

/** Keeps the training of presets going, whatever the photographer is doing. */
export async function styleBackgroundWorkflow(store: AppStore): Promise<void> {
  const { getState } = store
  // These listeners come before the wait below, so that events arriving before the sign-in is
  // complete are not missed.
  pruneSubmissions(store)
  followSubmissions()
  announceCorrections(store)
  announceFinishedModels(store)

  // Asked again at each tick: signing out pauses the work and signing in continues it, without
  // stopping the timers.
  const isReady = () => authTokenStore.getToken() !== null && !!selectActiveAccountId(getState())
  const repeat = (work: () => unknown, everyMs: number) => setInterval(() => isReady() && work(), everyMs)
  const resume = () => request('resumeUploads', {})
  const correct = () => request('submitCorrections', {})
  await until(store, state => (selectQuorrinReady(state) && isReady()) || undefined)
  // An interval first fires after its full time, so interrupted uploads would otherwise wait
  // another 35 seconds.
  void resume()
  learnFromCatalogs(() => isReady() && correct())
  repeat(resume, RESUME_MS)
  repeat(correct, CORRECTIONS_MS)
  repeat(profilesObserver.refreshProfiles, ALWAYS_MS)
  // With no submissions on record the count is 0 and the reading is skipped.
  repeat(() => Object.keys(profileSubmissions.get()).length && profilesObserver.refreshProfiles(), WHILE_TRAINING_MS)
  const reap = { query: { download_models: true, reap_style_covers: true } }
  // Happens once, an hour after the start. If nobody is signed in at that moment, it is skipped
  // and not repeated.
  setTimeout(() => isReady() && request('listStyles', reap), REAP_COVERS_MS)
}

/** Corrections made in the editing program are stored in its catalogs. */
function learnFromCatalogs(correct: () => unknown): void {
  tessaryApi.messages.on('window-focused', catalogDiscoveryManager.readChangedCatalogs)
  let waiting: ReturnType<typeof setTimeout> | undefined
  engineEventBus.addTransformingListener('lrcat_index_completed', ({ indexSucceeded }) => {
    if (!indexSucceeded) return
    // Each successful reading restarts the wait. Readings that end after 0, 3 and 6 seconds lead
    // to one request after 11 seconds. A failed reading neither starts nor delays it.
    clearTimeout(waiting)
    waiting = setTimeout(correct, CORRECTIONS_AFTER_READING_MS)
  })
}

/** Forgets the submissions of presets that no longer exist. */
function pruneSubmissions(store: AppStore): void {
  observe(store, selectCachedProfiles, profiles => {
    // Before the first load the list may lack presets that do exist, and their submissions would
    // be dropped.
    if (!selectHaveProfilesLoaded(store.getState())) return
    const isThere = ([id]: [string, unknown]) => profiles.some(profile => profile.id === id)
    // Both records are checked separately and written only if they hold an id that is gone, which
    // avoids needless updates.
    for (const kept of [profileSubmissions, profileSubmissionTimes])
      if (!Object.entries<unknown>(kept.get()).every(isThere))
        kept.set((all: object) => Object.fromEntries(Object.entries(all).filter(isThere)))
  })
}

function followSubmissions(): void {
  // Merges a change into an existing submission. Events for presets without one are ignored, so
  // late events cannot bring back a forgotten submission.
  const note = (id: string, change: Partial<ProfileSubmission>) => {
    if (id in profileSubmissions.get()) profileSubmissions.set(all => ({ ...all, [id]: { ...all[id]!, ...change } }))
  }
  engineEventBus.addTransformingListener('edit_training_preprocessing_progress', ({ id }) => {
    // Progress events repeat, but the mark is written just once.
    if (!profileSubmissions.get()[id]?.processingSseReceived) note(id, { processingSseReceived: true })
  })
  // Each event renews the time, so the record shows when the upload last moved.
  engineEventBus.addTransformingListener('edit_training_upload_progress', ({ id }) =>
    note(id, { lastUploadProgress: Date.now() }),
  )
  engineEventBus.addTransformingListener(
    'edit_upload_completed',
    ({ id, uploadSucceeded }) => uploadSucceeded || note(id, { processingFailed: true }),
  )
}

/** Announces learned corrections only while the window has the focus. Until then, the messages wait. */
function announceCorrections({ getState }: AppStore): void {
  // Messages wait here in the order of their events.
  const held: (() => void)[] = []
  engineEventBus.addTransformingListener('edit_correction_upload_completed', event => {
    const { profileId, imageCount, sharelinkId: sharelink_id, assetLocationId: asset_location_id } = event
    const styleName = selectProfileById(getState(), profileId)?.name
    // Without a known preset there is no name to show, and the event is not tracked either.
    if (styleName === undefined) return
    const show = () =>
      toast.success({ messageId: 'profiles.corrections.uploaded.toast', values: { imageCount, styleName } })
    if (document.hasFocus()) show()
    else held.push(show)
    // Tracked right away, even if the message itself is still waiting for the focus.
    const counted = { style_id: profileId, image_count: imageCount }
    trackTraining('style_correction_upload_completed', { ...counted, sharelink_id, asset_location_id })
  })
  tessaryApi.messages.on('window-focused', () => {
    // splice(0) empties the list as it hands it over, so a message is not shown again at the next
    // focus.
    for (const show of held.splice(0)) show()
  })
}

function announceFinishedModels({ dispatch, getState }: AppStore): void {
  engineEventBus.addTransformingListener('edit_model_download_completed', ({ profileId, downloadSucceeded }) => {
    if (!downloadSucceeded) return
    // Taken before the change below, because the status and model from before tell a first
    // training from a later correction.
    const profile = selectProfileById(getState(), profileId)
    changeProfile(dispatch, profileId, { modelIsDownloaded: true })
    // The preset has only learned corrections. That was announced already, and the choice for shipping stays the same.
    if (profile?.hasModel && (profile.status === 'complete' || profile.status === 'correcting')) return
    tabManager.notifyEntityHasUpdates('profile', profileId)
    const { pathname, search } = appHistory.getSnapshot()
    // No message if the address already contains the preset's id, since that preset is the one on
    // view.
    if (profile && !`${pathname}${search}`.includes(profileId)) {
      const values = { profileName: profile.name }
      if (profile.author === 'user') toast.info({ messageId: 'profiles.new.builder.trainingComplete.toast', values })
      else toast.info({ messageId: 'profiles.downloadComplete.toast', values })
    }
    if (!selectIsFlagEnabled(getState(), 'enableEditWithDownloadedPreset')) return
    // The finished preset need not win: an older one from the last seven days with a higher score
    // is chosen instead.
    const best = bestRecentPreset(selectCachedProfiles(getState()), profileId)
    if (!best) return
    dispatch(profilesActions.setOverrideNextShipEditWithProfile({ id: best.id }))
    trackTraining('enable_edit_with_downloaded_preset_set', { preset_id: best.id })
  })
}

/** Returns the best of the recent presets. The one just finished counts as complete, even if the list lags behind. */
function bestRecentPreset(profiles: readonly Profile[], finished: string): Profile | undefined {
  // A creation date that cannot be parsed gives NaN, which fails the comparison and leaves the
  // preset out. The finished preset must be recent, too. A missing score counts as 0, so of the
  // scores 0.4, none and 0.9 the last wins, and equal scores keep the order of the list.
  const since = Date.now() - RECENT_MS
  return profiles
    .filter(({ createdAt }) => Date.parse(createdAt) > since)
    .filter(({ id, status, modelIsDownloaded }) => id === finished || (status === 'complete' && modelIsDownloaded))
    .toSorted((a, b) => (b.clusterScore ?? 0) - (a.clusterScore ?? 0))[0]
}
