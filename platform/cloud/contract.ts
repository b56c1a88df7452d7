/**
 * What the application and the maker's cloud say to each other: accounts, sign-in, synced preferences, feature flags,
 * usage events, support packs and updates. The cloud in this folder answers it on the user's own machine; another one
 * that speaks the same can take its place. Documents follow JSON:API.
 */

/** The only page, besides the cloud's own, that may ask. */
export const APPLICATION_ORIGIN = 'http://tessary.localhost'

/** All that the application must know of a cloud, from the one address that it listens on. */
export const cloudAddresses = (address: string) => ({
  /** The operations below. */
  coreGatewayApiUrl: `${address}/api`,
  /** The events socket, less the final "/events/rt". */
  coreGatewayWebSocketUrl: `${address.replace(/^http/, 'ws')}/api`,
  /** Pages for the system browser: sign in, create an account, my account, download, help. */
  webAccountSiteUrl: address,
  featureFlagsUrl: `${address}/flags`,
  /** The client key that the flag service wants; this one takes any. */
  featureFlagsKey: 'local',
  /** Feeds lie below it, one folder for each application name. */
  updatesUrl: `${address}/updates`,
  appConfigUrl: `${address}/app-config.json`,
})
export type CloudAddresses = ReturnType<typeof cloudAddresses>

// ---------------------------------------------------------------------------------------------- records

/** Attribute of the user that holds the synced preferences: one object, kept and given back as it came. */
export const PREFERENCES_ATTRIBUTE = 'preferences'

export interface UserAttributes {
  email: string
  'f-name'?: string
  'l-name'?: string
  /** ISO time */
  'inserted-at': string
  /** Who the user is to the help chat, where there is one. */
  'support-jwt'?: string
  [PREFERENCES_ATTRIBUTE]?: Record<string, unknown> | null
}
export interface UserDocument {
  data: { type: 'users'; id: string; attributes: UserAttributes }
}
/** The first account is the active one. */
export interface AccountsDocument {
  data: { type: 'accounts'; id: string; attributes: { product: { id: string; name: string; status: string } } }[]
}

export const ErrorCode = {
  emailExists: 'bb.user.101',
  invalidToken: 'cg.common.102',
  invalidCredentials: 'cg.common.104',
  /** A password cannot be reset from here. */
  noEmail: 'no-e-mail',
} as const
export interface CloudErrors {
  errors: { code: string; title: string; status?: number }[]
}

// ---------------------------------------------------------------------------------------------- tokens

/**
 * What the payload of an app token (authorises requests) and of a web token (signs in on the account pages) says.
 * Times are seconds. The refresh token tells nothing.
 */
export interface TokenClaims {
  /** "User:" and the user's id */
  sub: string
  iat: number
  exp: number
}

/**
 * The link with which the account pages sign somebody in to the application. Its token stands for an app token once, for a
 * web token and a refresh token. The final "&" is there to be lost: Windows delivers links without their last character.
 */
export const signInLink = (scheme: string, token: string) => `${scheme}://auth?token=${token}&`
export const APPLICATION_SCHEMES = ['orvelletessary', 'orvelletessarydevmode'] as const

// ---------------------------------------------------------------------------------------------- operations

export interface Operation<Input, Answer> {
  method: 'GET' | 'POST' | 'PATCH'
  /** Below the API's address; names after a colon are filled from `params`. */
  path: string
  version: 2 | 3
  /** Whether it takes an app token. */
  signedIn: boolean
  /** Only in the types: what the operation takes and gives. */
  readonly types?: (input: Input) => Answer
}
type UserBody<Attributes> = { body: { data: { type: 'users'; id?: string; attributes: Attributes } } }
type Done = unknown

const open = <Input, Answer>(version: 2 | 3, method: 'GET' | 'POST', path: string): Operation<Input, Answer> => ({
  method,
  path,
  version,
  signedIn: false,
})
const signedIn = <Input, Answer>(
  version: 2 | 3,
  method: 'GET' | 'POST' | 'PATCH',
  path: string,
): Operation<Input, Answer> => ({ method, path, version, signedIn: true })

export const operations = {
  /** With a password, or with the refresh token of an earlier sign-in. Gives an app token. */
  logIn: open<UserBody<{ email: string; password: string } | { refresh_token: string }>, { access_token: string }>(
    3,
    'POST',
    '/log-in',
  ),
  /** Gives a web token for the app token, or for that of a link. */
  getWebToken: signedIn<{}, { access_token: string; refresh_token: string }>(3, 'GET', '/web/token'),
  getAccounts: signedIn<{}, AccountsDocument>(2, 'GET', '/accounts'),
  getUser: signedIn<{}, UserDocument>(2, 'GET', '/user'),
  updateUser: signedIn<UserBody<{ [PREFERENCES_ATTRIBUTE]: Record<string, unknown> | null }>, UserDocument>(
    2,
    'PATCH',
    '/user',
  ),
  registerDevice: signedIn<{ body: { data: { attributes: { 'machine-id'?: string; 'install-id': string } } } }, Done>(
    3,
    'POST',
    '/user-device',
  ),
  requestPassword: open<UserBody<{ email: string }>, Done>(2, 'POST', '/users/request-password'),
  /** The zip goes to the address in a PUT, without a token; 200 means that it arrived. */
  getSupportPackUploadUrl: open<{ query: { filename: string } }, { data: { attributes: { 'upload-url': string } } }>(
    2,
    'GET',
    '/support-packs/upload-url',
  ),
  hasCreatedShareLink: signedIn<
    { params: { product: string } },
    { data: { attributes: { has_created_share_link: boolean } } }
  >(2, 'GET', '/tessary/:product/relationships/has_created_share_link'),
} as const

export type Operations = typeof operations
export type OperationName = keyof Operations
export type Input<Name extends OperationName> = Operations[Name] extends Operation<infer I, unknown> ? I : never
export type Answer<Name extends OperationName> = Operations[Name] extends Operation<infer _I, infer A> ? A : never

/** "true" in the answer of any operation: the running version must no longer be used. */
export const DEPRECATED_VERSION_HEADER = 'orvelle-tessary-deprecated-version'

// ---------------------------------------------------------------------------------------------- feature flags

/**
 * `GET <flags>?appName=…&userId=…&properties[email]=…` answers `{ toggles }`, `POST <flags>/client/metrics` takes the
 * report of their use; both with the client key as `Authorization`. A flag that is not listed is off.
 */
export interface Toggle {
  name: string
  enabled: boolean
  variant: ToggleVariant
  impressionData: boolean
}
export interface ToggleVariant {
  name: string
  enabled: boolean
  /** The value is always text, JSON and numbers too. */
  payload?: { type: 'json' | 'string' | 'number'; value: string }
}
/** How often each flag was found on or off since the last report. */
export interface FlagUsage {
  appName: string
  toggles: Record<string, { yes: number; no: number; variants?: Record<string, number> }>
}
export const disabledVariant: ToggleVariant = { name: 'disabled', enabled: false }

// ---------------------------------------------------------------------------------------------- events socket

/** Besides these the page sends the plain text "ping" and gets "pong". */
export type SocketCommand =
  | { cmd: 'auth'; token: string }
  | { cmd: 'publish_event'; event: UsageEvent }
  | { cmd: 'set_meta'; key: ''; value: Record<string, unknown> }
export interface UsageEvent {
  /** UUID; the same event may come again, it counts once. */
  id: string
  topic: string
  data: Record<string, unknown>
  /** Milliseconds since 1970 */
  occurred_at: number
  vsn: number
  user_id?: string
  account_id?: string
}
export type SocketAnswer =
  | { msg: 'welcome' }
  | { data: { id: string; topic: string } }
  | { data: { meta: Record<string, unknown> } }
  | CloudErrors

// ---------------------------------------------------------------------------------------------- updates

/**
 * `<updates>/<application>/<channel>.yml`, on macOS `<channel>-mac.yml`. The first file is a tar archive of the program's
 * folder: package.json, src, platform, dist/page, and node_modules where the packages are others than before.
 */
export interface UpdateFeed {
  version: string
  /** `signature`: Ed25519, of `updateToSign`, in base64. */
  files: { url: string; sha512: string; size: number; signature?: string }[]
  path: string
  sha512: string
  /** ISO time */
  releaseDate: string
}
/** What a signature vouches for: an older version cannot be offered as a newer one. */
export const updateToSign = (version: string, sha512: string): Uint8Array =>
  new TextEncoder().encode(`${version} ${sha512}`)
/** The oldest systems that still get updates, in loose forms such as "12". */
export interface AppConfig {
  macOSMinVersion?: string
  windowsMinVersion?: string
}
