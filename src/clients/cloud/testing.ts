import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { cloudAddresses } from '../../../platform/cloud/contract.ts'
import { startCloud } from '../../../platform/cloud/start.ts'
import { createAccount, type Switches, setSwitches, signUpForLink } from '../../../platform/cloud/testing.ts'

/**
 * Starts a real cloud, and makes this process look like a page that knows it. Import modules that use the cloud only
 * afterwards, since some read its address at once.
 */
export async function startCloudForPage() {
  const dataFolder = mkdtempSync(join(tmpdir(), 'cloud-'))
  const { address, end } = await startCloud({ dataFolder, version: '1.0.0', log() {} })
  const log: unknown[] = []
  const listeners: [channel: string, listener: (event: object, ...args: unknown[]) => void][] = []
  const page = {
    localStorage: new MemoryStorage(),
    sessionStorage: new MemoryStorage(),
    tessaryApi: {
      app: { version: '1.0.0' },
      environment: { ...cloudAddresses(address), bundleId: 'com.orvelle.tessary', quorrinPort: 0 },
      log: { info: (...line: unknown[]) => log.push(line), warn() {}, error() {} },
      messages: { on: (...listener: (typeof listeners)[number]) => listeners.push(listener), send() {} },
      getInstallId: async () => 'install',
      prototypeName: '',
      runManager: { notifyVersionHasRun: async () => {} },
      secrets: { protect: async (text: string) => btoa(text), unprotect: async (text: string) => atob(text) },
      systemInfoHelper: { systemInfo: { system: async () => ({ serial: 'serial' }) } },
    },
  }
  Object.assign(globalThis, { window: globalThis }, page)
  AbortSignal.timeout = () => new AbortController().signal // a busy machine may take longer than the page would wait
  return {
    log,
    dataFolder,
    signUpForLink: (fields: { email: string; password: string }) => signUpForLink(address, fields),
    signUp: (fields: { email: string; password: string }) => createAccount(address, fields),
    /** Sends a message as the main process would. */
    sendFromMain(channel: string, ...args: unknown[]) {
      for (const [subscribed, listener] of listeners) if (subscribed === channel) listener({}, ...args)
    },
    trouble: (switches: Switches) => setSwitches(dataFolder, switches),
    async end() {
      await end()
      rmSync(dataFolder, { recursive: true })
    },
  }
}

class MemoryStorage {
  [key: string]: unknown
  getItem(key: string): unknown {
    return Object.hasOwn(this, key) ? this[key] : null
  }
  setItem(key: string, text: string): void {
    this[key] = text
  }
  removeItem(key: string): void {
    delete this[key]
  }
}
