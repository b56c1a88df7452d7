/*
 * Sends the running program each of three messages that make it start again, and checks which
 * files in its data folder survive. Every case first writes the files it names, then waits for the
 * new start to report itself, and only then looks at the disk. The table gives the message, the
 * files that stay and the files that go.
 */
import { access, mkdir, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { expect, test } from 'vitest'
import type { PageToMain } from '../../src/shell/channels.ts'
import { type App, lastAct, startApp, until } from './app.ts'

const exists = (file: string) =>
  access(file).then(
    () => true,
    () => false,
  )

test.each<[keyof PageToMain, string[], string[]]>([
  ['restart-app', ['previewCache/1.jpg', 'featureFlags.json', 'edit/note', 'cloud/note'], []],
  ['purge-database', ['featureFlags.json', 'edit/note', 'cloud/note'], ['previewCache/1.jpg']],
  ['clear-app-data-cache', ['cloud/note'], ['previewCache/1.jpg', 'featureFlags.json', 'edit/note']],
])('%s starts the program again', async (channel, kept, deleted) => {
  await using app = await startApp()
  for (const name of [...kept, ...deleted]) {
    const file = path.join(app.data, name)
    await mkdir(path.dirname(file), { recursive: true })
    await writeFile(file, '{}')
  }
  const old = app.process.pid!
  // A running ingest does not delay the restart, because the engine is stopped before.
  await app.page.evaluate(() => {
    const payload = { id: 'i', projectId: 'p', status: 'Copying' }
    Object(globalThis).dt.store.dispatch({ type: 'projects/ingestionStatusUpdated', payload })
  })
  // Listening begins before the message is sent, so the line cannot be missed however fast the
  // program returns.
  const again = nextReadyLine(app)
  await lastAct(app.page.evaluate(name => tessaryApi.messages.send(name), channel as 'restart-app'))
  await again
  expect(await Promise.all(kept.map(name => exists(path.join(app.data, name))))).not.toContain(false)
  expect(await Promise.all(deleted.map(name => exists(path.join(app.data, name))))).not.toContain(true)
  // The new program may report before the old one has ended, so its process id is awaited to
  // vanish.
  await until(async () => !(await app.processes()).some(({ id }) => id === old))
})

function nextReadyLine(app: App): Promise<void> {
  return new Promise(resolve => {
    createInterface(app.process.stdout!).on('line', line => line.includes('"ready"') && resolve())
  })
}
