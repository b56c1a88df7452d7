import type { TokenClaims } from '../../../platform/cloud/contract.ts'

/** What a token says. Whether it is genuine is for the cloud to check. */
export function readClaims(token: string | null): Partial<TokenClaims> | undefined {
  try {
    const payload = token!.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/')
    const claims = JSON.parse(atob(payload))
    return typeof claims === 'object' && claims ? claims : undefined
  } catch {
    return undefined
  }
}

/** Whose token it is. */
export const userIdOf = (token: string | null): string | null =>
  readClaims(token)
    ?.sub?.toString()
    .replace(/^User:/, '') ?? null

/** The token that the account pages hand over. */
export const tokenOfLink = (link: string): string | null => URL.parse(link)?.searchParams.get('token') ?? null
