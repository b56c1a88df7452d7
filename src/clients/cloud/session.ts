/** What requests need to know of whoever is signed in. */
export interface CloudSession {
  /** Another one once somebody has signed out, or somebody else in. */
  readonly session: number
  getToken(): string | null
  /** `unanswered`: the cloud is away or in trouble, which says nothing about the session. */
  renewTokens(): Promise<'renewed' | 'refused' | 'unanswered'>
}

/** Nobody's, until the sign-in provides its own. */
export let cloudSession: CloudSession = { session: 0, getToken: () => null, renewTokens: async () => 'refused' }
export function provideSession(session: CloudSession): void {
  cloudSession = session
}
