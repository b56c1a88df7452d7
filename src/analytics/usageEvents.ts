import { dequal } from 'dequal/lite'
import type { UsageEvent } from '../../platform/cloud/contract.ts'
import { type AnalyticsQueue, analytics, type BuiltEvent } from '../core/analytics.ts'
import { debugSwitches } from '../core/debugSwitches.ts'
import { isInHouseBuild } from '../core/platform.ts'
import { selectAnalyticsContext } from './context.ts'
import { type MachineDescription, numbersOf } from './machine.ts'
import type { QueuedCommand } from './queue/storage.ts'
import { shortened } from './shortened.ts'

/** After this time, the context is sent again with the next event. */
const CONTEXT_HOLDS_MS = 120_000

interface Ways {
  /** Keeps a command until the cloud has it. */
  queue(command: QueuedCommand): void
  /** Sends a command at once. Returns false when there is no connection. */
  sendNow(command: QueuedCommand): boolean
}

/**
 * Turns events into what the cloud accepts: with their time, their number in the run and their user. Whenever the
 * circumstances have changed, a description of them goes first.
 */
export class UsageEvents implements AnalyticsQueue {
  /** The signed-in user. */
  user: Pick<UsageEvent, 'user_id' | 'account_id'> = {}
  #ways: Ways
  #installId: string
  #sequence = 0
  #context: ReturnType<typeof selectAnalyticsContext> | undefined
  #contextToldAt = 0

  constructor(installId: string, ways: Ways) {
    this.#installId = installId
    this.#ways = ways
  }

  publishEvent({ topic, data, vsn = 4, optimistic }: BuiltEvent, route: string): void {
    this.#sendMetaIfChanged()
    const { runId, quorrinVersion } = tessaryApi.environment
    const event: UsageEvent = {
      id: crypto.randomUUID(),
      topic,
      data: {
        ...shortened(data ?? {}),
        log_sequence: ++this.#sequence,
        ms_since_app_start: Math.round(performance.now()),
        machine_datetime: new Date().toISOString(),
        run_id: runId,
        install_id: this.#installId,
        app_version_number: tessaryApi.app.version,
        quorrin_version_number: quorrinVersion,
        current_route: route,
      },
      occurred_at: Date.now(),
      vsn,
      ...this.user,
    }
    const command = { cmd: 'publish_event', event } as const
    print(command)
    if (!optimistic || !this.#ways.sendNow(command)) this.#ways.queue(command)
  }

  /**
   * Sends the context if it has changed. It is computed only when an event is about to be sent, because most changes of
   * the store are never reported.
   */
  #sendMetaIfChanged(): void {
    const context = selectAnalyticsContext(analytics.getState!())
    const isKnown = dequal(context, this.#context) && performance.now() - this.#contextToldAt < CONTEXT_HOLDS_MS
    if (isKnown) return
    this.#context = context
    this.#contextToldAt = performance.now()
    const value = { ...context, app: { ...describeApplication(this.#installId), ...context.app } }
    const command = { cmd: 'set_meta', key: '', value } as const
    print(command)
    this.#ways.queue(command)
  }
}

/** Adds the machine to a context, which may have been stored before the machine was described. */
export function withMachine(command: QueuedCommand, machine: MachineDescription): QueuedCommand {
  if (command.cmd !== 'set_meta' || 'system' in command.value) return command
  const { app } = command.value as { app?: object }
  return { ...command, value: { ...command.value, app: { ...machine.app, ...app }, system: machine.system } }
}

function describeApplication(installId: string) {
  const { prototypeName, environment, app } = tessaryApi
  const version = app.version ?? ''
  return {
    name: 'tessary',
    version_number: version,
    version_number_array: numbersOf(version),
    version_channel: environment.bundleId.endsWith('.dev') ? 'dev_runtime' : isInHouseBuild() ? 'internal' : 'stable',
    run_id: environment.runId,
    install_id: installId,
    ...(prototypeName && { prototype_name: prototypeName }),
  }
}

/** Prints events for developers. */
function print(command: QueuedCommand): void {
  if (!isInHouseBuild() && !debugSwitches.logEvents.get()) return
  if (command.cmd === 'set_meta') return void (isInHouseBuild() && console.info('set_meta', command.value))
  const { topic, data } = command.event
  const isAboutFocus = topic === 'tessary_window_focused' || topic === 'tessary_window_blurred'
  if (isInHouseBuild() || !isAboutFocus) console.info(topic, data)
}
