/*
 * Reads single values out of the user and account state, and gives undefined for what has not been
 * fetched yet.
 */
import type { account, user } from './state.ts'

type WithUser = { user: ReturnType<typeof user.reducer> }
type WithAccount = { account: ReturnType<typeof account.reducer> }

export const selectUser = (state: WithUser) => state.user.user ?? undefined
export const selectUserId = (state: WithUser) => state.user.user?.id
/**
 * A name of nothing but spaces trims to '' and counts as missing.
 */
export const selectUserFirstName = (state: WithUser) => state.user.user?.['f-name']?.trim() || undefined
export const selectSupportJwt = (state: WithUser) => state.user.user?.['support-jwt']
/** Returns the number of whole days. */
export function selectDaysSinceSignUp(state: WithUser, now = Date.now()): number | undefined {
  // A missing date becomes '', which parses to NaN and ends as undefined.
  const since = Date.parse(state.user.user?.['inserted-at'] ?? '')
  // 36 hours are 129,600,000 ms or 1.5 days, which gives 1.
  return Number.isNaN(since) ? undefined : Math.floor((now - since) / 86_400_000)
}

/** Returns the account that the engine works for. */
export const selectActiveAccountId = (state: WithAccount) => state.account.accounts?.[0]?.id
export const selectCurrentProduct = (state: WithAccount) => state.account.accounts?.[0]?.product
