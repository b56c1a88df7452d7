import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { answerImages } from '../platform/engine/answers/images.ts'
import type { MetadataPatch } from '../platform/engine/contract.ts'
import type { Engine } from '../platform/engine/engine.ts'
import { Events } from '../platform/engine/events.ts'
import { forgetImages } from '../platform/engine/files/deleting.ts'
import { readCaptureTimes } from '../platform/engine/pictures/read/captureTimes.ts'
import { findPhotographs } from '../platform/engine/prints/folder.ts'
import { Database } from '../platform/engine/records/database.ts'
import type { ImageRow } from '../platform/engine/records/images.ts'
import { Projects } from '../platform/engine/records/projects.ts'
import { changeFolder } from '../platform/engine/scan/changeFolder.ts'
import { discover, discoverMore } from '../platform/engine/scan/discover.ts'
import { readFiles } from '../platform/engine/scan/readFiles.ts'
import { folderContents } from '../platform/engine/scan/recognise.ts'
import { noteListed, readShots } from '../platform/engine/scan/shots.ts'
import { SideFiles } from '../platform/engine/sidecars/sideFiles.ts'
import { sideFileTasks } from '../platform/engine/sidecars/tasks.ts'

export type Shown = Pick<ImageRow, 'id' | 'path' | 'types' | 'rating' | 'hide'>
export const namesOf = ({ path, types }: Shown) => (JSON.parse(types) as string[]).map(type => `${path}.${type}`)

/**
 * The parts of the engine that read a shoot and keep its decisions, in the test's own process. They look at the folder only
 * when they are told to. The database and the folder `shoot` lie in `home`; what is there already is opened.
 */
export function openQuickEngine(home: string) {
  const folder = join(home, 'shoot')
  mkdirSync(folder, { recursive: true })
  const database = new Database(join(home, 'data.db'))
  const events = new Events()
  const projects = new Projects(database, events)
  const tasks = { findPhotographs, folderContents, noteListed, readCaptureTimes, readShots }
  const workshop = {
    beside: (task: keyof typeof tasks, given: never) => tasks[task](given),
    firstScreen() {},
  }
  const others = {
    previews: { async forget() {}, async forgetCover() {}, async forgetLarge() {} },
    duplicates: { leave() {} },
    scans: { regroup() {} },
  }
  const engine = { database, events, projects, workshop, ...others } as unknown as Engine
  const project = projects.list()[0] ?? projects.create(undefined, { name: '', path: folder }, {})
  const scan = { engine, project, signal: new AbortController().signal }
  const { bulkUpdateMetadata } = answerImages(engine)
  const sideFiles = new SideFiles(engine)
  const run = (task: keyof typeof sideFileTasks, ...args: never[]) =>
    (sideFileTasks[task] as (...args: never[]) => unknown)(...args)
  Object.assign(sideFiles.process, { run })

  const images = () =>
    database.all<Shown>(
      'select id, path, types, rating, hide from images where project = ? and gone = 0 order by path',
      project.id,
    )
  return {
    engine,
    folder,
    images,
    sideFiles,
    /** Looks at the folder by itself, or as when the photographer refreshes the shoot. */
    async look(isRefreshed: boolean): Promise<void> {
      if (isRefreshed) await discover(scan, 0)
      else await discoverMore(scan)
      await readFiles(scan)
    },
    /** Takes images off the list that the photographer has moved to another folder. */
    forget: (images: string[]) => forgetImages(engine, project, images),
    /** Chooses another folder for the shoot, as "Select Source Folder" does. */
    async choose(folder: string): Promise<void> {
      await changeFolder(engine, project, folder)
      await this.look(true)
    },
    /** Decides about the images that have these files, as the photographer does. */
    async decide(names: string[], attributes: MetadataPatch): Promise<void> {
      const data = images()
        .filter(image => namesOf(image).some(name => names.includes(name)))
        .map(({ id }) => ({ type: 'metadata' as const, id, attributes }))
      await bulkUpdateMetadata!({ params: { project: project.id }, body: { data } } as never, undefined as never)
    },
    close: () => database.close(),
  }
}
export type QuickEngine = ReturnType<typeof openQuickEngine>
