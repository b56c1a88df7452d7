/*
 * Runs the program three times on one data folder: closed properly, killed while the cloud is
 * away, and started once more with the cloud back. Events that could not be sent wait in the
 * page's IndexedDB, where `isStored` finds them, and `readEvents` tells what has reached the
 * cloud. At the end the events are grouped by run and checked for gaps, order and user. Secrets
 * collected on the way are then searched for in the events and the log files.
 */
import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { signInLink, type UsageEvent } from '../../platform/cloud/contract.ts'
import { readEvents, setSwitches, signUpForLink } from '../../platform/cloud/testing.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { closeWindow, launch, startApp, until } from './app.ts'

test('usage events outlive a killed page and a cloud that is away: all arrive once, in order, and tell no secret', async () => {
  const data = await mkdtemp(join(tmpdir(), 'tessary-events-'))
  const folder = await makeShoot({ count: 3, size: 600 })
  const cloud = join(data, 'cloud')
  const hasArrived = (wanted: string) => readEvents(cloud).some(({ topic }) => topic === wanted)
  const secrets: string[] = []
  try {
    {
      await using app = await startApp({ data, folder, signedOut: true })
      const token = await signUpForLink(app.cloud!, { email: 'anna@example.com', password: 'sheep over hedges' })
      // The last part of the engine's address is treated as a secret, like the token of the link.
      secrets.push(token, app.engine.split('/').at(-1)!)
      // Listening starts before the link is used, so the first pair of tokens is caught as well.
      app.page.on('response', async response => {
        if (!response.url().endsWith('/web/token')) return
        const tokens = await response.json().catch(() => undefined) // the window may already be closing
        if (tokens) secrets.push(tokens.access_token, tokens.refresh_token)
      })
      await once(await launch(data, { args: [signInLink('orvelletessary', token)] }), 'exit')
      await app.page.getByTestId('active-image-name').waitFor()
      // Depending on speed the event was sent or still waits in the queue. Either is enough to
      // close the window without losing it.
      await until(
        async () => hasArrived('tessary_import_finished') || (await isStored(app.page, 'tessary_import_finished')),
      )
      await closeWindow(app.page)
      await app.gone()
    }
    const toldBefore = readEvents(cloud).length // a slow first run has sent some
    {
      setSwitches(cloud, { unreachable: true })
      await using app = await startApp({ data })
      await filterByStars(app.page, 5)
      await until(() => isStored(app.page, 'tessary_filter_used'))
    } // the application is killed here
    // The filter event is stored by now, so an unchanged count shows that nothing left the machine
    // during the second run.
    expect(readEvents(cloud)).toHaveLength(toldBefore)

    setSwitches(cloud, {})
    await using app = await startApp({ data })
    // `Map.groupBy` keeps its keys in the order of first appearance, so index 0 is the run whose
    // events arrived first.
    const arrived = () => [...Map.groupBy(readEvents(cloud), event => event.data.run_id).values()].map(withEndInPlace)
    await until(() => arrived()[2]?.some(({ topic }) => topic === 'tessary_machine_specs')) // slow runs sent it before
    const runs = arrived()
    // Numbers must run 1, 2, 3 without a break. A lost event would give 1, 2, 4, and one sent
    // twice 1, 2, 2.
    for (const events of runs)
      expect(events.map(event => event.data.log_sequence)).toEqual(events.map((_, at) => at + 1))
    expect(runs.map(([first]) => first!.topic)).toEqual(Array(3).fill('tessary_app_session_started'))
    // The position is the run: the closed one tells its end, the killed one its filter, and the
    // last one the machine.
    const expected = ['tessary_app_session_ended', 'tessary_filter_used', 'tessary_machine_specs']
    for (const [run, topic] of expected.entries()) expect(runs[run]!.map(event => event.topic)).toContain(topic)
    const imported = runs[0]!.find(({ topic }) => topic === 'tessary_import_finished')!
    expect(Object.values(imported.data.image_ids_to_image_types as object)).toEqual(Array(3).fill(['JPG']))
    expect(new Set(runs.map(events => events.at(-1)!.user_id)).size).toBe(1)
    // The third run's first event must already carry the user, although nobody signed in during
    // that run.
    expect(runs[2]![0]!.user_id).toBeTruthy()

    // The program is ended before the search, so that what it writes while quitting is looked
    // through too.
    await app.end()
    const texts = [JSON.stringify(readEvents(cloud)), ...(await logsIn(data))]
    // At least one log file has to be found, or the search through the logs would prove nothing.
    expect(texts.length).toBeGreaterThan(1)
    // The link's token and the engine's part make two, and two pairs of tokens bring it to six.
    expect(secrets.length).toBeGreaterThanOrEqual(6) // two pairs come with the link, and one half a minute later
    for (const secret of secrets) for (const text of texts) expect(text).not.toContain(secret)
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})

/** The end of a run is told at once, so it may overtake events that still wait. */
function withEndInPlace(events: UsageEvent[]): UsageEvent[] {
  const end = events.find(({ topic }) => topic === 'tessary_app_session_ended')
  // Arrivals 1, 2, 4, 3 with the end numbered 4 become 1, 2, 3, 4. Other events keep their order
  // of arrival, so disorder among them still fails the test.
  return end ? events.filter(event => event !== end).toSpliced(Number(end.data.log_sequence) - 1, 0, end) : events
}

const filterByStars = (page: Page, stars: number): Promise<unknown> =>
  page.evaluate(filterParam => {
    const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
    store.dispatch({ type: 'images/filterValueAdded', payload: { filterType: 'SHOW_BY_RATING', filterParam } })
  }, stars)

const isStored = (page: Page, topic: string): Promise<boolean> =>
  page.evaluate(
    topic =>
      new Promise<boolean>((resolve, reject) => {
        const opening = indexedDB.open('orvelle-tessary-analytics')
        opening.onerror = () => reject(opening.error)
        opening.onsuccess = () => {
          const reading = opening.result.transaction('event-queue').objectStore('event-queue').getAll()
          reading.onerror = () => reject(reading.error)
          reading.onsuccess = () => {
            // The connection is closed before answering, since an open one could hold up a later
            // upgrade or deletion of the database.
            opening.result.close()
            // A queued command need not carry an event, hence the `?.`.
            resolve(reading.result.some(({ command }) => command.event?.topic === topic))
          }
        }
      }),
    topic,
  )

async function logsIn(folder: string): Promise<string[]> {
  // A recursive `readdir` gives paths relative to the folder, which is why they are joined to it
  // again below.
  const files = (await readdir(folder, { recursive: true })).filter(name => name.endsWith('.log'))
  return Promise.all(files.map(name => readFile(join(folder, name), 'utf8')))
}
