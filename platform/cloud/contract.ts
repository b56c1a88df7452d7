/**
 * The contract between the application and the maker's cloud: accounts, sign-in, synced preferences, feature flags,
 * usage events, support packs and updates. The cloud in this folder implements it on the user's own machine. Any other
 * that follows the contract can replace it. Documents follow JSON:API.
 */

/** The only page, besides the cloud's own, that may send requests. */
export const APPLICATION_ORIGIN = 'http://tessary.localhost'

/** Returns all addresses that the application needs from the one that the cloud listens on. */
export const cloudAddresses = (address: string) => ({
  /** The address of the operations below. */
  coreGatewayApiUrl: `${address}/api`,
  /** The address of the events socket, without the final "/events/rt". */
  coreGatewayWebSocketUrl: `${address.replace(/^http/, 'ws')}/api`,
  /** The pages for the system browser: sign in, create an account, my account, download, help. */
  webAccountSiteUrl: address,
  featureFlagsUrl: `${address}/flags`,
  /** The client key for the flag service. The one here accepts any. */
  featureFlagsKey: 'local',
  /** Contains a folder of update feeds for each application name. */
  updatesUrl: `${address}/updates`,
  appConfigUrl: `${address}/app-config.json`,
})
export type CloudAddresses = ReturnType<typeof cloudAddresses>

// ---------------------------------------------------------------------------------------------- records

/** The user attribute with the synced preferences. The object is stored and returned unchanged. */
export const PREFERENCES_ATTRIBUTE = 'preferences'

export interface UserAttributes {
  email: string
  'f-name'?: string
  'l-name'?: string
  /** An ISO time. */
  'inserted-at': string
  /** Identifies the user to the help chat, if there is one. */
  'support-jwt'?: string
  [PREFERENCES_ATTRIBUTE]?: Record<string, unknown> | null
}
export interface UserDocument {
  data: { type: 'users'; id: string; attributes: UserAttributes }
}
/** The accounts of a user. The first one is active. */
export interface AccountsDocument {
  data: { type: 'accounts'; id: string; attributes: { product: { id: string; name: string; status: string } } }[]
}

export const ErrorCode = {
  emailExists: 'bb.user.101',
  invalidToken: 'cg.common.102',
  invalidCredentials: 'cg.common.104',
  /** Passwords cannot be reset here, because this cloud sends no e-mails. */
  noEmail: 'no-e-mail',
} as const
interface CloudErrors {
  errors: { code: string; title: string; status?: number }[]
}

// ---------------------------------------------------------------------------------------------- tokens

/**
 * The payload of an app token, which authorises requests, and of a web token, which signs in on the account pages.
 * Times are in seconds. The refresh token has no readable payload.
 */
export interface TokenClaims {
  /** "User:" followed by the user's id. */
  sub: string
  iat: number
  exp: number
}

/**
 * Returns the link that signs a user in to the application from the account pages. Its token is accepted once in place
 * of an app token, to get a web token and a refresh token. The final "&" may get lost: Windows delivers links without
 * their last character.
 */
export const signInLink = (scheme: string, token: string) => `${scheme}://auth?token=${token}&`
export const APPLICATION_SCHEMES = ['orvelletessary', 'orvelletessarydevmode'] as const

// ---------------------------------------------------------------------------------------------- operations

interface Operation<Input, Answer> {
  method: 'GET' | 'POST' | 'PATCH'
  /** Relative to the API's address. Names after a colon are replaced with values from `params`. */
  path: string
  version: 2 | 3
  /** Whether it requires an app token. */
  signedIn: boolean
  /** Exists only in the types, to declare the operation's input and answer. */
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
  /** Signs in with a password or with the refresh token of an earlier sign-in. Returns an app token. */
  logIn: open<UserBody<{ email: string; password: string } | { refresh_token: string }>, { access_token: string }>(
    3,
    'POST',
    '/log-in',
  ),
  /** Returns a web token in exchange for the app token or the token of a link. */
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
  /** Returns the address to send the zip to, in a PUT request without a token. Status 200 means that it arrived. */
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

type Operations = typeof operations
export type OperationName = keyof Operations
export type Input<Name extends OperationName> = Operations[Name] extends Operation<infer I, unknown> ? I : never
export type Answer<Name extends OperationName> = Operations[Name] extends Operation<infer _I, infer A> ? A : never

/** If this header of any answer is "true", the running version must no longer be used. */
export const DEPRECATED_VERSION_HEADER = 'orvelle-tessary-deprecated-version'

// ---------------------------------------------------------------------------------------------- feature flags

/**
 * `GET <flags>?appName=…&userId=…&properties[email]=…` returns `{ toggles }`, and `POST <flags>/client/metrics`
 * receives reports of their use. Both send the client key as `Authorization`. A flag that is not listed is off.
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
  /** The value is always text, even for JSON and numbers. */
  payload?: { type: 'json' | 'string' | 'number'; value: string }
}
/** Counts how often each flag was found on or off since the last report. */
export interface FlagUsage {
  appName: string
  toggles: Record<string, { yes: number; no: number; variants?: Record<string, number> }>
}
export const disabledVariant: ToggleVariant = { name: 'disabled', enabled: false }

// ---------------------------------------------------------------------------------------------- events socket

/** Commands that the page sends. It also sends the plain text "ping" and receives "pong". */
export type SocketCommand =
  | { cmd: 'auth'; token: string }
  | { cmd: 'publish_event'; event: UsageEvent }
  | { cmd: 'set_meta'; key: ''; value: Record<string, unknown> }
export interface UsageEvent {
  /** A UUID. If an event is sent again, it counts only once. */
  id: string
  topic: string
  data: Record<string, unknown>
  /** In milliseconds since 1970. */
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
 * The feed at `<updates>/<application>/<channel>.yml`, or `<channel>-mac.yml` on macOS. It has to be JSON in spite of
 * these names. The first file is a tar archive of the program's folder: package.json, src, platform, dist/page, and
 * node_modules if the packages have changed.
 */
export interface UpdateFeed {
  version: string
  /** `signature` is the Ed25519 signature of `updateToSign`, in base64. */
  files: { url: string; sha512: string; size: number; signature?: string }[]
  path: string
  sha512: string
  /** An ISO time. */
  releaseDate: string
}
/**
 * Returns the text that is signed. It includes the version, so that an old version cannot be offered as a newer one.
 */
export const updateToSign = (version: string, sha512: string): Uint8Array =>
  new TextEncoder().encode(`${version} ${sha512}`)
/** The oldest systems that still receive updates. The versions may be incomplete, such as "12". */
export interface AppConfig {
  macOSMinVersion?: string
  windowsMinVersion?: string
}
