import { expect, test, vi } from 'vitest'
import { request } from './request.ts'

test('an answer that breaks off is none', async () => {
  const broken = new ReadableStream({ start: stream => stream.error(new Error('The engine has ended')) })
  vi.stubGlobal('fetch', async () => new Response(broken))
  expect(await request('listProjects', {})).toEqual({ error: { status: 503, data: 'OFFLINE' } })
})
