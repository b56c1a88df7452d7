/*
 * One engine serves all these tests, which send it what a page would not: foreign origins, broken
 * connections, invalid requests and damaged files. They check the answers, and also that the
 * engine goes on as before: it still answers, its images are unchanged, and the other photographs
 * still get their previews. Some go round the helpers of the engine and speak to its port
 * directly.
 */
import { symlink } from 'node:fs/promises'
import { request } from 'node:http'
import { connect } from 'node:net'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { type RunningEngine, startEngine } from '../../test/engine.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

describe('who may ask', () => {
  const secret = '/known-to-the-test'
  // Each case holds a title, the headers, whether the request is let in, and the beginning of its
  // path. Where the last is missing, the default parameter of the test fills in the right one. The
  // guess has one letter too many, so comparing only the start of the path would let it in.
  const cases: [string, Record<string, string>, boolean, begin?: string][] = [
    ['the page', { origin: 'http://tessary.localhost' }, true],
    ['the main process', {}, true],
    ['another user of the machine', {}, false, ''],
    ['one who guesses', {}, false, `${secret}r`],
    ['another web site', { origin: 'https://example.com' }, false],
    ['a page without an origin', { origin: 'null' }, false],
    ['a web site whose name leads here', { host: 'example.com' }, false],
  ]
  // Each case is tried twice, by a plain request and by a WebSocket, as an upgrade takes another
  // way through a Node server than a request does.
  test.each(cases)('%s', async (_, headers, mayAsk, begin = secret) => {
    const { port } = new URL(engine.address)
    const status = await new Promise(resolve => {
      // The body is not needed, but `resume` has to drain it, or the answer would never end.
      request({ host: '127.0.0.1', port, path: `${begin}/projects`, headers }, answer =>
        resolve(answer.resume().statusCode),
      ).end()
    })
    expect(status).toBe(mayAsk ? 200 : 403)
    const socket = new WebSocket(`ws://127.0.0.1:${port}${begin}/analytics_ws`, { headers })
    const opened = await new Promise(resolve => {
      socket.on('open', () => resolve(true)).on('error', () => resolve(false))
    })
    // Ends the connection without waiting for a closing handshake, so that none is left open when
    // the engine ends.
    socket.terminate()
    expect(opened).toBe(mayAsk)
  })
})

test('the engine survives strangers that hang up or send no valid address', async () => {
  const { port } = new URL(engine.address)
  const ask = (address: string) =>
    new Promise(done => {
      // A bare socket sends the address as it stands. `//` is one that `new URL` refuses even with
      // a base, as its host is empty.
      const socket = connect(Number(port), '127.0.0.1', () => {
        socket.write(`GET ${address} HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`)
        // Resets the connection instead of closing it in order, just after the request was
        // written, so the engine may be about to answer when it breaks.
        setImmediate(() => socket.resetAndDestroy())
      })
      // Either event will do: a reset may show as an error first, and resolving twice has no
      // effect.
      socket.on('error', done).on('close', done)
    })
  for (const address of ['//', '/known-to-the-test//'])
    await Promise.all(Array.from({ length: 200 }, () => ask(address)))
  expect((await engine.ask('getProjects', {})).status).toBe(200)
})

test('invalid requests are refused with a reason, and change nothing', async () => {
  await engine.write({ 'one/A.JPG': {}, 'two/B.JPG': {} })
  const one = await engine.openProject(`${engine.photographs}/one`)
  const two = await engine.openProject(`${engine.photographs}/two`)
  // Both scans must be over before the images are read, or their own changes would show up in the
  // comparison at the end.
  await engine.scanned(one.id)
  await engine.scanned(two.id)
  const images = await engine.images(one.id)
  const patch = (id: string, attributes: unknown) =>
    ['PATCH', `/projects/${one.id}/metadata`, JSON.stringify({ data: [{ type: 'metadata', id, attributes }] })] as const
  const id = images[0]!.id
  // Each row is the expected status, then method, path and body. `%00` can be decoded and just
  // names no asset, hence 404; `%ff` is not valid UTF-8, so `decode` in the router refuses it with
  // 400. The last row sends an image of the second project to the first and gets 207.
  const requests: [number, ...(readonly [method: string, path: string, body?: string])][] = [
    [400, 'POST', '/projects', '{"data":'],
    [400, 'POST', '/projects', '"text"'],
    [400, 'POST', '/projects', '{}'],
    [400, 'POST', '/projects', '{"data":{"attributes":{"path":"relative"}}}'],
    [400, 'POST', '/projects', `{"data":{"attributes":{"path":"${engine.photographs}/../.."}}}`],
    [404, 'GET', '/projects/none/assets'],
    [404, 'GET', `/projects/${two.id}/assets/${id}/preview`],
    [404, 'GET', '/assets/%00/thumb'],
    [400, 'GET', '/assets/%ff/thumb'],
    [501, 'POST', '/edit/apply_snapshots', '{}'],
    [400, ...patch(id, { rating: '9' })],
    [400, ...patch(id, { rating: {} })],
    [400, ...patch(id, { color: "Red'; drop table images; --" })],
    [400, ...patch(id, { crop: { left: 'x' } })],
    [400, ...patch(id, { crop: { left: 2, top: 0, right: 3, bottom: 1, angle: 0 } })],
    [400, ...patch(id, { crop: { left: 0.5, top: 0, right: 0.2, bottom: 1, angle: 0 } })],
    [400, ...patch(id, { capture_time: '2025-02-30 10:00:00.00+00:00' })],
    [400, 'PATCH', `/projects/${one.id}`, '{"data":{"attributes":{"name":"  "}}}'],
    [207, ...patch((await engine.images(two.id))[0]!.id, { rating: '5' })],
  ]
  for (const [status, method, path, body] of requests) {
    const answer = await engine.fetch(path, { method, body } as RequestInit)
    // Path and body stand on both sides only so that a failure shows which request it was.
    expect([path, body, answer.status]).toEqual([path, body, status])
    expect(await answer.text()).toMatch(/\w+ \w+/)
  }
  expect(await engine.images(one.id)).toEqual(images)
})

test('damaged files do not stop the scan of the others', async () => {
  const isLinux = process.platform === 'linux' // on other systems, all names are text
  const latin = 'latin\uFFFD\u{E0169}' // the byte E9
  // 120 times "é" are 240 bytes in UTF-8, 244 with the extension, close to the 255 that many file
  // systems allow. "%41" would become "A" if a path were decoded once too often.
  const names = ['quote\'s "x"', 'two\nlines', '🎉 party', 'é'.repeat(120), '%41 #?&']
  await engine.write({
    ...Object.fromEntries(names.map(name => [`bad/${name}.JPG`, {}])),
    'bad/tiny.JPG': { width: 1, height: 1 },
    'bad/empty.JPG': '',
    'bad/text.JPG': 'this is no picture',
    'bad/cut.JPG': Buffer.concat([Buffer.from([0xff, 0xd8, 0xff]), Buffer.alloc(2000)]),
    'bad/raw.CR3': 'this is no picture',
    ...(isLinux && { [`bad/${latin}.JPG`]: {} }),
    // A failing card has lost everything after the beginning of the file.
    'bad/erased.JPG': Buffer.concat([
      Buffer.from('ffd8ffe19c42', 'hex'),
      Buffer.alloc(32_000),
      Buffer.alloc(2e7, 0xff),
    ]),
  })
  // A link to its own folder: a scan that followed it would find the same photographs again and
  // again, and the count below would be higher.
  await symlink('.', `${engine.photographs}/bad/circle`)
  const { id } = await engine.openProject(`${engine.photographs}/bad`)
  await engine.scanned(id)
  const images = await engine.images(id)
  // Five names and six further files make 11 images, 12 on Linux. Damaged files are listed too;
  // they only lack a preview.
  expect(images).toHaveLength(names.length + (isLinux ? 7 : 6))
  const shown = async (name: string) => {
    const image = images.find(({ attributes }) => attributes.path.endsWith(`/${name}`))!
    return (await engine.fetch(`/projects/${id}/assets/${image.id}/preview`)).status
  }
  for (const name of [...names, 'tiny', ...(isLinux ? [latin] : [])])
    expect([name, await shown(name)]).toEqual([name, 200])
  for (const name of ['empty', 'text', 'cut', 'raw', 'erased']) expect([name, await shown(name)]).toEqual([name, 404])
})
