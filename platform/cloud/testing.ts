import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { cloudAddresses, type UsageEvent } from './contract.ts'

export { type Switches, setSwitches } from './switches.ts'

/** Returns the events that the application has sent so far, in order. The cloud may be running or not. */
export function readEvents(dataFolder: string): UsageEvent[] {
  const db = new DatabaseSync(join(dataFolder, 'cloud.db'), { readOnly: true })
  const rows = db.prepare('SELECT event FROM events ORDER BY place').all() as { event: string }[]
  db.close()
  return rows.map(row => JSON.parse(row.event))
}

interface NewUser {
  email: string
  password: string
  name?: string
}

/** Creates an account and returns an app token. */
export async function createAccount(address: string, fields: NewUser): Promise<string> {
  const { coreGatewayApiUrl: api } = cloudAddresses(address)
  const headers = { Authorization: `Bearer ${await signUpForLink(address, fields)}` }
  const { refresh_token } = await (await fetch(`${api}/web/token`, { headers })).json()
  const body = JSON.stringify({ data: { type: 'users', attributes: { refresh_token } } })
  return (await (await fetch(`${api}/log-in`, { method: 'POST', body })).json()).access_token
}

/** Creates an account on the account pages, as a browser does, and returns the token of the resulting link. */
export async function signUpForLink(address: string, fields: NewUser): Promise<string> {
  const page = await fetch(`${address}/trial/tessary`)
  const cookie = page.headers.get('set-cookie')!.split(';')[0]!
  const token = formTokenOf(await page.text())
  const answer = await fetch(`${address}/tessary/auth`, {
    method: 'POST',
    headers: { cookie, origin: address },
    body: new URLSearchParams({ action: 'create', token, ...fields }),
  })
  return linkedToken(await answer.text())
}

export const formTokenOf = (page: string) => /name="token" value="([^"]+)"/.exec(page)![1]!
export const linkedToken = (page: string) => /orvelletessary:\/\/auth\?token=([\w.-]+)&#38;"/.exec(page)![1]!
