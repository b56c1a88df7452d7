import { type Answer, ErrorCode, type Input, type OperationName, PREFERENCES_ATTRIBUTE } from './contract.ts'
import type { CloudData, User } from './data.ts'
import { createAttempts, hashPassword, isPassword, noPassword } from './passwords.ts'
import type { SupportPacks } from './supportPacks.ts'
import type { Tokens } from './tokens.ts'

/** An error that is sent as the answer, with a status and a reason. */
export class Refusal extends Error {
  status: number
  code: string
  constructor(status: number, code: string, title: string) {
    super(title)
    this.status = status
    this.code = code
  }
}

export type Accounts = ReturnType<typeof createAccounts>
type Handlers = { [Name in OperationName]: (input: Input<Name>, user: User) => Answer<Name> | Promise<Answer<Name>> }

/** Implements the operations of the contract. `user` is the owner of the app token, for operations that need one. */
export function createApi(data: CloudData, tokens: Tokens, accounts: Accounts, packs: SupportPacks): Handlers {
  return {
    async logIn({ body }) {
      const given = body.data.attributes
      const user =
        'refresh_token' in given
          ? tokens.findUserByRefreshToken(text(given.refresh_token, 'refresh_token'))
          : await accounts.signIn(text(given.email, 'email'), text(given.password, 'password'))
      if (!user) throw new Refusal(401, ErrorCode.invalidToken, 'Sign in again: the last time is too long ago')
      return { access_token: tokens.issue('app', user.id) }
    },
    getWebToken: (_, user) => ({
      access_token: tokens.issue('web', user.id),
      refresh_token: tokens.issueRefreshToken(user.id),
    }),
    getAccounts: (_, user) => ({
      data: [
        {
          type: 'accounts',
          id: user.accountId,
          attributes: { product: { id: 'tessary', name: 'tessary', status: 'active' } },
        },
      ],
    }),
    getUser: (_, user) => describe(user),
    updateUser({ body }, user) {
      const attributes = body.data.attributes
      if (PREFERENCES_ATTRIBUTE in attributes) {
        const preferences = attributes[PREFERENCES_ATTRIBUTE]
        data.savePreferences(user.id, preferences ? JSON.stringify(preferences) : null)
      }
      return describe(data.findUser(user.id)!)
    },
    registerDevice({ body }, user) {
      const device = body.data.attributes
      data.saveDevice(user.id, text(device['install-id'], 'install-id'), device['machine-id']?.toString() ?? null)
      return {}
    },
    requestPassword() {
      throw new Refusal(
        501,
        ErrorCode.noEmail,
        'No e-mail can be sent from this computer, so a password cannot be reset',
      )
    },
    getSupportPackUploadUrl: ({ query }) => ({
      data: { attributes: { 'upload-url': packs.createAddress(text(query.filename, 'filename')) } },
    }),
    hasCreatedShareLink: () => ({ data: { attributes: { has_created_share_link: false } } }),
  }
}

/** Signs users in and up, both for the application and for the account pages. */
export function createAccounts(data: CloudData) {
  const attempt = createAttempts()

  return {
    async signIn(email: string, password: string): Promise<User> {
      const address = normalise(email)
      const user = await attempt(address, async () => {
        const known = data.findUserByEmail(address)
        return (await isPassword(password, known?.password ?? noPassword())) ? known : undefined
      })
      if (user === 'too many')
        throw new Refusal(429, 'too-many', 'Too many attempts at once. Wait a moment, then try again.')
      if (!user)
        throw new Refusal(401, ErrorCode.invalidCredentials, 'The e-mail address or the password is not right.')
      return user
    },

    async signUp(given: { email: string; name: string; password: string }): Promise<User> {
      const email = normalise(given.email)
      if (!/^[^\s@]+@[^\s@]+$/.test(email) || email.length > 254)
        throw new Refusal(422, 'email', 'Enter an e-mail address, such as anna@example.com.')
      if (given.password.length < SHORTEST_PASSWORD)
        throw new Refusal(422, 'password', `Take a password of at least ${SHORTEST_PASSWORD} characters.`)
      const exists = new Refusal(
        409,
        ErrorCode.emailExists,
        'There is an account with this e-mail address. Sign in instead.',
      )
      if (data.findUserByEmail(email)) throw exists
      const name = given.name.trim().replace(/\s+/g, ' ').slice(0, 200)
      const user = data.addUser({ email, name, password: await hashPassword(given.password) })
      if (!user) throw exists
      return user
    },
  }
}
export const SHORTEST_PASSWORD = 8

function describe(user: User): Answer<'getUser'> {
  const [first, ...rest] = user.name.split(' ')
  return {
    data: {
      type: 'users',
      id: user.id,
      attributes: {
        email: user.email,
        ...(first && { 'f-name': first }),
        ...(rest.length && { 'l-name': rest.join(' ') }),
        'inserted-at': user.createdAt,
        [PREFERENCES_ATTRIBUTE]: user.preferences && JSON.parse(user.preferences),
      },
    },
  }
}

const normalise = (email: string) => email.trim().toLowerCase()

function text(value: unknown, name: string): string {
  if (typeof value !== 'string' || !value) throw new Refusal(400, 'missing', `"${name}" is missing`)
  return value
}
