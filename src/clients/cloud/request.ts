/*
 * Sends the operations of the cloud contract and turns network failures into results. An attempt
 * by send yields a CloudAnswer, with status 0 if nothing came back, so the later steps for
 * renewal, cache and result can decide by status alone. The session is noted at the start and
 * compared after each wait, because the user may change in between.
 */
import {
  type Answer,
  DEPRECATED_VERSION_HEADER,
  type Input,
  type OperationName,
  operations,
} from '../../../platform/cloud/contract.ts'
import { offlineResult, type RequestResult } from '../engine/result.ts'
import { cloudAddress } from './address.ts'
import { type CloudAnswer, cloudResponseCache, isCachedPath } from './cache.ts'
import { markVersionDeprecated } from './deprecation.ts'
import { logFailedRequest } from './failedRequestLog.ts'
import { cloudSession } from './session.ts'

interface Parts {
  params?: Record<string, string>
  query?: Record<string, string>
  body?: object
}

/** `isRecalled`: the cloud did not answer, and an earlier answer stands in. */
type CloudResult<T> = RequestResult<T> & { isRecalled?: boolean }

const TIMEOUT_MS = 15_000

/**
 * Sends a request to the cloud. A refused token is renewed once and the request sent again, unless `token` was given.
 * When the cloud is away, late or failing, its last good answer is used, if one is kept. A request of a user who has
 * signed out meanwhile fails without a status.
 */
export async function requestCloud<Name extends OperationName>(
  name: Name,
  input: Input<Name>,
  { token: given }: { token?: string } = {},
): Promise<CloudResult<Answer<Name>>> {
  const parts = input as Parts
  const { signedIn, method, path } = operations[name]
  const { session } = cloudSession
  // Operations that need no sign-in pass in any case, as their answers do not depend on the user.
  const isSameSession = () => !signedIn || cloudSession.session === session
  const token = given ?? cloudSession.getToken()
  let answer = await send(name, parts, token)
  if (signedIn && !given && answer.status === 401 && isSameSession()) {
    // If the token has already changed during the send, another request has renewed it, and a
    // second renewal would be wasted.
    const renewal = cloudSession.getToken() === token ? await cloudSession.renewTokens() : 'renewed'
    // The 401 is dropped here, since it may only mean an expired token. Status 0 lets the cache
    // step in below and does not look like a refusal.
    if (renewal === 'unanswered') answer = noAnswer
    else if (isSameSession() && cloudSession.getToken() !== token)
      answer = await send(name, parts, cloudSession.getToken())
  }
  // This must come before the cache is written, or the answer for the former user could be kept
  // for the next one.
  if (!isSameSession()) return { error: { data: 'SIGNED_OUT' } }

  if (!signedIn && !isGood(answer)) logFailedRequest(path, parts.body, answer)
  if (isGood(answer) && answer.headers[DEPRECATED_VERSION_HEADER] === 'true') markVersionDeprecated()
  let isRecalled = false
  // An answer to a given token may belong to someone other than the signed-in user, so it stays
  // out of the cache.
  if (method === 'GET' && !given && isCachedPath(path)) {
    if (isGood(answer)) cloudResponseCache.write(path, answer)
    else if (!answer.status || answer.status >= 500) {
      const former = cloudResponseCache.read(path)
      isRecalled = !!former
      answer = former ?? answer
    }
  }
  // After a recall these are the values of the kept answer, which was good when stored. A timeout
  // with nothing kept ends as { status: 503, data: 'TIMEOUT' }.
  const { status, statusText, data } = answer
  return isGood(answer)
    ? { data: data as Answer<Name>, ...(isRecalled && { isRecalled }) }
    : { error: { status: status || 503, data: data ?? statusText } }
}

const noAnswer: CloudAnswer = { status: 0, statusText: offlineResult.error.data, headers: {}, data: undefined }
const isGood = ({ status }: CloudAnswer) => status >= 200 && status < 300

async function send(name: OperationName, parts: Parts, token: string | null): Promise<CloudAnswer> {
  const { method, path, version, signedIn } = operations[name]
  const { params = {}, query, body } = parts
  // Encoding keeps a value within its path segment: 'a/b' becomes 'a%2Fb'. A missing parameter
  // becomes empty text.
  const address = path.replace(/:(\w+)/g, (_, param: string) => encodeURIComponent(params[param] ?? ''))
  try {
    const response = await fetch(
      `${cloudAddress('coreGatewayApiUrl')}${address}${query ? `?${new URLSearchParams(query)}` : ''}`,
      {
        method,
        headers: {
          'Content-Type': 'application/vnd.api+json',
          accept: `application/vnd.api.v${version}+json`,
          ...(signedIn && { Authorization: `Bearer ${token}` }),
        },
        body: body && JSON.stringify(body),
        signal: AbortSignal.timeout(TIMEOUT_MS),
      },
    )
    const { status, statusText, headers } = response
    // The body is read inside the try, so a connection that breaks halfway also counts as no
    // answer.
    return { status, statusText, headers: Object.fromEntries(headers), data: parse(await response.text()) }
  } catch (error) {
    return (error as Error).name === 'TimeoutError' ? { ...noAnswer, statusText: 'TIMEOUT' } : noAnswer
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    // Text that is not JSON is kept as it is. An empty body becomes undefined, so that an error
    // falls back on statusText.
    return text || undefined
  }
}
