import { ErrorCode } from '../../../platform/cloud/contract.ts'
import type { MessageId } from '../../ui/locales/messages.ts'
import { offlineResult, type RequestError } from '../engine/result.ts'

/** A problem with the account. The sign-in form shows its message. */
export interface CloudError {
  /** The cloud's code for the problem. */
  code: string | null
  message: MessageId
}

const messages: Record<string, MessageId> = {
  'bb.account.103': 'auth.login.error.noBetaAccess',
  'bb.user.101': 'auth.login.error.emailExists',
  'cg.common.104': 'auth.login.error.invalidCredentials',
  'cg.common.101': 'auth.login.error.emailAvailableButError',
  'internal-orvelle': 'auth.login.error.internalOnly',
}

/** Returns the message that says why no link for a new password was sent. */
export const resetProblem = ({ data }: RequestError): MessageId & `auth.resetPassword.${string}` =>
  codesOf(data).includes(ErrorCode.noEmail) ? 'auth.resetPassword.toast.unavailable' : 'auth.resetPassword.toast.failed'

/** Describes a failed request, or a refusal of our own that has only a code. */
export function normalizeCloudErrors(error: RequestError | { code: string }): CloudError[] {
  if ('code' in error) return [describe(error.code)]
  if (error.data === offlineResult.error.data) return [{ code: null, message: 'auth.login.error.noInternetSignIn' }]
  const codes = codesOf(error.data)
  return codes.length ? codes.map(describe) : [describe()]
}

/** Describes why the user's record could not be read. */
export function describeUserError(error: RequestError): string {
  const { code } = Object(Object(error.data).error) as { code?: number }
  if (code === 1)
    return 'We don’t have a record of this email. Make sure this is the email address you registered with.'
  if (code === 2) return 'Your account is locked, please contact support'
  return 'Something went wrong, please try again later'
}

function codesOf(data: unknown): (string | undefined)[] {
  const { errors } = Object(data) as { errors?: { code?: string }[] }
  return Array.isArray(errors) ? errors.map(({ code }) => code) : []
}

const describe = (code?: string): CloudError => ({
  code: code ?? null,
  message: (code && Object.hasOwn(messages, code) && messages[code]) || 'auth.login.error.unknown',
})
