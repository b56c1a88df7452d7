/*
 * Brings the signed-in user and their accounts into the store, from the cloud or from its cached
 * answers. Both ways reshape the documents with the same helpers and dispatch the same success
 * actions, so the state looks alike whichever source it came from.
 */
import type { AccountsDocument, UserDocument } from '../../../platform/cloud/contract.ts'
import type { AppDispatch } from '../../core/store.ts'
import { cloudApi } from '../cloud/api.ts'
import { cloudResponseCache } from '../cloud/cache.ts'
import type { RequestError } from '../engine/result.ts'
import {
  fetchAccountsFailure,
  fetchAccountsRequest,
  fetchAccountsSuccess,
  fetchUserFailure,
  fetchUserRequest,
  fetchUserSuccess,
} from './state.ts'
import { authTokenStore } from './tokens.ts'

/** Reads who is signed in. Returns the error, if there was one. */
export async function fetchUser(dispatch: AppDispatch): Promise<RequestError | undefined> {
  dispatch(fetchUserRequest())
  const answer = await cloudApi.getLoggedInUser()
  // An answer without an error can still lack its document. It counts as malformed, which is why
  // `answer.data!` holds in the next line.
  const error = answer.error ?? (answer.data?.data ? undefined : malformed)
  dispatch(error ? fetchUserFailure(error) : fetchUserSuccess(userOf(answer.data!), answer))
  return error
}

export async function fetchAccounts(dispatch: AppDispatch): Promise<RequestError | undefined> {
  dispatch(fetchAccountsRequest())
  const answer = await cloudApi.getAccounts()
  // An empty list of accounts is a valid answer, not a malformed one.
  const error = answer.error ?? (answer.data?.data ? undefined : malformed)
  dispatch(error ? fetchAccountsFailure(error) : fetchAccountsSuccess(accountsOf(answer.data!)))
  return error
}

/**
 * Loads the account as the cloud last described it, so that nobody waits for the network. Returns false when it never
 * did.
 */
export function loadCachedAccount(dispatch: AppDispatch): boolean {
  const user = cloudResponseCache.read('/user')?.data as UserDocument | undefined
  const accounts = cloudResponseCache.read('/accounts')?.data as AccountsDocument | undefined
  // The cache may hold another user's answers, so the id must match that of the tokens. Nothing is
  // dispatched unless both documents are there.
  if (!user?.data || !accounts?.data || user.data.id !== authTokenStore.getUserId()) return false
  dispatch(fetchUserSuccess(userOf(user), { isRecalled: true }))
  dispatch(fetchAccountsSuccess(accountsOf(accounts)))
  return true
}

const malformed: RequestError = { data: 'MALFORMED_RESPONSE' }
/**
 * The id comes last, so an attribute of that name cannot replace it.
 */
const userOf = ({ data: { id, attributes } }: UserDocument) => ({ ...attributes, id })
const accountsOf = ({ data }: AccountsDocument) => data.map(({ id, attributes }) => ({ id, ...attributes }))
