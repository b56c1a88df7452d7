import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { OperationName } from './contract.ts'
import { followJsonFile } from './jsonFile.ts'

/** Problems that tests can cause while the cloud runs. Without the file, there are none. */
export interface Switches {
  /** Delays every answer by this time. */
  delayMs?: number
  /** These operations answer only with this status. */
  status?: { [Name in OperationName]?: number }
  /** Refuses usage events of this topic. */
  refusedTopic?: string
  /** Breaks every connection, as without a network. */
  unreachable?: boolean
  /** The lifetime of new tokens. With 0, they expire at once. */
  tokenLifetimeSeconds?: number
  /** Tells the application that its version must no longer be used. */
  deprecatedVersion?: boolean
}

const FILE = 'test-switches.json'

export const followSwitches = (dataFolder: string) => followJsonFile<Switches>(join(dataFolder, FILE), {})

export function setSwitches(dataFolder: string, switches: Switches): void {
  writeFileSync(join(dataFolder, FILE), JSON.stringify(switches))
}
