import { Database } from './database.ts'
import { Drives } from './drives.ts'
import { Duplicates } from './duplicates.ts'
import { Events } from './events.ts'
import { resumeMoves } from './moves.ts'
import type { Options } from './options.ts'
import { Previews } from './previews.ts'
import { Projects } from './projects.ts'
import { Scans } from './scan/scans.ts'
import { Workshop } from './scan/workshop.ts'
import { Settings } from './settings.ts'

/** All that the answers to the page's requests work with. */
export interface Engine {
  database: Database
  drives: Drives
  duplicates: Duplicates
  events: Events
  previews: Previews
  projects: Projects
  scans: Scans
  settings: Settings
  workshop: Workshop
}

const MANY_CHANGES = 200

export async function createEngine(options: Options): Promise<Engine> {
  const database = new Database(options.database)
  await resumeMoves(database)
  const events = new Events()
  const projects = new Projects(database, events)
  const duplicates = new Duplicates(database, events)
  const previews = new Previews(options)
  const workshop = new Workshop()
  const settings = new Settings(database)
  setInterval(() => {
    if (database.untidy < MANY_CHANGES) return
    database.untidy = 0
    workshop.beside('tidy', database.file).catch(console.error)
  }, 5000)
  const scans = new Scans({ database, duplicates, events, previews, projects, settings, workshop })
  return {
    database,
    drives: new Drives(events, workshop),
    duplicates,
    events,
    previews,
    projects,
    scans,
    settings,
    workshop,
  }
}
