/** Keeps the last good answers to the requests of the start, so that the application can start without a network. */
const PREFIX = 'axios-stack/'

export const isCachedPath = (path: string): boolean => /^(\/accounts|\/user|\/user\/rollout\/.+)$/.test(path)

export interface CloudAnswer {
  /** The HTTP status, or 0 when no answer came. `statusText` then says "OFFLINE" or "TIMEOUT". */
  status: number
  statusText: string
  headers: Record<string, string>
  data: unknown
}

export const cloudResponseCache = {
  read(path: string): CloudAnswer | undefined {
    try {
      return JSON.parse(localStorage.getItem(keyOf(path)) ?? 'null') ?? undefined
    } catch {
      return undefined // a damaged answer counts as none
    }
  },
  write(path: string, answer: CloudAnswer): void {
    try {
      localStorage.setItem(keyOf(path), JSON.stringify(answer))
    } catch {
      localStorage.removeItem(keyOf(path)) // without space, no answer is better than an old one
    }
  },
}

export function clearCloudResponseCache(): void {
  for (const key of Object.keys(localStorage)) if (key.startsWith(PREFIX)) localStorage.removeItem(key)
}

/** Encodes the path as base64url: "/user" gives "L3VzZXI". */
const keyOf = (path: string) => PREFIX + btoa(path).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
