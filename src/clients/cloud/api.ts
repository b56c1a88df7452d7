import { PREFERENCES_ATTRIBUTE } from '../../../platform/cloud/contract.ts'
import { requestCloud } from './request.ts'

/** What the application asks of the account service. Failures are answers: see `RequestResult`. */
export const cloudApi = {
  getAccounts: () => requestCloud('getAccounts', {}),
  getLoggedInUser: () => requestCloud('getUser', {}),
  getUserOf: (appToken: string) => requestCloud('getUser', {}, { token: appToken }),

  login: (attributes: { email: string; password: string }) => requestCloud('logIn', userBody(attributes)),
  refreshToken: (refreshToken: string) => requestCloud('logIn', userBody({ refresh_token: refreshToken })),
  /**
   * Gives a web token for the app token. A refused app token is not renewed here: this is the last step of renewing it,
   * which would wait for itself.
   */
  swapTessaryTokenForWebToken: (appToken: string) => requestCloud('getWebToken', {}, { token: appToken }),
  resetPassword: (attributes: { email: string }) => requestCloud('requestPassword', userBody(attributes)),

  /** Replaces all of them. */
  patchUserPreferences: (id: string, settings: Record<string, unknown>) =>
    requestCloud('updateUser', {
      body: { data: { type: 'users', id, attributes: { [PREFERENCES_ATTRIBUTE]: settings } } },
    }),
  registerDevice: ({ machineId, installId }: { machineId?: string; installId: string }) =>
    requestCloud('registerDevice', {
      body: { data: { attributes: { 'machine-id': machineId, 'install-id': installId } } },
    }),
  getSupportPackUploadUrl: (filename: string) => requestCloud('getSupportPackUploadUrl', { query: { filename } }),
  hasCreatedShareLink: (product: string) => requestCloud('hasCreatedShareLink', { params: { product } }),
}

const userBody = <Attributes>(attributes: Attributes) => ({ body: { data: { type: 'users' as const, attributes } } })
