import { log } from '../../core/log.ts'

const PROTECTED = 'protected:'

/**
 * Keeps texts that can be read at once, but are never readable on the disk. They are stored encrypted, with a key that
 * the system keeps for the user.
 */
export function encryptedTexts<Name extends string>(keys: Record<Name, string>) {
  const names = Object.keys(keys) as Name[]
  const texts: { [N in Name]?: string } = {}

  async function store(name: Name): Promise<void> {
    const text = texts[name]
    try {
      const kept = text && PROTECTED + (await tessaryApi.secrets.protect(text))
      if (texts[name] !== text) return // a later change stores its own text
      if (kept) localStorage.setItem(keys[name], kept)
      else localStorage.removeItem(keys[name])
    } catch (error) {
      log.error('The sign-in is not kept for the next start', String(error))
    }
  }

  return {
    /** Reads what earlier runs have stored. Earlier versions stored readable texts, which are now encrypted. */
    async load(): Promise<void> {
      for (const name of names) {
        const kept = localStorage.getItem(keys[name])
        if (!kept) continue
        const isReadable = !kept.startsWith(PROTECTED)
        texts[name] = isReadable ? kept : await tessaryApi.secrets.unprotect(kept.slice(PROTECTED.length))
        if (isReadable) await store(name)
      }
    },
    get: (name: Name): string | null => texts[name] ?? null,
    set(name: Name, text: string): void {
      texts[name] = text
      void store(name)
    },
    clear(): void {
      for (const name of names) {
        delete texts[name]
        localStorage.removeItem(keys[name])
      }
    },
  }
}
