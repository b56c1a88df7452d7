import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { signInLink, type UsageEvent } from '../../platform/cloud/contract.ts'
import { setSwitches, signUpForLink } from '../../platform/cloud/testing.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { closeWindow, launch, startApp, until } from './app.ts'

test('usage events outlive a killed page and a cloud that is away: all arrive once, in order, and tell no secret', async () => {
  const data = await mkdtemp(join(tmpdir(), 'tessary-events-'))
  const folder = await makeShoot({ count: 3, size: 600 })
  const cloud = join(data, 'cloud')
  const hasArrived = (wanted: string) => arrived(cloud).some(({ topic }) => topic === wanted)
  const secrets: string[] = []
  try {
    {
      await using app = await startApp({ data, folder, signedOut: true })
      const token = await signUpForLink(app.cloud!, { email: 'anna@example.com', password: 'sheep over hedges' })
      secrets.push(token, app.engine.split('/').at(-1)!)
      app.page.on('response', async response => {
        if (!response.url().endsWith('/web/token')) return
        const { access_token, refresh_token } = await response.json()
        secrets.push(access_token, refresh_token)
      })
      await once(await launch(data, { args: [signInLink('orvelletessary', token)] }), 'exit')
      await app.page.getByTestId('active-image-name').waitFor()
      await until(
        async () => hasArrived('tessary_import_finished') || (await isStored(app.page, 'tessary_import_finished')),
      )
      await closeWindow(app.page)
      await app.gone()
    }
    {
      setSwitches(cloud, { unreachable: true })
      await using app = await startApp({ data })
      await filterByStars(app.page, 5)
      await until(() => isStored(app.page, 'tessary_filter_used'))
    } // killed
    expect(arrived(cloud)).toEqual([])

    setSwitches(cloud, {})
    await using app = await startApp({ data })
    await until(() => hasArrived('tessary_machine_specs'))
    const runs = [...Map.groupBy(arrived(cloud), event => event.data.run_id).values()]
    for (const events of runs)
      expect(events.map(event => event.data.log_sequence)).toEqual(events.map((_, at) => at + 1))
    expect(runs.map(([first]) => first!.topic)).toEqual(Array(3).fill('tessary_app_session_started'))
    const expected = ['tessary_app_session_ended', 'tessary_filter_used', 'tessary_machine_specs']
    for (const [run, topic] of expected.entries()) expect(runs[run]!.map(event => event.topic)).toContain(topic)
    const imported = runs[0]!.find(({ topic }) => topic === 'tessary_import_finished')!
    expect(Object.values(imported.data.image_ids_to_image_types as object)).toEqual(Array(3).fill(['JPG']))
    expect(new Set(runs.map(events => events.at(-1)!.user_id)).size).toBe(1)
    expect(runs[2]![0]!.user_id).toBeTruthy()

    await app.end()
    const texts = [JSON.stringify(arrived(cloud)), ...(await logsIn(data))]
    expect([texts.length > 1, secrets.length]).toEqual([true, 6]) // two pairs: the link signs in once
    for (const secret of secrets) for (const text of texts) expect(text).not.toContain(secret)
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('what a photographer does from the first look to the copies is told with its circumstances, and no secret', async () => {
  const copies = await mkdtemp(join(tmpdir(), 'tessary-copies-'))
  try {
    const env = { TESSARY_DIALOG_ANSWERS: JSON.stringify([[copies]]) }
    await using app = await startApp({ folder: await makeShoot({ count: 4, size: 600 }), env })
    const { page } = app
    const cloud = join(app.data, 'cloud')
    const told = (topic: string) => arrived(cloud).filter(event => event.topic === `tessary_${topic}`)
    const hasArrived = (...topics: string[]) =>
      expect.poll(() => topics.filter(topic => !told(topic).length), { timeout: 60_000 }).toEqual([])
    await page.getByTestId('active-image-name').waitFor()
    await hasArrived('image_viewed')

    await page.keyboard.press('4')
    await page.keyboard.press('c')
    await page.getByTestId('crop-frame').waitFor()
    await page.keyboard.press('c')
    await page.getByTestId('crop-mode').waitFor({ state: 'detached' })
    await page.keyboard.press('f')
    await page.getByTestId('zen-mode').waitFor()
    await page.keyboard.press('f')
    await page.getByTestId('zen-mode').waitFor({ state: 'detached' })
    await page.getByRole('button', { name: 'Menu', exact: true }).click()
    for (const item of ['File', 'Copy File...']) await page.getByRole('menuitem', { name: item }).click()
    await hasArrived('copy_files_outcome', 'shipping_operation_completed')

    await hasArrived('project_created', 'initial_sort_key', 'metadata_reading_completed', 'rate_images_outcome')
    await hasArrived('crop_panel_opened', 'crop_panel_image_changed', 'zen_mode_opened', 'zen_mode_closed')
    expect(told('rate_images')[0]!.data).toMatchObject({ rating: '4', image_count: 1, project_creation_number: 1 })
    expect(told('image_viewed')[0]!.data).toMatchObject({ image_data_source: 'preview', style_id: null })
    const crop = { crop_left: 0, crop_right: 1, rotation: null, image_width: 600 }
    expect(told('crop_panel_closed')[0]!.data).toMatchObject({ ...crop, trigger: 'done' })
    expect(told('copy_files_outcome')[0]!.data).toMatchObject({ success: true, attempted_count: 1, success_count: 1 })
    const text = JSON.stringify(arrived(cloud))
    expect(text).not.toContain(app.engine.split('/').at(-1))
    expect(text).not.toMatch(/token(=|":")(?!\[REDACTED\])/)
  } finally {
    await rm(copies, { recursive: true, force: true })
  }
})

function arrived(cloud: string): UsageEvent[] {
  const db = new DatabaseSync(join(cloud, 'cloud.db'), { readOnly: true })
  const rows = db.prepare('SELECT event FROM events ORDER BY place').all() as { event: string }[]
  db.close()
  return rows.map(({ event }) => JSON.parse(event))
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
            opening.result.close()
            resolve(reading.result.some(({ command }) => command.event?.topic === topic))
          }
        }
      }),
    topic,
  )

async function logsIn(folder: string): Promise<string[]> {
  const files = (await readdir(folder, { recursive: true })).filter(name => name.endsWith('.log'))
  return Promise.all(files.map(name => readFile(join(folder, name), 'utf8')))
}
