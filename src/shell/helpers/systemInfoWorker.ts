// Asks the system about itself, which can take a second.
import * as system from 'systeminformation'

export interface SystemInfoReply {
  event: string
  info?: unknown
  error?: Error
}

process.on('disconnect', () => process.exit())
process.on('message', async (event: string) => {
  const answer = (reply: Omit<SystemInfoReply, 'event'>) => process.send!({ event, ...reply })
  try {
    const ask = Object.hasOwn(system, event) && (system as unknown as Record<string, unknown>)[event]
    if (typeof ask !== 'function') throw new Error(`The system tells nothing about "${event}"`)
    answer({ info: await ask() })
  } catch (error) {
    answer({ error: error as Error })
  }
})
