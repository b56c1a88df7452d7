// Measures how soon the scenes of a new shoot are ranked while the program reads it, and how long the reading takes. A
// number in the command sets how many photographs there are. It prints numbers and checks nothing.

import { setTimeout as pause } from 'node:timers/promises'
import type { EngineEvents } from '../../platform/engine/contract.ts'
import { ImageStatus, PROJECT_COMPLETE_MASK, ProjectStatus } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import { launch, startApp } from '../../test/e2e/app.ts'
import { makeShoot } from '../../test/shoot.ts'

declare const dt: { store: AppStore }

interface Times {
  /** Milliseconds since the folder was opened, keyed by image id. */
  seen: Record<string, number>
  told: Record<string, number>
  shown: Record<string, number>
  scenes: Record<string, string>
  /** When the project reached each status, keyed by the bit of the status. */
  reached: Record<number, number>
  onScreen: string | null
}
declare const times: Times

const count = Number(process.argv[2] ?? 2000)
const folder = await makeShoot({ count })
await using app = await startApp()
const { page } = app
await page.evaluate(listen, { address: `${app.engine}/events`, assessed: ImageStatus.Assessments })
await launch(app.data, { folder })
while (!(await page.evaluate(mask => times.reached[mask], PROJECT_COMPLETE_MASK))) await pause(1000)
await pause(8000) // the last results may still be on their way
report(await page.evaluate(() => times))

/** Runs in the page and notes when the engine reports something, and when it becomes visible. */
function listen({ address, assessed }: { address: string; assessed: number }): void {
  let start = 0
  const now = () => performance.now() - start
  const times: Times = { seen: {}, told: {}, shown: {}, scenes: {}, reached: {}, onScreen: null }
  Object.assign(globalThis, { times })
  const events = new EventSource(address)
  const hear = <Name extends keyof EngineEvents>(name: Name, tell: (document: EngineEvents[Name]) => void) =>
    events.addEventListener(name, ({ data }) => tell(JSON.parse(data)))
  hear('project_status_changed', ({ data }) => {
    start ||= performance.now()
    times.reached[data.attributes.status] ??= now()
  })
  hear('asset_status_changed', ({ data }) => {
    if (data.attributes.status & assessed) times.seen[data.id] ??= now()
  })
  hear('scene_ready', ({ data }) => {
    for (const { attributes, relationships } of data) {
      const { id } = relationships!.asset!.data as { id: string }
      times.told[id] ??= now()
      times.scenes[id] = attributes.scene_id
    }
  })
  setInterval(() => {
    const { images, viewer } = dt.store.getState()
    times.onScreen ??= viewer.activeImageId
    for (const bucket of images.images.buckets)
      for (const image of bucket) if (image.firstPassPlusResult) times.shown[image.id] ??= now()
  }, 100)
}

function report({ seen, told, shown, scenes, reached, onScreen }: Times): void {
  const seconds = (ms: number | undefined) => (ms === undefined ? 'never' : `${(ms / 1000).toFixed(1)} s`)
  const line = (name: string, value: string) => console.log(`  ${name.padEnd(58)}${value}`)
  const firstWith = (bit: number) =>
    Math.min(...Object.entries(reached).flatMap(([s, at]) => (Number(s) & bit ? at : [])))
  line('capture times and all other metadata are read after', seconds(firstWith(ProjectStatus.MetadataRead)))
  const ranked = shown[onScreen!]
  const before = Object.values(seen).filter(at => at < ranked!).length
  line(
    'the scene on the screen is ranked after',
    `${seconds(ranked)}, ${before} photographs had been looked at by then`,
  )
  line(`all ${Object.keys(seen).length} photographs are looked at after`, seconds(firstWith(ProjectStatus.Assessments)))
  line('the shoot is complete after', seconds(reached[PROJECT_COMPLETE_MASK]))

  const members = [...Map.groupBy(Object.keys(scenes), id => scenes[id]!).values()]
  const latest = (ids: string[], of: Record<string, number>) => Math.max(...ids.map(id => of[id] ?? Number.NaN))
  const tell = (name: string, of: Record<string, number>) => {
    const waits = members.map(ids => latest(ids, of) - latest(ids, seen)).sort((a, b) => a - b)
    const at = (part: number) => seconds(waits[Math.floor((waits.length - 1) * part)])
    line(name, `median ${at(0.5)}, p95 ${at(0.95)}, longest ${at(1)}`)
  }
  console.log(`From the last photograph of a scene being looked at until its ranks (${members.length} scenes)`)
  tell('are told by the engine', told)
  tell('can be seen', shown)
}
