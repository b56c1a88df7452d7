/*
 * Runs lists of actions through imagesReducer, beginning without any state, and checks the image
 * records that come out. The engine's documents go in as imagesFetched or projectAssetsAdded, so
 * their conversion into images is tested through the reducer and not by itself. Each list begins
 * by activating project 'p', because answers for a project that is not the current one are
 * dropped. Where a test uses toBe, the identity of the object is the point: an action that changes
 * nothing must return the very same state or record.
 */
import { describe, expect, test } from 'vitest'
import type { AssetAttributes, AssetResource, AssetsDocument, SceneAttributes } from '../../platform/engine/contract.ts'
import { imagesDeleted, projectActivated } from '../core/actions.ts'
import { recordOf } from '../core/records.ts'
import {
  imageAttributesUpdated,
  imagesFetched,
  imagesFetchFailed,
  imagesMetadataChanged,
  imagesReducer,
  projectAssetsAdded,
} from './images.ts'

/**
 * Stars of 0 and an empty colour are how the engine's attributes say "none" here. The status of 7
 * differs from the 1 that turning an image leads to, so a reset can be told from an untouched
 * status.
 */
const asset = (id: string, attributes: Partial<AssetAttributes> = {}): AssetResource => ({
  type: 'asset',
  id,
  attributes: {
    path: `/shoot/${id}`,
    file_types: ['CR3'],
    rating: 0,
    color: '',
    tagged: false,
    hide: false,
    status: 7,
    ...attributes,
  },
})
/**
 * The scene's own id, such as "of a", is no image id. The image can therefore be found only
 * through the relationship, not through the fallback to the id of the scene.
 */
const scene = (id: string, attributes: SceneAttributes): NonNullable<AssetsDocument['included']>[number] => ({
  type: 'scene',
  id: `of ${id}`,
  attributes,
  relationships: { asset: { data: { type: 'asset', id } } },
})

type Action = Parameters<typeof imagesReducer>[1]
/**
 * The explicit undefined matters: without a starting value, reduce would take the first action for
 * the state. It makes the reducer begin with its initial state.
 */
const stateAfter = (...actions: Action[]) =>
  actions.reduce<ReturnType<typeof imagesReducer> | undefined>(imagesReducer, undefined)!
/**
 * Has to come before any answer for 'p': the initial projectId is null, so a reading that arrives
 * earlier would be ignored.
 */
const open = projectActivated({ id: 'p' })
const fetched = (...data: AssetResource[]) => imagesFetched({ projectId: 'p', images: { data } })
const imageAfter = (id: string, ...actions: Action[]) => recordOf(stateAfter(...actions).images, id)

describe("the engine's documents become images", () => {
  // Each row holds a name, what the engine says and the fields that must result; fields not listed
  // are not compared. In the last row, the picture is shown with a quarter turn: the stored x is
  // the shown y, 0.1, and the stored y is 1 - 0.25 = 0.75.
  test.each<[string, Partial<AssetAttributes>, object]>([
    ['a hidden image is rejected even when tagged', { hide: true, tagged: true }, { tag: 'rejected' }],
    ['no stars are null', { rating: 0 }, { rating: null }],
    ['an unknown colour is none', { color: 'Pink' as 'Red' }, { color: null }],
    ['a missing camera is called "Unknown"', { model: '' }, { cameraModel: 'Unknown', cameraLens: 'Unknown' }],
    ['raw files come first in the name', { file_types: ['XMP', 'jpg', 'CR3'] }, { filename: 'a.CR3+jpg' }],
    [
      'capture times are UTC, with or without a zone',
      { capture_time: '2026-06-20T02:00:00' },
      { captureTimestamp: Date.UTC(2026, 5, 20, 2) },
    ],
    [
      'a hot point is turned back to the stored picture',
      { rotation: 6, hot_point: { x: 0.25, y: 0.1, heat: 1 } },
      { rotation: 90, hotPoint: { x: 0.1, y: 0.75, heat: 1 } },
    ],
  ])('%s', (_, attributes, expected) => {
    expect(imageAfter('a', open, fetched(asset('a', attributes)))).toMatchObject(expected)
  })

  test('scenes and duplicate groups join their images', () => {
    // Three values here need converting: the scene id 7 must become the text '7', a focus score of
    // 0 must become null, and the member 3, which is no text, must vanish from the group.
    const included = [
      scene('a', { scene_id: 7 as unknown as string, distill_rank: 1, focus_score: 0 }),
      {
        type: 'duplicate_group' as const,
        id: 'g',
        attributes: { primary_asset_id: 'b', member_asset_ids: ['a', 'b', 3 as never] },
      },
    ]
    const state = stateAfter(
      open,
      imagesFetched({ projectId: 'p', images: { data: [asset('a'), asset('b')], included } }),
    )
    expect(recordOf(state.images, 'a')).toMatchObject({
      sceneId: '7',
      sceneRank: 1,
      focusScore: null,
      duplicateGroupId: 'g',
      isDuplicatePrimary: false,
    })
    expect(recordOf(state.images, 'b')).toMatchObject({ isDuplicatePrimary: true, duplicateMemberAssetIds: ['a', 'b'] })
  })
})

describe('switching projects', () => {
  test('empties the images at once, and drops late answers for the former project', () => {
    // The state now belongs to 'q' and is empty, while the answers below still name 'p'.
    const state = stateAfter(open, fetched(asset('a')), projectActivated({ id: 'q' }))
    expect(state.images.ids).toEqual([])
    for (const late of [
      fetched(asset('a')),
      imagesFetchFailed({ projectId: 'p' }),
      projectAssetsAdded({ projectId: 'p', assets: [asset('b')] }),
    ])
      expect(imagesReducer(state, late)).toBe(state)
  })

  test('keeps the images when the same project is activated again', () => {
    const state = stateAfter(open, fetched(asset('a')))
    // The same object comes back because the project was not ready yet. A ready one would be
    // copied, with isReady set to false.
    expect(imagesReducer(state, open)).toBe(state)
  })
})

describe('images change', () => {
  const opened = [open, fetched(asset('a', { rating: 2 }), asset('b'))]

  test('several updates of one image add up, those of unknown images are dropped', () => {
    const update = (id: string, attributesToUpdate: object) => ({ id, attributesToUpdate })
    // Both updates of 'a' must survive in one action, next to the stars it had before. The update
    // of 'x' must not create an image.
    const state = stateAfter(
      ...opened,
      imageAttributesUpdated([update('a', { status: 1 }), update('x', {}), update('a', { focusScore: 4 })]),
    )
    expect(recordOf(state.images, 'a')).toMatchObject({ status: 1, focusScore: 4, rating: 2 })
    expect(state.images.ids).toEqual(['a', 'b'])
  })

  test('turning an image drops what was found in it; setting the same rotation does not', () => {
    // The image starts without a rotation, so 90 is a real turn and the status falls from 7 to 1.
    // In the second case null equals what is stored; the rating changes, yet the status stays.
    expect(imageAfter('a', ...opened, imagesMetadataChanged({ update: [{ id: 'a', rotation: 90 }] }))!.status).toBe(1)
    expect(
      imageAfter('a', ...opened, imagesMetadataChanged({ update: [{ id: 'a', rotation: null, rating: 1 }] }))!.status,
    ).toBe(7)
  })

  // Only stars that are set, and set by key, mark the image. Clearing them by key leaves the mark
  // undefined, as a click does.
  test.each([
    ['stars by key', { rating: 3 as const }, 'key_press', true],
    ['stars by click', { rating: 3 as const }, 'click', undefined],
    ['cleared by key', { rating: null }, 'key_press', undefined],
  ])('%s', (_, change, trigger, rated) => {
    expect(
      imageAfter('a', ...opened, imagesMetadataChanged({ update: [{ id: 'a', ...change }], trigger }))!.ratedWithKey,
    ).toBe(rated)
  })

  test('an image that is already there is ignored, a new one comes last', () => {
    const state = stateAfter(...opened)
    expect(imagesReducer(state, projectAssetsAdded({ projectId: 'p', assets: [asset('b')] }))).toBe(state)
    // 'c' comes twice in one message and must be added once; 'b' is known already and keeps its
    // place.
    const more = imagesReducer(
      state,
      projectAssetsAdded({ projectId: 'p', assets: [asset('b'), asset('c'), asset('c')] }),
    )
    expect(more.images.ids).toEqual(['a', 'b', 'c'])
    expect(imagesReducer(more, imagesDeleted({ activeProjectId: 'p', assetIds: ['a', 'x'] })).images.ids).toEqual([
      'b',
      'c',
    ])
  })

  // The reading lacks 'b' and says 1 star for 'a'. The picture number 3 replaces the former 2, the
  // preview time 5 is carried over because the engine's document has none, and keep has the last
  // word on the rating.
  test('a new reading replaces the list of images, and keeps decisions made meanwhile', () => {
    const state = stateAfter(
      ...opened,
      imageAttributesUpdated([{ id: 'a', attributesToUpdate: { resolutionKey: 2, previewGeneratedAt: 5 } }]),
      imagesFetched({
        projectId: 'p',
        images: { data: [asset('a', { rating: 1, picture: 3 })] },
        keep: (_, found) => ({ ...found, rating: 4 }),
      }),
    )
    expect(recordOf(state.images, 'a')).toMatchObject({ resolutionKey: 3, previewGeneratedAt: 5, rating: 4 })
  })

  test('a new reading keeps unchanged images as they are, so that nothing is drawn again', () => {
    // Every reading gets its own copy of the crop. Comparing by reference would find each image
    // changed, so this passes only when objects are compared by their content.
    const crop = { left: 0.1, top: 0, right: 1, bottom: 1, angle: 0 }
    const read = (rating: number) =>
      imagesFetched({
        projectId: 'p',
        images: { data: [asset('a', { rating, crop: { ...crop } }), asset('b', { crop: { ...crop } })] },
      })
    const before = stateAfter(...opened, read(1))
    expect(imagesReducer(before, read(1)).images).toBe(before.images)
    // Only the rating of 'a' differs, so 'b' must remain the same object although the list around
    // it is new.
    const { images } = imagesReducer(before, read(2))
    expect([images.ids, recordOf(images, 'b')]).toEqual([before.images.ids, recordOf(before.images, 'b')])
    expect(recordOf(images, 'b')).toBe(recordOf(before.images, 'b'))
    expect(recordOf(images, 'a')?.rating).toBe(2)
  })
})
