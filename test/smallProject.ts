import type { AssetAttributes, AssetsDocument, SceneAttributes } from '../platform/engine/contract.ts'
import { PROJECT_COMPLETE_MASK } from '../platform/engine/contract.ts'
import { configureAppStore } from '../src/app/store.ts'
import { selectRankNewImages } from '../src/assessments/select/ranking.ts'
import { projectActivated } from '../src/core/actions.ts'
import { flagsChanged, type Surroundings } from '../src/core/surroundings.ts'
import { imagesFetched } from '../src/images/images.ts'
import { projectsFetched, stackAllDuplicates } from '../src/projects/state.ts'

/** What a test sets for an image. Its id is also its file name. */
export interface SmallImage extends Partial<AssetAttributes>, Partial<Omit<SceneAttributes, 'scene_id'>> {
  scene?: string
  /** Images with the same text are a stack of near-duplicates. The first one represents it. */
  stack?: string
}

export function smallDocument(images: Record<string, SmallImage>): AssetsDocument {
  const included: NonNullable<AssetsDocument['included']> = []
  const data = Object.entries(images).map(([id, { scene, stack: _, ...image }]) => {
    if (scene)
      included.push({
        type: 'scene',
        id: `result of ${id}`,
        attributes: { scene_id: scene, ...image },
        relationships: { asset: { data: { type: 'asset', id } } },
      })
    const attributes = {
      path: `/shoot/${id}`,
      file_types: ['CR3'],
      rating: 0,
      color: '' as const,
      tagged: false,
      hide: false,
      status: 7,
    }
    return { type: 'asset' as const, id, attributes: { ...attributes, ...image } }
  })
  const stacks = Map.groupBy(Object.keys(images), id => images[id]!.stack)
  for (const [id, members] of stacks)
    if (id)
      included.push({
        type: 'duplicate_group',
        id,
        attributes: { primary_asset_id: members[0]!, member_asset_ids: members },
      })
  return { data, included }
}

interface Circumstances {
  /** Whether duplicates are detected and collapsed into stacks. */
  stacked?: boolean
  /** Whether the page ranks the images within their scenes. Otherwise, the engine's ranks apply. */
  ranked?: boolean
  flags?: Surroundings['flags']
}

/** Returns a store in which the project "p" is open and completely scanned. */
export function storeWith(
  images: Record<string, SmallImage>,
  { stacked = false, ranked = false, flags = {} }: Circumstances = {},
) {
  const store = configureAppStore()
  const project = {
    id: 'p',
    name: 'p',
    path: '/shoot',
    status: PROJECT_COMPLETE_MASK,
    createdAt: '',
    lastAccessed: '',
    available: true,
    readOnly: false,
    generatePreviews: true,
    assetCount: 0,
    activeImageId: null,
    shootType: 'wedding',
  }
  store.dispatch(projectsFetched({ projects: [project] }))
  store.dispatch(projectActivated({ id: 'p' }))
  store.dispatch(flagsChanged({ ...flags, duplicateDetection: { enabled: stacked } }))
  if (stacked) store.dispatch(stackAllDuplicates({ projectId: 'p' }))
  store.dispatch(
    imagesFetched({
      projectId: 'p',
      images: smallDocument(images),
      rank: ranked ? selectRankNewImages(store.getState()) : undefined,
    }),
  )
  return store
}
