import { Analytics } from './analytics.ts'
import { Database } from './database.ts'
import { Drives } from './drives.ts'
import { Duplicates } from './duplicates.ts'
import { Events } from './events.ts'
import { resumePlans } from './files/resume.ts'
import type { Options } from './options.ts'
import { Previews } from './previews.ts'
import { Projects } from './projects.ts'
import { Scans } from './scan/scans.ts'
import type { Tools } from './scan/stage.ts'
import { Workshop } from './scan/workshop.ts'
import { Settings } from './settings.ts'

/** All that the answers to the page's requests work with. */
export interface Engine extends Tools {
  scans: Scans
}

const MANY_CHANGES = 200

export async function createEngine(options: Options): Promise<Engine> {
  const database = new Database(options.database)
  const events = new Events()
  const workshop = new Workshop()
  const tools: Tools = {
    analytics: new Analytics(),
    database,
    drives: new Drives(events, workshop),
    duplicates: new Duplicates(database, events),
    events,
    previews: new Previews(options),
    projects: new Projects(database, events),
    settings: new Settings(database),
    workshop,
  }
  setInterval(() => {
    if (database.untidy < MANY_CHANGES) return
    database.untidy = 0
    workshop.beside('tidy', database.file).catch(console.error)
  }, 5000)
  await resumePlans(tools)
  return { ...tools, scans: new Scans(tools) }
}
