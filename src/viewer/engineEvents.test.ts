/*
 * Sends engine events straight to the handlers and reads the outcome from the application's store.
 * Each test first activates a project and loads its images, because the handlers compare events
 * with what is open. The handlers only queue most changes, so a flush has to come before the store
 * is read. The tests share one store and therefore each open a project with its own id.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { smallDocument } from '../../test/smallProject.ts'
import { appStore } from '../app/store.ts'
import { projectActivated } from '../core/actions.ts'
import { imagesFetched, imagesMetadataChanged } from '../images/images.ts'
import { selectAllImages, selectImage } from '../images/select.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { imageEvents } from './engineEvents.ts'
import { imageUpdates } from './workflows/engineFindings.ts'

beforeAll(() => {
  vi.stubGlobal('fetch', async () => Response.json({}))
})

test('a new rating stays when an earlier event arrives, until another program changes it', async () => {
  const images = smallDocument({ a: { status: 0 } })
  appStore.dispatch(projectActivated({ id: 'late' }))
  appStore.dispatch(imagesFetched({ projectId: 'late', images }))
  appStore.dispatch(imagesMetadataChanged({ update: [{ id: 'a', rating: 4 }] }))
  // One millisecond is taken off so that this time is earlier than the save even if both fall
  // within the same millisecond.
  const before = Date.now() - 1
  await unsavedEdits.save('late', [{ id: 'a', decision: { rating: 4 }, attributes: { rating: '4' } }])
  const attributes = { ...images.data[0]!.attributes, status: 1, color: 'Red' as const, hide: true, lens: undefined }
  // Delivers one event with the given time and rating, applies it at once and returns the image as
  // the store then has it.
  const hear = (known_at: number, rating: number) => {
    const data = { type: 'asset', id: 'a', attributes: { ...attributes, rating } }
    imageEvents.asset_status_changed!({ data, meta: { known_at } })
    imageUpdates.flush()
    return selectImage(appStore.getState(), 'a')
  }
  const found = { color: 'Red', tag: 'rejected', status: 1, cameraLens: 'Unknown' }
  // The event is older than the save, so its rating of 0 loses to the saved 4, while color, tag
  // and status still come through. The hidden image becomes 'rejected', and the missing lens
  // becomes 'Unknown'.
  expect(hear(before, 0)).toMatchObject({ ...found, rating: 4 })
  // A time one minute ahead is surely later than the save, so the rating of 2 wins.
  expect(hear(Date.now() + 60_000, 2)).toMatchObject({ ...found, rating: 2 })
})

test('an image that is rotated before it was opened keeps its rating and its capture time', async () => {
  const a = { rating: 4, capture_time: '2026-06-20T02:00:00.00+00:00', status: 1 }
  appStore.dispatch(projectActivated({ id: 'turned' }))
  appStore.dispatch(imagesFetched({ projectId: 'turned', images: smallDocument({ a }) }))
  const before = selectImage(appStore.getState(), 'a')!
  // Without a rating, the event takes the handler's short path, which touches only status and hot
  // point. The null hot point becomes undefined, which toEqual treats like a missing field.
  const attributes = { status: 1, rotation: 6, hot_point: null }
  imageEvents.asset_status_changed!({ data: { type: 'asset', id: 'a', attributes } })
  imageUpdates.flush()
  expect(selectImage(appStore.getState(), 'a')).toEqual(before)
})

test('new groups of duplicates replace the old ones, but not those of another project', async () => {
  const images = smallDocument({ a: { stack: 'g' }, b: { stack: 'g' }, c: { stack: 'h' }, d: { stack: 'h' } })
  appStore.dispatch(projectActivated({ id: 'p' }))
  appStore.dispatch(imagesFetched({ projectId: 'p', images }))
  const regrouped = (project_id: string, ...included: ReturnType<typeof group>[]) => {
    imageEvents.duplicate_groups_ready!({ data: null, included, meta: { project_id } })
    imageUpdates.flush()
    return Array.from(selectAllImages(appStore.getState()), image => image.duplicateGroupId ?? '-').join('')
  }
  const group = (id: string, ...members: string[]) => ({
    type: 'duplicate_group' as const,
    id,
    attributes: { primary_asset_id: members[0]!, member_asset_ids: members },
  })
  // The event names project q while p is open, so no image loses its group.
  expect(regrouped('q', group('z', 'x', 'y'))).toBe('gghh')
  // All four images were in groups. The new group n takes b and c, and a and d are left without
  // one.
  expect(regrouped('p', group('n', 'c', 'b'))).toBe('-nn-')
})
