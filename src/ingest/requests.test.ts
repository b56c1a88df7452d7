/*
 * Checks what `ingest` sends and how it turns answers into results, and how sessions are joined
 * with their photographs. A stubbed `fetch` parses each request body into `sent` and returns the
 * `answer` that the test has set, so `answer` must be assigned before `ingest` is called. The
 * session test calls the normalizer directly and needs neither.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Answer } from '../../platform/engine/contract.ts'
import type { IngestPayload } from '../projects/model/creation.ts'
import { normalizeIngestSessions } from './model/sessions.ts'
import { ingest } from './requests.ts'

/**
 * Two cards with one photograph each, so that a request has two orders and a test can see that
 * both carry the same settings.
 */
const payload = (backups: string[] = []): IngestPayload => ({
  orders: ['/Volumes/EOS', '/Volumes/R5'].map(source => ({
    source,
    destination: '/shoots/ana',
    flatten: true,
    paths: [`${source}/IMG_1`],
  })),
  backups,
  copyDuplicates: false,
  renameFiles: false,
})

/**
 * A response body can be read only once, so each test that sends a request builds its own.
 */
let answer: Response
let sent: { data: { attributes: object }[]; included: { type: string }[] }
beforeEach(() => {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent = JSON.parse(body)
    return answer
  })
})

test('copying into an existing shoot includes the backups and creates no other shoot', async () => {
  const attributes = { status: 'Copying', total_asset_count: 1, is_for_existing_project: true }
  const relationships = { project: { data: { type: 'project', id: 'p-1' } } }
  answer = Response.json({ data: [{ type: 'ingest', id: 'i', attributes, relationships }] })
  const started = await ingest(payload(['/backup']), { generatePreviews: true, projectId: 'p1' })
  expect(sent.data.map(({ attributes }) => attributes)).toMatchObject([
    { source: '/Volumes/EOS', backup_destinations: ['/backup'] },
    { source: '/Volumes/R5', backup_destinations: ['/backup'] },
  ])
  // With a `projectId`, no project resource may be sent along, as that is how a new shoot is
  // created.
  expect(sent.included).toEqual([])
  // This `p1` is derived from the `p-1` in the answer, not from the option: `ingest` builds its
  // ingestions from the answer alone.
  expect(started).toMatchObject({ ingestions: [{ projectId: 'p1', totalAssetCount: 1, isForExistingProject: true }] })
})

test('a copy that does not fit returns the reason', async () => {
  const errors = [{ status: '507', meta: { space_required: 5 } }]
  answer = Response.json({ errors }, { status: 507 })
  const { error } = await ingest(payload(), { generatePreviews: true })
  // No name was given, so it falls back to an empty text, and the path is the destination of the
  // first order.
  expect(sent.included.at(-1)).toMatchObject({ type: 'project', attributes: { name: '', path: '/shoots/ana' } })
  expect(error).toEqual({ items: errors })
})

test('the photographs of a session include the names of all their files, without those no longer on the card', () => {
  const photograph = { type: 'asset' as const, id: 'a', attributes: { path: '/Volumes/EOS/IMG_1' } }
  const file = (type: string) => ({
    type: 'file' as const,
    id: type,
    attributes: { path: `/Volumes/EOS/IMG_1.${type}`, type },
    relationships: { asset: { data: { type: 'asset', id: 'a' } } },
  })
  // The id `gone` has no resource in `included`, so looking it up finds nothing and the session
  // must drop it instead of keeping a gap.
  const named = (...ids: string[]) => ({ data: ids.map(id => ({ type: 'asset', id })) })
  const session = {
    type: 'session',
    id: 's',
    attributes: { start_time: '', end_time: '', count: 2, time_gap_hours: 3 },
    relationships: { assets: named('a', 'gone'), preview_assets: named('a') },
  }
  const included = [photograph, file('jpg'), file('xmp'), file('CR3')]
  const [read] = normalizeIngestSessions({ data: [session], included } as Answer<'listIngestSessions'>)
  // The files are listed as jpg, xmp, CR3, but the expected name puts CR3 first, so it does not
  // simply follow the order of the answer.
  expect(read!.images.map(({ filename }) => filename)).toEqual(['IMG_1.CR3+jpg+xmp'])
})
