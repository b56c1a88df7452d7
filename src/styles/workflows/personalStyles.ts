import { cloudApi } from '../../clients/cloud/api.ts'
import { selectCurrentProduct } from '../../clients/signIn/select.ts'
import { debugTools } from '../../core/actionLog.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectCachedProfiles, selectHaveProfilesLoaded } from '../profiles.ts'
import { profilesActions } from '../profilesState.ts'
import { selectHasEverCreatedPersonalProfile } from '../select.ts'

/**
 * Finds out whether the photographer has ever made a style: one is here, or one was shared from another machine. Pages
 * that introduce styles wait for the answer.
 */
export function personalStylesWorkflow(store: AppStore): void {
  const { dispatch, getState } = store
  let shared: Promise<boolean | 'unknown'> | undefined
  const note = (answer: 'yes' | 'no' | 'uncertain') => {
    const known = selectHasEverCreatedPersonalProfile(getState())
    if (known !== 'yes' && known !== answer) dispatch(profilesActions.setHasEverCreatedPersonalProfile(answer))
  }
  observe(store, selectCachedProfiles, async profiles => {
    if (!selectHaveProfilesLoaded(getState()) || selectHasEverCreatedPersonalProfile(getState()) === 'yes') return
    const given = debugTools.hasEverCreatedPersonalAiPreset // set by a developer
    if (given === 'yes' || given === 'no' || given === 'uncertain') return note(given)
    if (profiles.some(({ author, status }) => author === 'user' && status !== 'incomplete')) return note('yes')
    shared ??= hasShared(selectCurrentProduct(getState())?.id)
    const answer = await shared
    if (answer === 'unknown') shared = undefined // asks again with the next list
    note(answer === 'unknown' ? 'uncertain' : answer ? 'yes' : 'no')
  })
}

async function hasShared(product: string | undefined): Promise<boolean | 'unknown'> {
  if (!product) return false
  const { data, error } = await cloudApi.hasCreatedShareLink(product)
  return error ? 'unknown' : data.data.attributes.has_created_share_link
}
