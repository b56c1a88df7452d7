import {
  type Answer,
  DEPRECATED_VERSION_HEADER,
  type Input,
  type OperationName,
  operations,
} from '../../../platform/cloud/contract.ts'
import { offlineResult, type RequestResult } from '../engine/result.ts'
import { authTokenStore } from '../signIn/tokens.ts'
import { cloudAddress } from './address.ts'
import { type CloudAnswer, cloudResponseCache, isCachedPath } from './cache.ts'
import { markVersionDeprecated } from './deprecation.ts'
import { logFailedRequest } from './failedRequestLog.ts'

interface Parts {
  params?: Record<string, string>
  query?: Record<string, string>
  body?: object
}

const TIMEOUT_MS = 15_000

/**
 * Asks the cloud. A refused token is renewed once and the request sent again, unless `renew` is false; a cloud that is
 * away, late or failing is answered for by the last good answer, where one is kept.
 */
export async function requestCloud<Name extends OperationName>(
  name: Name,
  input: Input<Name>,
  { renew = true } = {},
): Promise<RequestResult<Answer<Name>>> {
  const parts = input as Parts
  const { signedIn, method, path } = operations[name]
  const token = authTokenStore.getToken()
  let answer = await send(name, parts, token)
  if (signedIn && renew && answer.status === 401) {
    const newer = authTokenStore.getToken()
    const isRenewed = (newer && newer !== token) || (await authTokenStore.refreshTokens())
    if (isRenewed) answer = await send(name, parts, authTokenStore.getToken())
  }

  if (!signedIn && !isGood(answer)) logFailedRequest(path, parts.body, answer)
  if (!signedIn && isGood(answer) && answer.headers[DEPRECATED_VERSION_HEADER] === 'true') markVersionDeprecated()
  if (method === 'GET' && isCachedPath(path)) {
    if (isGood(answer)) cloudResponseCache.write(path, answer)
    else if (!answer.status || answer.status >= 500) answer = cloudResponseCache.read(path) ?? answer
  }
  const { status, statusText, data } = answer
  return isGood(answer)
    ? { data: data as Answer<Name> }
    : { error: { status: status || 503, data: data ?? statusText } }
}

const isGood = ({ status }: CloudAnswer) => status >= 200 && status < 300

async function send(name: OperationName, parts: Parts, token: string | null): Promise<CloudAnswer> {
  const { method, path, version, signedIn } = operations[name]
  const { params = {}, query, body } = parts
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
    return { status, statusText, headers: Object.fromEntries(headers), data: parse(await response.text()) }
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError'
    return { status: 0, statusText: isLate ? 'TIMEOUT' : offlineResult.error.data, headers: {}, data: undefined }
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text || undefined
  }
}
