import type { TokenClaims } from '../../../platform/cloud/contract.ts'

/** Returns what a token says. Only the cloud checks whether it is genuine. */
export function readClaims(token: string | null): Partial<TokenClaims> | undefined {
  try {
    const payload = token!.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/')
    const claims = JSON.parse(atob(payload))
    return typeof claims === 'object' && claims ? claims : undefined
  } catch {
    return undefined
  }
}

/** Returns the id of the token's user. */
export const userIdOf = (token: string | null): string | null =>
  readClaims(token)
    ?.sub?.toString()
    .replace(/^User:/, '') ?? null

/** Returns the token that the account pages pass in a link. */
export const tokenOfLink = (link: string): string | null => URL.parse(link)?.searchParams.get('token') ?? null
