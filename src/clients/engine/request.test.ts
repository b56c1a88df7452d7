import { afterEach, expect, test, vi } from 'vitest'
import { type AppStore, provideStore } from '../../core/store.ts'
import { provideSession } from '../cloud/session.ts'
import { request } from './request.ts'

provideStore({ getState: () => ({ account: { accounts: [{ id: 'a1' }] } }) } as unknown as AppStore)
afterEach(() => vi.unstubAllGlobals())

test('an answer that breaks off counts as no answer', async () => {
  // The headers arrive but reading the body fails, so the error comes from `response.text()` and
  // not from `fetch`.
  const broken = new ReadableStream({ start: stream => stream.error(new Error('The engine has ended')) })
  vi.stubGlobal('fetch', async () => new Response(broken))
  expect(await request('getProjects', {})).toEqual({ error: { status: 503, data: 'OFFLINE' } })
})

test('two slow requests run at a time, and a rating waits for none of them', async () => {
  const answers: (() => void)[] = []
  const asked: string[] = []
  vi.stubGlobal('fetch', (address: string) => {
    asked.push(address)
    return new Promise(done => answers.push(() => done(Response.json({}))))
  })
  const slow = Array.from({ length: 4 }, () => request('getRecentCatalogs', {}))
  const rating = request('bulkUpdateMetadata', { params: { project: 'p' }, body: { data: [] } })
  // Two slow requests and the rating, which is the third in `answers`; the other two slow ones
  // haven't reached `fetch`.
  await expect.poll(() => asked).toHaveLength(3)
  answers[2]!()
  expect(await rating).toEqual({ data: {} })
  answers[0]!()
  await expect.poll(() => asked).toHaveLength(4)
  answers[1]!()
  await expect.poll(() => asked).toHaveLength(5)
  // Answering a request twice does no harm, as a settled promise ignores further calls.
  for (const answer of answers) answer()
  await Promise.all(slow)
})

test('a request for the signed-in user is sent again with renewed tokens, unless the user has signed out', async () => {
  let token = 'old'
  const session = {
    session: 0,
    getToken: () => token,
    async renewTokens() {
      token = 'new'
      return 'renewed' as const
    },
  }
  provideSession(session)
  const sent: (string | null)[] = []
  vi.stubGlobal('fetch', async (_: string, { headers }: RequestInit) => {
    const given = new Headers(headers)
    sent.push(`${given.get('Authorization')} ${given.get('Orvelle-Account-Id')}`)
    // The renewed token is refused too, which shows that there is only one repeat.
    return Response.json([], { status: 401 })
  })
  expect(await request('listStyles', {})).toMatchObject({ error: { status: 401 } })
  expect(sent).toEqual(['Bearer old a1', 'Bearer new a1'])

  token = 'old'
  const left = request('listStyles', {})
  // The request noted the session before its first send, so after this change it renews the tokens
  // but doesn't send again: two requests from before plus one make three.
  session.session++
  await left
  expect(sent).toHaveLength(3)
})
