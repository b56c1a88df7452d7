import type { FlagUsage, Toggle } from '../../../platform/cloud/contract.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { persistedList } from '../../core/persistedValue.ts'
import { cloudAddress } from '../cloud/address.ts'

const APPLICATION = 'OrvelleTessary'
const REFRESH_EVERY_MS = 60_000
const TIMEOUT_MS = 15_000

/** The user and machine that the flags are for. */
export interface FlagContext {
  userId?: string
  properties: Record<string, string>
}
interface FlagAnswer {
  toggles: readonly Toggle[]
  /** Whether the first answer has arrived. */
  isReady: boolean
  /** The error of the last request, if it failed. */
  error: Error | null
}

const lastToggles = persistedList<Toggle>('feature-flags')

/** Keeps the flags of the signed-in user, and notifies subscribers of every change. */
class FeatureFlagClient extends ExternalStore<FlagAnswer> {
  private answer: FlagAnswer = { toggles: [], isReady: false, error: null }
  context: FlagContext = { properties: {} }
  private asked = 0
  private timer: ReturnType<typeof setInterval> | undefined

  getSnapshot = (): FlagAnswer => this.answer

  /**
   * Starts with the flags of the last run until the first answer arrives, so that the photographer's features are there
   * at once.
   */
  start(context: FlagContext): void {
    this.context = context
    this.answer = { ...this.answer, toggles: lastToggles.get() }
    this.notifySubscribers()
    this.stop()
    this.timer = setInterval(() => this.refresh(), REFRESH_EVERY_MS)
    void this.refresh()
  }
  stop(): void {
    clearInterval(this.timer)
  }
  updateContext(context: FlagContext): Promise<void> {
    this.context = context
    return this.refresh()
  }

  /** Requests the flags again. It never throws: a failure is part of the answer, and the flags stay as they were. */
  async refresh(): Promise<void> {
    const turn = ++this.asked
    let answer: FlagAnswer
    try {
      const response = await ask(`?${describe(this.context)}`)
      const { toggles } = (await response.json()) as { toggles: Toggle[] }
      answer = { toggles, isReady: true, error: null }
    } catch (error) {
      answer = { ...this.answer, error: error as Error }
    }
    if (turn !== this.asked) return // a later request has the newer answer
    const former = this.answer
    this.answer = this.stabiliseSnapshot(answer)
    if (this.answer === former) return
    if (!answer.error) lastToggles.set([...answer.toggles])
    this.notifySubscribers()
  }

  async reportUsage(toggles: FlagUsage['toggles']): Promise<void> {
    const usage: FlagUsage = { appName: APPLICATION, toggles }
    await ask('/client/metrics', { method: 'POST', body: JSON.stringify(usage) })
  }
}

export const featureFlagClient = new FeatureFlagClient()

async function ask(path: string, request: RequestInit = {}): Promise<Response> {
  const response = await fetch(cloudAddress('featureFlagsUrl') + path, {
    headers: { Authorization: cloudAddress('featureFlagsKey'), 'Content-Type': 'application/json' },
    signal: AbortSignal.timeout(TIMEOUT_MS),
    ...request,
  })
  if (!response.ok) throw new Error(`The flag service answered ${response.status}`)
  return response
}

function describe({ userId, properties }: FlagContext): URLSearchParams {
  const query = new URLSearchParams({ appName: APPLICATION, ...(userId && { userId }) })
  for (const [name, value] of Object.entries(properties)) query.set(`properties[${name}]`, value)
  return query
}
