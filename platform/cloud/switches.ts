import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { OperationName } from './contract.ts'
import { followJsonFile } from './jsonFile.ts'

/** Troubles that tests make while the cloud runs. Without the file there are none. */
export interface Switches {
  /** Every answer comes so much later. */
  delayMs?: number
  /** These operations answer nothing but this status. */
  status?: { [Name in OperationName]?: number }
  /** Usage events of this topic are refused. */
  refusedTopic?: string
  /** Every connection breaks, as without a network. */
  unreachable?: boolean
  /** New tokens are good for so long; 0: they expire at once. */
  tokenLifetimeSeconds?: number
  /** The application is told that its version must no longer be used. */
  deprecatedVersion?: boolean
}

const FILE = 'test-switches.json'

export const followSwitches = (dataFolder: string) => followJsonFile<Switches>(join(dataFolder, FILE), {})

export function setSwitches(dataFolder: string, switches: Switches): void {
  writeFileSync(join(dataFolder, FILE), JSON.stringify(switches))
}
