/** The last good answers to what the application needs to start; they let it start without a network. */
const PREFIX = 'axios-stack/'

export const isCachedPath = (path: string): boolean => /^(\/accounts|\/user|\/user\/rollout\/.+)$/.test(path)

export interface CloudAnswer {
  /** 0: no answer came; `statusText` says "OFFLINE" or "TIMEOUT". */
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
      return undefined // as if nothing were stored
    }
  },
  write(path: string, answer: CloudAnswer): void {
    try {
      localStorage.setItem(keyOf(path), JSON.stringify(answer))
    } catch {
      localStorage.removeItem(keyOf(path)) // no room: rather none than an old one
    }
  },
}

export function clearCloudResponseCache(): void {
  for (const key of Object.keys(localStorage)) if (key.startsWith(PREFIX)) localStorage.removeItem(key)
}

/** The path in base64url; "/user" gives "L3VzZXI". */
const keyOf = (path: string) => PREFIX + btoa(path).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
