/** What requests need to know of the signed-in user. */
export interface CloudSession {
  /** Changes whenever a user signs out or another one signs in. */
  readonly session: number
  getToken(): string | null
  /** `unanswered`: the cloud is away or in trouble, which says nothing about the session. */
  renewTokens(): Promise<'renewed' | 'refused' | 'unanswered'>
}

/** The session of the signed-in user. It is empty until the sign-in provides one. */
export let cloudSession: CloudSession = { session: 0, getToken: () => null, renewTokens: async () => 'refused' }
export function provideSession(session: CloudSession): void {
  cloudSession = session
}
