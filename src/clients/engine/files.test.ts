/*
 * Checks how answers from the engine become outcomes per image, and what happens to a deletion in
 * portions when the page closes. Each test replaces `fetch`, so the real request and result code
 * runs between the stub and the assertions.
 */
import { expect, test, vi } from 'vitest'
import { deleteAsset, deleteAssets, leaveDeletionsToEngine } from './files.ts'

const file = {
  type: 'file',
  id: 'f',
  attributes: { path: '/a.JPG', type: 'image' },
  relationships: { asset: { data: { type: 'asset', id: 'a' } } },
}

// A 404 counts as success because the image is already gone. Without named errors, a failure falls
// on the requested id with type "image"; a named error brings its own type.
test.each([
  [new Response(null, { status: 204 }), 'success', []],
  [
    Response.json({ included: [file] }),
    'success',
    [{ assetId: 'a', path: '/a.JPG', type: 'image', outcome: 'success' }],
  ],
  [Response.json({}, { status: 404 }), 'success', []],
  [Response.json({}, { status: 503 }), 'failure', [{ assetId: 'a', type: 'image', outcome: 'failure' }]],
  [
    Response.json({ errors: [{ id: 'a', meta: { type: 'raw' } }] }, { status: 409 }),
    'failure',
    [{ assetId: 'a', type: 'raw', outcome: 'failure' }],
  ],
])('what became of a deleted image (%#)', async (answer, type, value) => {
  vi.stubGlobal('fetch', async () => answer)
  expect(await deleteAsset('a', true)).toEqual({ type, value })
})

test('each image gets its outcome, even when the engine was away for some', async () => {
  // One more than a portion holds, so the ids go out as 250 and 1.
  const ids = Array.from({ length: 251 }, (_, at) => `${at}`)
  const left = { id: '7', meta: { type: 'RAW', problem: 'locked' } }
  // A 207 is still an ok status, so its files and errors are both read. The second answer names no
  // errors, so the failure falls on id 250, the only one in that portion.
  const answers = [Response.json({ included: [file], errors: [left] }, { status: 207 }), Response.error()]
  vi.stubGlobal('fetch', async () => answers.shift())
  expect(await deleteAssets(ids, true)).toEqual([
    { assetId: 'a', path: '/a.JPG', type: 'image', outcome: 'success' },
    { assetId: '7', type: 'RAW', outcome: 'failure', problem: 'locked' },
    { assetId: '250', type: 'image', outcome: 'failure' },
  ])
})

test('quitting while thousands are being deleted leaves the rest to the engine', async () => {
  const ids = Array.from({ length: 700 }, (_, at) => `${at}`)
  const asked: { isLater: boolean; count: number }[] = []
  const { promise: first, resolve } = Promise.withResolvers<Response>()
  vi.stubGlobal('fetch', (address: string, { body }: { body: string }) => {
    asked.push({ isLater: address.includes('_later=true'), count: JSON.parse(body).data.length })
    // The second portion stays unanswered, so that the page closes while it is under way.
    return asked.length === 2 ? first : Promise.resolve(Response.json({ data: null }))
  })
  const deleting = deleteAssets(ids, true)
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  await leaveDeletionsToEngine()
  resolve(Response.json({ data: null }))
  await deleting
  // The first call emptied the list, so this one sends nothing. The 450 include the 250 still
  // under way, since ids leave the list only after their answer.
  await leaveDeletionsToEngine()
  expect(asked).toEqual([
    { isLater: false, count: 250 },
    { isLater: false, count: 250 },
    { isLater: true, count: 450 },
  ])
})
