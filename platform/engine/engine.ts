import { Database } from './database.ts'
import { Events } from './events.ts'
import type { Options } from './options.ts'
import { Previews } from './previews.ts'
import { Projects } from './projects.ts'
import { Scans } from './scan/scans.ts'
import { Workshop } from './scan/workshop.ts'

/** All that the answers to the page's requests work with. */
export interface Engine {
  options: Options
  database: Database
  events: Events
  projects: Projects
  previews: Previews
  workshop: Workshop
  scans: Scans
}

export function createEngine(options: Options): Engine {
  const database = new Database(options.database)
  const events = new Events()
  const projects = new Projects(database, events)
  const previews = new Previews(options.cachePath)
  const workshop = new Workshop()
  const scans = new Scans({ database, events, projects, previews, workshop })
  return { options, database, events, projects, previews, workshop, scans }
}
