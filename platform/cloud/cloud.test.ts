import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer, request } from 'node:http'
import { BoundSocket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import WebSocket from 'ws'
import { APPLICATION_ORIGIN, cloudAddresses, type SocketAnswer, type SocketCommand, type Toggle } from './contract.ts'
import { openCloudData } from './data.ts'
import { createAttempts } from './passwords.ts'
import { startCloud } from './start.ts'
import { createAccount, formTokenOf, linkedToken, readEvents, setSwitches } from './testing.ts'

let anna: { email: string; password: string } // a new one for each test
let dataFolder: string
let cloud: Awaited<ReturnType<typeof startCloud>>
let log: string[]

beforeAll(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'cloud-'))
  log = []
  await start()
})
beforeEach(() => {
  anna = { email: `anna-${randomUUID()}@example.com`, password: 'sheep over hedges' }
})
afterAll(async () => {
  await cloud.end()
  rmSync(dataFolder, { recursive: true })
})

test('a new user creates an account in the browser, and the link signs the application in', async () => {
  const browser = openBrowser()
  const first = await browser('/tessary/auth?installId=1&utm_source=tessary_app')
  expect(first.text).toContain('Create your account')
  const answer = await browser.submit(first, 'create', { ...anna, name: 'Anna van den Berg' })
  const link = linkedToken(answer.text)
  expect((await call('GET', '/accounts', { token: link })).status).toBe(401)
  expect((await call('GET', '/user', { token: link })).body.data.attributes.email).toBe(anna.email)
  const { refresh_token } = (await call('GET', '/web/token', { token: link })).body
  for (const path of ['/web/token', '/user'])
    expect((await call('GET', path, { token: link })).status, 'a link signs in once').toBe(401)
  const appToken: string = (await logIn({ refresh_token })).body.access_token

  const user = await call('GET', '/user', { token: appToken })
  expect(user.body.data.attributes).toMatchObject({ email: anna.email, 'f-name': 'Anna', 'l-name': 'van den Berg' })
  const [, claims] = appToken.split('.')
  expect(JSON.parse(atob(claims!)).sub).toBe(`User:${user.body.data.id}`)
  expect((await call('GET', '/accounts', { token: appToken })).body.data[0].id).toBeTruthy()

  const back = await browser('/tessary/auth?authCheck=true')
  expect(back.text).toContain('Anna van den Berg')
  expect(linkedToken((await browser.submit(back, 'continue')).text)).toBeTruthy()
})

test("the guides that the program opens exist in the browser's language", async () => {
  const browser = openBrowser('de')
  expect((await browser('/guides/culling?utm_source=tessary_app')).text).toMatch(/Pfeiltasten.*<dt>↓ ↑<\/dt>/s)
  for (const guide of ['editing', 'news']) expect((await browser(`/guides/${guide}`)).text).toContain('KI-Presets')
})

test("the account pages use the browser's language, even for errors", async () => {
  const browser = openBrowser('de-AT,de;q=0.9,en;q=0.8')
  const page = await browser('/trial/tessary')
  expect(page.text).toContain('<html lang="de">')
  expect((await browser.submit(page, 'create', { ...anna, password: 'x' })).text).toContain('mindestens 8 Zeichen')
})

test('tokens can be renewed, survive a restart and are valid only for their own use', async () => {
  const app = await signUp()
  const { access_token: web, refresh_token: refresh } = (await call('GET', '/web/token', { token: app })).body
  await cloud.end()
  await start()
  const renewed = await logIn({ refresh_token: refresh })
  expect(renewed.status).toBe(200)
  expect((await call('GET', '/user', { token: renewed.body.access_token })).status).toBe(200)
  expect((await logIn({ refresh_token: refresh })).status).toBe(200) // the first answer may have been lost

  const [header, payload, signature] = app.split('.')
  const otherUser = btoa(JSON.stringify({ ...JSON.parse(atob(payload!)), sub: 'User:1' })).replace(/=+$/, '')
  const unsigned = `${btoa('{"alg":"none"}').replace(/=+$/, '')}.${payload}.`
  for (const token of [web, refresh, undefined, 'x', `${header}.${otherUser}.${signature}`, unsigned])
    expect((await call('GET', '/user', { token })).status).toBe(401)
  expect((await logIn({ refresh_token: app })).status).toBe(401)
})

test('preferences return unchanged, both in the next request and after a crash', async () => {
  const token = await signUp()
  const preferences = { schemaVersion: 2, 'kebab-key': [1, { deep: null }], ingestRenameFiles: true }
  const attributes = { preferences }
  expect((await call('PATCH', '/user', { token, body: { data: { type: 'users', attributes } } })).status).toBe(200)
  await cloud.end()
  await start()
  expect((await call('GET', '/user', { token })).body.data.attributes.preferences).toEqual(preferences)
})

test.each([
  ['a wrong password', { password: 'wrong' }, 401, 'cg.common.104'],
  ['an unknown address', { email: 'eve@example.com' }, 401, 'cg.common.104'],
  ['an unknown refresh token', { refresh_token: 'x' }, 401, 'cg.common.102'],
  ['no password', { password: undefined }, 400, 'missing'],
])('%s is refused', async (_, given, status, code) => {
  await signUp()
  const answer = await logIn({ ...anna, ...given })
  expect([answer.status, answer.body.errors[0].code]).toEqual([status, code])
})

test('after three wrong passwords, each attempt waits longer, and the right one still works', async () => {
  const waits: number[] = []
  const attempt = createAttempts(async ms => waits.push(ms))
  for (let wrong = 0; wrong < 7; wrong++) await attempt('anna', async () => undefined)
  expect(waits).toEqual([2000, 4000, 8000, 8000])
  expect(await attempt('anna', async () => 'in')).toBe('in')
  expect(await attempt('anna', async () => 'in')).toBe('in')
  expect(waits).toHaveLength(5)
  const flood = Array.from({ length: 9 }, () => attempt('anna', async () => undefined))
  expect((await Promise.all(flood)).filter(answer => answer === 'too many')).toHaveLength(5)
})

test.each([
  ['the application', { origin: APPLICATION_ORIGIN }, true],
  ['another program', {}, true],
  ['the address bar', { 'sec-fetch-site': 'none' }, true],
  ['another web site', { origin: 'https://example.com' }, false],
  ['a page without a name', { origin: 'null' }, false],
  ['a picture in another web site', { 'sec-fetch-site': 'cross-site' }, false],
  ['another server of this machine', { 'sec-fetch-site': 'same-site', referer: 'http://127.0.0.1:1/' }, false],
  ['a foreign name for this machine', { host: 'evil.example.com' }, false],
])('%s: may send requests and open the events socket?', async (_, headers, allowed) => {
  const { port } = new URL(cloud.address)
  const asked = request({ host: '127.0.0.1', port, path: '/flags', headers: { host: `127.0.0.1:${port}`, ...headers } })
  const [answer] = await once(asked.end(), 'response')
  answer.resume()
  expect(answer.statusCode).toBe(allowed ? 200 : 403)

  const socket = new WebSocket(eventsAddress(), { headers })
  const outcome = await Promise.race([once(socket, 'open'), once(socket, 'unexpected-response').catch(() => [])])
  expect(outcome.length === 0).toBe(allowed)
  socket.on('error', () => {}).terminate()
})

test('forms from other sites change nothing, and the token goes to no other program', async () => {
  const browser = openBrowser()
  await browser('/tessary/auth')
  const forged = await browser.submit({ text: 'name="token" value="x"' }, 'create', anna)
  expect(forged.status).toBe(403)
  const page = await browser('/trial/tessary?protocol=evil')
  const answer = await browser.submit(page, 'create', { ...anna, protocol: 'evil', name: '<script>alert(1)</script>' })
  expect(answer.text).toContain('orvelletessary://auth?token=')
  expect(answer.text).not.toContain('evil')
  expect((await browser('/')).text).not.toContain('<script>')
})

test('a web token opens the account page once and disappears from the address', async () => {
  const { access_token: token } = (await call('GET', '/web/token', { token: await signUp() })).body
  const browser = openBrowser()
  const answer = await browser(`/?accountID=1&tessary_token=${token}`)
  expect(answer.location).toBe('/?accountID=1')
  expect((await browser(answer.location!)).text).toContain(anna.email)
  const stranger = openBrowser()
  expect((await stranger((await stranger(`/?tessary_token=${token}`)).location!)).text).not.toContain(anna.email)
})

test('a new data folder has its flags, and edits of their file take effect at once', async () => {
  const file = join(dataFolder, 'feature-flags.json')
  const read = async (): Promise<Record<string, Toggle>> => {
    const { toggles } = await (await fetch(cloudAddresses(cloud.address).featureFlagsUrl)).json()
    return Object.fromEntries(toggles.map((toggle: Toggle) => [toggle.name, toggle]))
  }
  const [on, off] = [{ enabled: true }, { enabled: false }]
  expect(await read()).toMatchObject({ quickIngest: on, duplicateDetection: on, demoMode: off, shipViaPlugin: off })

  writeFileSync(file, '{ "quickIngest": { "sessionGapMinutes": 90 }, "darkMode": false, "manualPresetTraining": true }')
  const edited = await read()
  const payload = { type: 'json', value: '{"sessionGapMinutes":90}' }
  expect(edited).toMatchObject({ quickIngest: { ...on, variant: { ...on, payload } }, darkMode: off })
  // without this, nothing leads there
  expect(edited.manualPresetTraining!.variant.payload!.value).toContain('"profilesHome":true')
  writeFileSync(file, '{ "quickIngest": ')
  expect(await read()).toEqual(edited) // an incomplete edit changes nothing
})

test('events are kept in order and without duplicates, only from signed-in users', async () => {
  const token = await signUp()
  const socket = new WebSocket(eventsAddress())
  await once(socket, 'open')
  const say = async (command: SocketCommand): Promise<SocketAnswer> => {
    socket.send(JSON.stringify(command))
    const [answer] = await once(socket, 'message')
    return JSON.parse(String(answer))
  }
  const event = (id: string) => ({ id, topic: 'tessary_x', data: { id }, occurred_at: 1, vsn: 4 })

  expect(await say({ cmd: 'publish_event', event: event('0') })).toMatchObject({ errors: [{ status: 401 }] })
  expect(await say({ cmd: 'auth', token: 1 as never })).toMatchObject({ errors: [{ status: 500 }] })
  expect(await say({ cmd: 'auth', token: 'x' })).toMatchObject({ errors: [{ code: 'cg.common.102' }] })
  expect(await say({ cmd: 'auth', token })).toEqual({ msg: 'welcome' })
  for (const id of ['2', '1', '2'])
    expect(await say({ cmd: 'publish_event', event: event(id) })).toEqual({ data: { id, topic: 'tessary_x' } })
  expect(await say({ cmd: 'set_meta', key: '', value: { app: {} } })).toEqual({ data: { meta: {} } })
  socket.send('ping')
  expect(String((await once(socket, 'message'))[0])).toBe('pong')
  socket.close()
  expect(readEvents(dataFolder)).toEqual([event('2'), event('1')])
})

test('a support pack arrives complete, once for each address, and its name cannot leave the folder', async () => {
  const answer = await call('GET', '/support-packs/upload-url?filename=../../2026-01-01-10:00:00-user-1')
  const address = answer.body.data.attributes['upload-url']
  const put = () => fetch(address, { method: 'PUT', body: 'zip' })
  expect((await put()).status).toBe(200)
  expect((await put()).status).toBe(403)
  const folder = join(dataFolder, 'support-packs')
  const [pack, ...others] = readdirSync(folder)
  expect(others).toEqual([])
  expect(pack).toMatch(/-2026-01-01-10-00-00-user-1\.zip$/)
  expect(readFileSync(join(folder, pack!), 'utf8')).toBe('zip')
})

test('tests can make the cloud slow, refusing, forgetful or unreachable while it runs', async () => {
  const token = await signUp()
  setSwitches(dataFolder, { status: { getUser: 503 } })
  expect((await call('GET', '/user', { token })).status).toBe(503)
  expect((await call('GET', '/accounts', { token })).status).toBe(200)
  setSwitches(dataFolder, { tokenLifetimeSeconds: 0 })
  const expired = (await logIn(anna)).body.access_token
  expect((await call('GET', '/user', { token: expired })).status).toBe(401)
  setSwitches(dataFolder, { unreachable: true })
  await expect(call('GET', '/user', { token })).rejects.toThrow('fetch failed')
  setSwitches(dataFolder, { delayMs: 50 })
  const start = performance.now()
  expect((await call('GET', '/user', { token })).status).toBe(200)
  expect(performance.now() - start).toBeGreaterThan(45)
  setSwitches(dataFolder, {})
})

test('no password is stored, no secret is logged, and only the user can read the key', async () => {
  const token = await signUp()
  await logIn({ ...anna, password: 'wrong password' })
  await call('POST', '/log-in', { body: { data: { attributes: { password: anna.password } } } })
  const files = readdirSync(dataFolder).filter(name => statSync(join(dataFolder, name)).isFile())
  const kept = files.map(name => readFileSync(join(dataFolder, name), 'latin1')).join()
  for (const secret of [anna.password, 'wrong password', token]) {
    expect(kept).not.toContain(secret)
    expect(log.join()).not.toContain(secret)
  }
  expect(statSync(join(dataFolder, 'key')).mode & 0o077).toBe(0)
})

test('after a crash, the cloud returns at the same address, which no other program can take meanwhile', async () => {
  const token = await signUp()
  process.kill(cloud.processId()!, 'SIGKILL')
  const stranger = createServer().listen(Number(new URL(cloud.address).port), '127.0.0.1')
  await expect(once(stranger, 'listening')).rejects.toThrow('EADDRINUSE')
  await expect
    .poll(() => call('GET', '/user', { token }).catch(() => ({})), { timeout: 60_000 })
    .toMatchObject({ status: 200 })
})

test('the cloud starts even if another program takes its port at that moment', async () => {
  const { port } = new URL(cloud.address)
  await cloud.end()
  const theirs = new BoundSocket({ host: '127.0.0.1', port: Number(port) })
  const starting = start()
  await using _ = createServer().listen(theirs)
  await starting
  expect(new URL(cloud.address).port).not.toBe(port)
  expect((await call('GET', '/user', { token: await signUp() })).status).toBe(200)
})

test('the cloud starts even while that of the previous run is still closing its data', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
  openCloudData(folder).close()
  const hold = `const db = new (require('node:sqlite').DatabaseSync)(process.argv[1])
    db.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN IMMEDIATE; DELETE FROM events; COMMIT')
    console.log('held')
    setTimeout(() => process.exit(), 300)`
  const former = spawn(process.execPath, ['-e', hold, join(folder, 'cloud.db')], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  await once(former.stdout, 'data')
  openCloudData(folder).close()
  rmSync(folder, { recursive: true })
})

test('unreadable accounts do not prevent a new one from being created', async () => {
  await cloud.end()
  writeFileSync(join(dataFolder, 'cloud.db'), 'torn')
  await start()
  expect((await call('GET', '/user', { token: await signUp() })).status).toBe(200)
})

async function start() {
  cloud = await startCloud({ dataFolder, version: '1.0.0', log: line => log.push(line) })
}

const signUp = () => createAccount(cloud.address, anna)

const logIn = (attributes: object) => call('POST', '/log-in', { body: { data: { type: 'users', attributes } } })
const eventsAddress = () => `${cloudAddresses(cloud.address).coreGatewayWebSocketUrl}/events/rt`

async function call(method: string, path: string, given: { token?: string; body?: object } = {}) {
  const headers = { Origin: APPLICATION_ORIGIN, ...(given.token && { Authorization: `Bearer ${given.token}` }) }
  const body = given.body && JSON.stringify(given.body)
  const answer = await fetch(cloudAddresses(cloud.address).coreGatewayApiUrl + path, { method, headers, body })
  return { status: answer.status, body: await answer.json() }
}

/** Creates a browser that keeps cookies and fills in forms. */
function openBrowser(languages = 'en') {
  let cookie = ''
  const go = async (path: string, body?: URLSearchParams) => {
    const headers = { cookie, 'accept-language': languages, ...(body && { origin: cloud.address }) }
    const answer = await fetch(cloud.address + path, {
      method: body ? 'POST' : 'GET',
      body,
      headers,
      redirect: 'manual',
    })
    cookie = answer.headers.get('set-cookie')?.split(';')[0] ?? cookie
    return { status: answer.status, location: answer.headers.get('location'), text: await answer.text() }
  }
  const submit = (page: { text: string }, action: string, fields: object = {}) => {
    return go('/tessary/auth', new URLSearchParams({ action, token: formTokenOf(page.text), ...fields }))
  }
  return Object.assign((path: string) => go(path), { submit })
}
