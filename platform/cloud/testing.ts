import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { UsageEvent } from './contract.ts'

export { type Switches, setSwitches } from './switches.ts'

/** The events that the application has sent so far, in their order, while the cloud runs or after it. */
export function readEvents(dataFolder: string): UsageEvent[] {
  const db = new DatabaseSync(join(dataFolder, 'cloud.db'), { readOnly: true })
  const rows = db.prepare('SELECT event FROM events ORDER BY place').all() as { event: string }[]
  db.close()
  return rows.map(row => JSON.parse(row.event))
}
