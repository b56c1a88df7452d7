/*
 * Builds a large photo project in memory, in the shapes that the engine would answer with. One
 * seeded source of random numbers feeds a loop that makes scene after scene: it first adds a
 * scene's images, then ranks them and may stack some. Ids are hashes of a kind and a number, so
 * that people, scenes and stacks can refer to images by id. Every draw moves the same source on,
 * so an added, removed or reordered draw changes all that comes after it.
 */
import { createHash } from 'node:crypto'
import {
  type AssetResource,
  type AssetsDocument,
  type DuplicateGroupResource,
  ImageStatus,
  PROJECT_COMPLETE_MASK,
  type SceneResource,
} from '../platform/engine/contract.ts'
import type { Project } from '../src/projects/model/project.ts'

interface MadeUpProject {
  project: Project
  /** The engine's answer when the project is opened. */
  assets: AssetsDocument
  /** Who is in which image. The engine answers this in a later request. */
  people: { id: string; name: string | null; imageIds: string[] }[]
}

const cameras = [
  { model: 'Vireo R5', serial: '011021000347', lenses: ['35mm F1.4', '85mm F1.4'] },
  { model: 'Vireo R5', serial: '011021000922', lenses: ['24-70mm F2.8'] },
  { model: 'Halden Z8', serial: '6004417', lenses: ['70-200mm F2.8', '50mm F1.2'] },
]

/** Returns a wedding with this many images, always the same: three cameras, scenes, bursts within a second, stacks. */
export function madeUpProject(count: number): MadeUpProject {
  const random = randomNumbers(count)
  // Both ends are included: for 1 to 5, a draw of 0.99 gives 1 + floor(4.95) = 5.
  const whole = (from: number, to: number) => from + Math.floor(random() * (to - from + 1))
  const projectId = madeUpId('project', count)
  const data: AssetResource[] = []
  const included: (SceneResource | DuplicateGroupResource)[] = []
  const people = Array.from({ length: 40 }, (_, n) => ({
    id: madeUpId('person', n),
    name: n < 5 ? `Guest ${n + 1}` : null,
    imageIds: [] as string[],
  }))
  let time = Date.UTC(2026, 5, 20, 9)

  for (let scene = 0; data.length < count; scene++) {
    time += whole(10, 600) * 1000
    const isAlone = random() < 0.02
    // The last scene is cut so that exactly `count` images come out: with 10 wanted and 8 made, it
    // gets at most 2. A count of 0 never enters the loop.
    const length = Math.min(isAlone ? 1 : whole(1, 15), count - data.length)
    const camera = cameras[whole(0, 2)]!
    const hasFaces = random() < 0.8
    // Besides returning ids and scores, this adds to `data` and moves `time` on, so images are
    // stored in the order of their capture.
    const images = Array.from({ length }, () => {
      const n = data.length
      if (random() < 0.3) time += whole(1, 8) * 1000 // the others belong to a burst and have equal times
      const id = madeUpId('asset', n)
      data.push({
        type: 'asset',
        id,
        attributes: {
          path: `/shoots/wedding/${camera.serial}/IMG_${String(n + 1).padStart(5, '0')}`,
          file_types: random() < 0.3 ? ['CR3', 'JPG'] : ['CR3'],
          rating: random() < 0.1 ? whole(1, 5) : 0,
          color: random() < 0.05 ? 'Green' : '',
          tagged: random() < 0.05,
          hide: random() < 0.02,
          capture_time: `${new Date(time).toISOString().slice(0, 19)}.00+00:00`,
          model: camera.model,
          serial: camera.serial,
          lens: camera.lenses[whole(0, camera.lenses.length - 1)]!,
          rotation: random() < 0.2 ? 8 : 1,
          status: ImageStatus.MetadataRead | ImageStatus.Faces | ImageStatus.Assessments,
        },
      })
      if (hasFaces) for (let faces = whole(1, 4); faces > 0; faces--) people[whole(0, 39)]!.imageIds.push(id)
      return { id, score: random() * 3 - 0.5 }
    })
    // Such an image gets no scene result, but its scene number is used up, so the scene ids have
    // gaps.
    if (isAlone) continue

    // Sorts a copy, because the stack below needs the order of capture. Scores lie between -0.5
    // and 2.5. Those of 2.0, 1.8, 1.2 and -0.1 become potential, potential, unlikely and
    // undesirable; if even the best is below 0, all are undesirable.
    const ranked = images.toSorted((a, b) => b.score - a.score)
    for (const [rank, { id, score }] of ranked.entries())
      included.push({
        type: 'scene',
        id: madeUpId('result', included.length),
        attributes: {
          scene_id: String(scene),
          distill_result: score < 0 ? 'undesirable' : score < ranked[0]!.score - 0.3 ? 'unlikely' : 'potential',
          distill_rank: rank,
          focus_score: Math.max(1, Math.round(score * 4)),
          context_type: hasFaces ? 'first' : 'unknown',
          image_assessment_score_red: score + 2.25,
          image_assessment_score_grey: score + 2.25,
          scene_ranking_score: score,
        },
        relationships: { asset: { data: { type: 'asset', id } } },
      })
    // With at least four images, the slice always finds the two to four neighbours it asks for.
    if (length > 3 && random() < 0.4) {
      const members = images.slice(0, whole(2, 4)).map(({ id }) => id)
      included.push({
        type: 'duplicate_group',
        id: madeUpId('group', scene),
        attributes: { primary_asset_id: members[whole(0, members.length - 1)]!, member_asset_ids: members },
      })
    }
  }
  return { project: madeUpRecord(projectId, count), assets: { data, included }, people }
}

function madeUpRecord(id: string, assetCount: number): Project {
  return {
    id,
    name: 'Wedding',
    path: '/shoots/wedding',
    status: PROJECT_COMPLETE_MASK,
    createdAt: '2026-06-21T08:00:00Z',
    lastAccessed: '2026-06-21T08:00:00Z',
    available: true,
    readOnly: false,
    generatePreviews: true,
    assetCount,
    activeImageId: null,
    shootType: 'wedding',
  }
}

/** Returns 32 hex digits, like the engine's ids. */
function madeUpId(kind: string, n: number): string {
  // The kind is hashed too, so that person 0 and asset 0 get different ids.
  return createHash('md5').update(`${kind} ${n}`).digest('hex')
}

/** Returns a source of random numbers, always the same for the same seed. */
export function randomNumbers(seed: number): () => number {
  // Each source keeps its own state, so two with the same seed don't disturb each other.
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    // The shift by 0 makes the signed 32 bits unsigned, so the result is at least 0 and always
    // below 1. Index calculations rely on that.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}
