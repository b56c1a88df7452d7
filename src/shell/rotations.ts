import { quorrinPort, quorrinSecret } from './environment.ts'
import { mainMessages } from './messages.ts'

const rotations = new Map<string, number>()

/** Remembers the orientation code of a picture from the engine, keyed by the path of its address. */
export function cacheImageRotations({ url, responseHeaders }: { url: string; responseHeaders: Headers }): void {
  const code = Number.parseInt(responseHeaders.get('rotation') ?? '', 10)
  if (!Number.isNaN(code)) rotations.set(new URL(url).pathname, code)
}

/**
 * Asks the engine for a picture's orientation code each time, because the photographer may have turned it. Pictures go
 * straight from the engine to the page, so this process does not see their codes. While the engine is away, its last
 * answer counts.
 */
export async function getImageRotation(address: string): Promise<number | undefined> {
  const { pathname: given, search } = new URL(address, 'http://localhost')
  const pathname = given.startsWith(`/${quorrinSecret}/`) ? given : `/${quorrinSecret}${given}`
  const url = `http://127.0.0.1:${quorrinPort}${pathname}${search}`
  const response = await fetch(url).catch(() => undefined)
  if (response?.ok) cacheImageRotations({ url, responseHeaders: response.headers })
  await response?.body?.cancel()
  return rotations.get(pathname)
}

export function initImageRotations(): void {
  mainMessages.handle('get-image-rotation', getImageRotation)
}
