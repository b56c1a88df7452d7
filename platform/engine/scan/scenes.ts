import { SceneFinder, SceneNames } from '../pictures/groups.ts'
import type { FaceFindings } from '../pictures/types.ts'
import { asScene } from '../records/images.ts'
import { closedEyesPenaltyOf } from '../records/settings.ts'
import { inSlices } from '../turns.ts'
import { asFace, type FaceRow, type SceneRow } from './grouping.ts'
import type { Scan } from './stage.ts'

/** This many photographs are taken in a minute, even with a fast camera. */
const MOST_KNOWN = 1000

/** Saves the verdicts on scenes, and sends them to pages. */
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

/** Restarts the search for scenes, keyed by project, while its images are being analysed. */
const underWay = new Map<string, () => void>()

/** Finds the scenes of a project again, because capture times have changed, and sends them to pages. */
export const findScenesAnew = (project: string): void => underWay.get(project)?.()

/**
 * Ranks scenes while images are still being analysed, and sends each to pages as soon as it is complete. A scene is
 * complete when its beginning and end are certain and all images between them are analysed (see
 * `pictures/group/sceneFinder.ts`). Near-duplicates and people follow at the end of the scan. A scene keeps its id, and
 * is sent again only if a verdict in it has changed.
 */
export async function rankAhead(scan: Scan, todo: ReadonlySet<string>) {
  const { engine, project, signal } = scan
  const { database, settings, workshop } = engine
  const place = { database: database.file, project: project.id }
  const unseen = new Set(todo)
  /** Undefined while the images are being sorted. */
  let finder: SceneFinder | undefined
  let names: SceneNames
  const whole: { name: string; images: string[] }[] = []
  let ranked = Promise.resolve()

  const excuse = (error: unknown) => {
    if (!signal.aborted) console.error('Some scenes come with the last photographs:', error)
  }
  const rank = async () => {
    const scenes = whole.splice(0) // several may have become complete while others were ranked
    if (!scenes.length || signal.aborted) return
    const tuning = { closedEyesPenalty: closedEyesPenaltyOf(settings) }
    await keepScenes(scan, await workshop.beside('rankScenes', { ...place, scenes, ...tuning }))
  }
  const add = (scenes: string[][]) => {
    if (!scenes.length) return
    for (const images of scenes) whole.push({ name: names.nameFor(images), images })
    ranked = ranked.then(rank).catch(excuse)
  }
  /** The faces that were read last. Those of a burst are needed again and again. */
  const known = new Map<string, FaceFindings[]>()
  const readFaces = (id: string) => {
    const faces = database.all<FaceRow>('select * from faces where image = ? order by position', id).map(asFace)
    known.set(id, faces)
    if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!)
    return faces
  }
  const findingsOf = (id: string, hash: string) => ({
    hash,
    /** Read only when needed: if nothing else separates two scenes. */
    get faces() {
      return known.get(id) ?? readFaces(id)
    },
  })
  const see = (id: string, finder: SceneFinder) => {
    const found = database.get<{ hash: string | null }>(
      `select findings ->> '$.hash' as hash from images where id = ? and gone = 0`,
      id,
    )
    add(finder.see(id, found?.hash ? findingsOf(id, found.hash) : undefined))
  }

  let changes = 0
  const find = async () => {
    if (finder) return // one search is enough for several changes
    const before = changes
    await ranked
    const unseenBefore = new Set(unseen)
    const input = { ...place, unseen: unseenBefore, isAnew: changes > 0 }
    const { images, beginnings, told } = await workshop.beside('imagesByCapture', input)
    signal.throwIfAborted()
    if (before !== changes) return // another search follows
    const taken = images
      .filter(({ isTaken }) => isTaken)
      .map(image => ({ ...image, findings: image.hash ? findingsOf(image.id, image.hash) : undefined }))
    finder = new SceneFinder(taken, beginnings)
    names = new SceneNames(images)
    const scenes = finder.whole()
    if (changes) {
      // Incomplete scenes are sent, too. In their old form, they would mix photographs of different moments.
      const isWhole = new Set(scenes.flat())
      const begun = told.map(scene => scene.filter(id => !isWhole.has(id)))
      add([...scenes, ...begun.filter(({ length }) => length)])
    } else {
      const untold = new Set(images.filter(({ scene }) => !scene).map(({ id }) => id))
      add(scenes.filter(scene => scene.some(id => untold.has(id))))
    }
    for (const id of unseenBefore.difference(unseen)) see(id, finder)
  }

  let found = find()
  underWay.set(project.id, () => {
    changes++
    finder = undefined
    found = found.then(find).catch(excuse)
  })
  await found.catch(error => {
    underWay.delete(project.id)
    throw error
  })
  return {
    /** Says that an image has been analysed. */
    see(id: string): void {
      unseen.delete(id)
      if (finder) see(id, finder)
    },
    /** Returns the other images of the same scene that are not analysed yet. */
    unseenBeside: (id: string): Iterable<string> => finder?.unseenBeside(id) ?? [],
    /** Resolves when pages know all complete scenes. */
    async end(): Promise<void> {
      underWay.delete(project.id)
      await found
      await ranked
    },
  }
}
