import { beforeEach, expect, test, vi } from 'vitest'
import type { Answer } from '../../platform/engine/contract.ts'
import { normalizeIngestSessions } from './model/sessions.ts'
import { type IngestOrigin, ingest } from './requests.ts'

const photograph = { type: 'asset' as const, id: 'a', attributes: { path: '/Volumes/EOS/IMG_1' } }
const file = (type: string) => ({
  type: 'file' as const,
  id: type,
  attributes: { path: `/Volumes/EOS/IMG_1.${type}`, type },
  relationships: { asset: { data: { type: 'asset', id: 'a' } } },
})
const origin = (backupDestinations: string[]): IngestOrigin => ({
  files: [photograph, file('CR3')],
  destination: '/shoots/ana',
  source: '/Volumes/EOS',
  flatten: true,
  renameFiles: false,
  backupDestinations,
})

let answer: Response
let sent: { data: { attributes: object }[]; included: { type: string }[] }
beforeEach(() => {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent = JSON.parse(body)
    return answer
  })
})

test('copies into a shoot that exists name their backups and make no other shoot', async () => {
  const copying = { type: 'ingest', id: 'i', attributes: { status: 'Copying' } }
  const relationships = { project: { data: { type: 'project', id: 'p-1' } } }
  answer = Response.json({ data: [copying, { ...copying, relationships }] })
  const options = { copyDuplicates: false, generatePreviews: true, projectId: 'p1' }
  const { error, ingestSize, result } = await ingest([origin([]), origin(['/backup'])], options)
  expect(sent.data.map(({ attributes }) => 'backup_destinations' in attributes)).toEqual([false, true])
  expect(sent.included.map(({ type }) => type)).toEqual(['asset', 'file', 'asset', 'file'])
  expect([error, ingestSize]).toEqual([null, null])
  expect(result![1]).toMatchObject({ projectId: 'p1', totalAssetCount: 1, isForExistingProject: true })
})

test('an ingest that does not fit tells what is in the way', async () => {
  const errors = [{ status: '409', meta: { space_required: 5 } }]
  answer = Response.json({ errors }, { status: 409 })
  const { error } = await ingest([origin([])], { copyDuplicates: false, generatePreviews: true })
  expect(sent.included.at(-1)).toMatchObject({ type: 'project', attributes: { name: '', path: '/shoots/ana' } })
  expect(error).toEqual({ items: errors })
})

test('the photographs of a session have the names of all their files; what the card no longer has is left out', () => {
  const named = (...ids: string[]) => ({ data: ids.map(id => ({ type: 'asset', id })) })
  const session = {
    type: 'session',
    id: 's',
    attributes: { start_time: '', end_time: '', count: 2, time_gap_hours: 3 },
    relationships: { assets: named('a', 'gone'), preview_assets: named('a') },
  }
  const included = [photograph, file('jpg'), file('xmp'), file('CR3')]
  const { sessions } = normalizeIngestSessions({ data: [session], included } as Answer<'listIngestSessions'>)
  expect(sessions[0]!.assets.map(({ attributes }) => attributes.filename)).toEqual(['IMG_1.CR3+jpg+xmp'])
})
