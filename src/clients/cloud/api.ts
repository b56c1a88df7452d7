import { PREFERENCES_ATTRIBUTE } from '../../../platform/cloud/contract.ts'
import { requestCloud } from './request.ts'

/** Requests to the account service. Failures are returned, not thrown: see `RequestResult`. */
export const cloudApi = {
  getAccounts: () => requestCloud('getAccounts', {}),
  getLoggedInUser: () => requestCloud('getUser', {}),
  getUserOf: (appToken: string) => requestCloud('getUser', {}, { token: appToken }),

  login: (attributes: { email: string; password: string }) => requestCloud('logIn', userBody(attributes)),
  refreshToken: (refreshToken: string) => requestCloud('logIn', userBody({ refresh_token: refreshToken })),
  /**
   * Exchanges the app token for a web token. A refused app token is not renewed here: this is the last step of renewing
   * it, which would wait for itself.
   */
  swapTessaryTokenForWebToken: (appToken: string) => requestCloud('getWebToken', {}, { token: appToken }),
  resetPassword: (attributes: { email: string }) => requestCloud('requestPassword', userBody(attributes)),

  /** Replaces all preferences of the user. */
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
