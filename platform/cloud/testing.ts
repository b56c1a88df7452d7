import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { UsageEvent } from './contract.ts'

export { type Switches, setSwitches } from './switches.ts'

/** The events that the application has sent so far, in their order, while the cloud runs or after it. */
export function readEvents(dataFolder: string): UsageEvent[] {
  const db = new DatabaseSync(join(dataFolder, 'cloud.db'), { readOnly: true })
  const rows = db.prepare('SELECT event FROM events ORDER BY place').all() as { event: string }[]
  db.close()
  return rows.map(row => JSON.parse(row.event))
}

/** Signs a newcomer up on the account pages, as a browser does, and gives the app token that they hand over. */
export async function createAccount(address: string, fields: { email: string; password: string; name?: string }) {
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
