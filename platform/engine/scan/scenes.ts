import { SceneFinder, SceneNames } from '../pictures/groups.ts'
import { asScene } from '../records/images.ts'
import { closedEyesPenaltyOf } from '../records/settings.ts'
import type { SceneRow } from './grouping.ts'
import { inSlices, type Scan } from './stage.ts'

/** Keeps the verdicts of scenes, and tells them. */
export async function keepScenes({ engine, signal }: Scan, rows: SceneRow[]): Promise<void> {
  const { database, events } = engine
  await inSlices(rows, signal, slice => {
    database.note(() => {
      for (const { id, scene, score } of slice)
        database.run('update images set scene = ?, score = ? where id = ?', scene, score, id)
    })
    events.send('scene_ready', { data: slice.flatMap(row => asScene(row) ?? []) })
  })
}

export interface ScenesAhead {
  /** An image has been looked at. */
  see(image: string): void
  /** What is left to be looked at of the scene of an image. */
  unseenBeside(image: string): Iterable<string>
  /** Resolves when all that was whole is told. */
  end(): Promise<void>
}

/** While images are looked at: ranks each scene as soon as all of it has been, and tells it. */
export async function rankAhead(scan: Scan, unseen: ReadonlySet<string>): Promise<ScenesAhead> {
  const { engine, project, signal } = scan
  const { database, settings, workshop } = engine
  const place = { database: database.file, project: project.id }
  const images = await workshop.beside('imagesByCapture', place)
  signal.throwIfAborted()
  const finder = new SceneFinder(
    images
      .filter(({ id, hash }) => hash || unseen.has(id))
      .map(({ id, capturedAt, hash }) => ({
        id,
        capturedAt,
        findings: hash && !unseen.has(id) ? { hash } : undefined,
      })),
  )
  const names = new SceneNames(images)
  const whole: { name: string; images: string[] }[] = []
  let ranked = Promise.resolve()
  const rank = async () => {
    const scenes = whole.splice(0) // some may have come while others were ranked
    if (!scenes.length || signal.aborted) return
    const tuning = { closedEyesPenalty: closedEyesPenaltyOf(settings) }
    await keepScenes(scan, await workshop.beside('rankScenes', { ...place, scenes, ...tuning }))
  }
  const add = (scenes: string[][]) => {
    if (!scenes.length) return
    for (const images of scenes) whole.push({ name: names.nameFor(images), images })
    ranked = ranked.then(rank).catch(error => {
      if (!signal.aborted) console.error('Some scenes come with the last photographs:', error)
    })
  }
  const untold = new Set(images.filter(({ scene }) => !scene).map(({ id }) => id))
  add(finder.whole().filter(scene => scene.some(id => untold.has(id))))
  return {
    see(id) {
      const found = database.get<{ hash: string | null }>(
        `select findings ->> '$.hash' as hash from images where id = ? and gone = 0`,
        id,
      )
      add(finder.see(id, found?.hash ? { hash: found.hash } : undefined))
    },
    unseenBeside: id => finder.unseenBeside(id),
    end: () => ranked,
  }
}
