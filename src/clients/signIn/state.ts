/*
 * Keeps the sign-in, the user and the accounts in three slices that follow one pattern: a request
 * action sets isFetching and drops earlier errors, and the success or failure action resets
 * isFetching. The reducers only record what the actions report and send no requests themselves.
 * Failures are turned into messages on their way into the state, so views need not know the
 * cloud's codes. resetPassword and initiateAuthFlow are plain signals that change none of these
 * slices.
 */
import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { UserAttributes } from '../../../platform/cloud/contract.ts'
import type { RequestError } from '../engine/result.ts'
import { type CloudError, describeUserError, normalizeCloudErrors } from './errors.ts'

/**
 * Declaration merging adds the slices to RootState, so `state.auth` is typed wherever RootState is
 * used.
 */
declare module '../../core/store.ts' {
  interface RootState {
    auth: ReturnType<typeof auth.reducer>
    user: ReturnType<typeof user.reducer>
    account: ReturnType<typeof account.reducer>
  }
}

// ------------------------------------------------------------------------------------------------ the sign-in

/** Whether a sign-in came from the form or from a link in the browser. */
type SignInTrigger = 'login-form' | 'auto'
/**
 * normalizeCloudErrors tells the two apart by whether `code` is present.
 */
type Failure = RequestError | { code: string }

export const auth = createSlice({
  name: 'auth',
  initialState: { isFetching: false, errors: [] as CloudError[] },
  reducers: {
    // The reducer ignores the payload, so the password does not get into the state. The parameter
    // is there to type the action.
    loginRequest(state, _: PayloadAction<{ email: string; password: string; trigger: SignInTrigger }>) {
      state.isFetching = true
      state.errors = []
    },
    loginSuccess(state, _: PayloadAction<{ email?: string; trigger: SignInTrigger }>) {
      state.isFetching = false
    },
    loginFailure(state, { payload }: PayloadAction<{ errors: Failure; trigger: SignInTrigger }>) {
      state.isFetching = false
      // One answer of the cloud can list several codes, and each becomes an error of its own.
      state.errors.push(...normalizeCloudErrors(payload.errors))
    },
    clearErrors(state) {
      state.errors = []
    },
  },
})
export const { loginRequest, loginSuccess, loginFailure, clearErrors } = auth.actions

export const resetPassword = createAction<{ email: string }>('RESET_PASSWORD')
/** Leads to the sign-in, or to the page that asks for a network. */
export const initiateAuthFlow = createAction('INITIATE_AUTH_FLOW')

// ------------------------------------------------------------------------------------------------ the user

export type User = UserAttributes & { id: string }

export const fetchUserRequest = createAction('FETCH_USER_REQUEST')
/** `isRecalled`: the user's data comes from an earlier answer of the cloud. */
export const fetchUserSuccess = createAction('FETCH_USER_SUCCESS', (payload: User, { isRecalled = false } = {}) => ({
  payload,
  meta: { isRecalled },
}))
export const fetchUserFailure = createAction<RequestError>('FETCH_USER_FAILURE')

export const user = createSlice({
  name: 'user',
  initialState: { user: null as User | null, error: null as string | null, isFetching: false },
  reducers: {},
  // These actions are created outside the slice, so their types carry no 'user/' prefix and are
  // matched here.
  extraReducers: builder =>
    builder
      .addCase(fetchUserRequest, state => {
        state.isFetching = true
        state.error = null
      })
      .addCase(fetchUserSuccess, (state, { payload }) => {
        state.isFetching = false
        // `isRecalled` makes no difference here: a user from an earlier answer is stored like a
        // fresh one.
        state.user = payload
      })
      .addCase(fetchUserFailure, (state, { payload }) => {
        state.isFetching = false
        // The former user stays in the state, so a failed repeat does not empty the selectors.
        state.error = describeUserError(payload)
      }),
})

// ------------------------------------------------------------------------------------------------ the accounts

export const fetchAccountsRequest = createAction('FETCH_ACCOUNTS_REQUEST')
export const fetchAccountsSuccess = createAction<Account[]>('FETCH_ACCOUNTS_SUCCESS')
export const fetchAccountsFailure = createAction<RequestError>('FETCH_ACCOUNTS_FAILURE')

interface Account {
  id: string
  product?: Product
}
interface Product {
  id: string
  name: string
  status: string
}

/**
 * `accounts` is null until the first success, which differs from an empty list: that is an answer
 * without accounts.
 */
export const account = createSlice({
  name: 'account',
  initialState: { accounts: null as Account[] | null, isFetching: false, errors: [] as CloudError[] },
  reducers: {},
  extraReducers: builder =>
    builder
      .addCase(fetchAccountsRequest, state => {
        state.isFetching = true
        state.errors = []
      })
      .addCase(fetchAccountsSuccess, (state, { payload }) => {
        state.isFetching = false
        state.accounts = payload
      })
      .addCase(fetchAccountsFailure, (state, { payload }) => {
        state.isFetching = false
        state.errors.push(...normalizeCloudErrors(payload))
      }),
})
