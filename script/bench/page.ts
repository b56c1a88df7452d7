// Measures how fast the program responds in a real window, with made-up projects of several sizes and one key press
// after another. It prints numbers and checks nothing. Numbers in the command choose the sizes, words choose the lines
// that contain them.

import { readFile } from 'node:fs/promises'
import { makersStyles } from '../../platform/engine/develop/makers.ts'
import type { AppStore } from '../../src/core/store.ts'
import { type App, startApp, until } from '../../test/e2e/app.ts'
import { startStandIn } from './standIn.ts'
import { paintedAfterKey, timeKeys } from './timeKeys.ts'

declare const dt: {
  decodedPictures(): { bytes: number; allowed: number }
  seen(): string
  store: AppStore
}

const PRESSES = 150
const presets = makersStyles.map(({ style }) => style.id)
const sizes = process.argv.slice(2).map(Number).filter(Boolean)
const words = process.argv.slice(2).filter(word => !Number(word))
/** With 2, pixels are as dense as on a 4K screen. */
const density = Number(process.env.DENSITY || 1)

if (!sizes.length && isWanted('the way home')) await measureHome()
if (!sizes.length && isWanted('seen')) await measureSeen()
for (const count of sizes.length ? sizes : [1_000, 10_000, 50_000]) {
  const engine = await startStandIn(count)
  const screen = `${1920 * density}x${1080 * density} devicePixelRatio=${density}`
  await using app = await startApp({
    env: { DEBUG_BUILD: 'true', BENCHMARK_TEST: 'true', QUORRIN_PORT: String(engine.port), TESSARY_SCREEN: screen },
  })
  const { page } = app
  if (density === 1) await page.setViewportSize({ width: 1920, height: 1080 })
  else await fillScreen(app) // changing only the page's size would keep the usual pixel density
  console.log(`\n${count.toLocaleString('en')} images`)

  const opened = performance.now()
  await card(app, engine.project).dblclick()
  await until(async () => !(await isLate(app)))
  print('opening to first picture', `${Math.round(performance.now() - opened)} ms`)

  await page.evaluate(timeKeys)
  await measure(app, 'arrow key to painted picture', () => 'ArrowDown')
  await measure(app, 'digit to painted star', press => String((press % 5) + 1))
  // switches the filter on and off by turns
  await measure(app, 'filter key to the new strip', press => `Shift+Digit${(Math.floor(press / 2) % 5) + 1}`)
  await line('filter key to all its thumbnails', () => measureFiltered(app))
  await line('menu of 300 people', () => measurePeople(app))
  await applyPreset(app, 0)
  await measure(app, 'arrow key, in a preset', () => 'ArrowDown')
  await page.keyboard.press('Shift+P')
  await measure(app, 'arrow key, beside the presets', () => 'ArrowDown')
  await measure(app, 'digit, beside the presets', press => String((press % 5) + 1))
  await page.keyboard.press('Shift+P')
  await measure(app, 'key of another preset', () => 'b', false)
  await line('preset under the pointer to its picture', () => tryPresets(app))
  await line('a preset for all, then a star', () => styleAll(app))
  await applyPreset(app)
  const stop = engine.report(500)
  await measure(app, 'arrow key, 500 engine events a second', () => 'ArrowDown')
  await measure(app, 'digit, 500 engine events a second', press => String((press % 5) + 1))
  stop()
  await line('arrow key held down', () => holdDown(app))
  await page.keyboard.press('/')
  await line('arrow key to its close-ups', () => measureCloseUps(app))
  await line('arrow key held down, with close-ups', () => holdDown(app))
  await page.keyboard.press('/')
  await page.keyboard.press('Control+A')
  await page.keyboard.press('Shift+ArrowUp')
  await measure(app, 'Shift and an arrow, nearly all selected', press => `Shift+Arrow${press % 4 < 2 ? 'Up' : 'Down'}`)
  await line('all selected, then a star', () => rateAll(app, engine, count))
  await page.keyboard.press('Home') // held down, the arrow comes past the last of 1,000 photographs
  await until(async () => !(await isLate(app)))
  await page.getByTestId('main-image-overlay').click()
  await page.getByTestId('zoomed-image').waitFor({ state: 'attached' })
  await measure(app, 'arrow key, zoomed in', () => 'ArrowDown')
  await line('dragging the zoomed photograph', () => drag(app))
  await page.keyboard.press('Escape')
  await line('key to another view', () => measureViews(app))
  await page.keyboard.press('ArrowDown') // moves the strip away from the end of the selection
  await line('wheel over the filmstrip', () => wheelOver(app, 100, 500))
  await page.keyboard.press('s')
  await measure(app, 'scene key in the scenes view', press => (press % 8 < 4 ? 'ArrowRight' : 'ArrowLeft'))
  await line('wheel over the scenes strip', () => wheelOver(app, 100, 500))
  await page.keyboard.press('g')
  await page.getByRole('option').first().waitFor()
  await line('wheel over the grid', () => wheelOver(app, 900, 500))
  await measure(app, 'arrow in the grid to its mark', () => 'ArrowRight', false)
  await page.keyboard.press('e')
  await until(async () => !(await isLate(app)))
  await line('tab to its last photograph', () => measureTabs(app))
  await measure(app, 'arrow key, with ten tabs', () => 'ArrowDown')
  await line('the ship form, and its filters', () => measureShipForm(app))
  print('memory', `${await memoryOf(app)} MB`)
  const { bytes, allowed } = await page.evaluate(() => dt.decodedPictures())
  print('decoded pictures', `${Math.round(bytes / 1e6)} of ${Math.round(allowed / 1e6)} MB`)
  engine.end()
}

async function fillScreen({ page }: App): Promise<void> {
  const tools = await page.context().newCDPSession(page)
  const { windowId } = await tools.send('Browser.getWindowForTarget')
  await tools.send('Browser.setWindowBounds', { windowId, bounds: { left: 0, top: 0, width: 1920, height: 1080 } })
  await page.waitForFunction(() => innerWidth === 1920 && innerHeight === 1080)
}

/** Measures the time from the click that leads home until all shoots are shown. */
async function measureHome(): Promise<void> {
  const engine = await startStandIn(1000, { others: 999 })
  await using app = await startApp({ env: { DEBUG_BUILD: 'true', QUORRIN_PORT: String(engine.port) } })
  const { page } = app
  await page.setViewportSize({ width: 1920, height: 1080 })
  console.log('\n1,000 projects')
  const times: number[] = []
  for (let visit = 0; visit < 9; visit++) {
    await page.locator('[data-project]').first().dblclick()
    await page.getByTestId('active-image-name').waitFor()
    const shown = page.evaluate(timeHome)
    await page.getByTestId('go-to-home').click()
    times.push(await shown)
  }
  times.sort((a, b) => a - b)
  print('the way home', `median ${times[4]!.toFixed()} ms, longest ${times.at(-1)!.toFixed()} ms`)
  engine.end()
}

/** Measures from the next click to the frame after the one that shows the cards. */
function timeHome(): Promise<number> {
  return new Promise(done =>
    addEventListener(
      'click',
      ({ timeStamp }) => {
        const look = () => {
          if (document.querySelector('[data-project]')) requestAnimationFrame(now => done(now - timeStamp))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      },
      { once: true, capture: true },
    ),
  )
}

/** Counts what each frame shows while somebody moves quickly through a shoot that was just opened. */
async function measureSeen(): Promise<void> {
  const engine = await startStandIn(5000)
  await using app = await startApp({ env: { DEBUG_BUILD: 'true', QUORRIN_PORT: String(engine.port) } })
  const { page } = app
  await page.setViewportSize({ width: 1920, height: 1080 })
  console.log('\n5,000 images')
  await card(app, engine.project).dblclick()
  await until(async () => (await page.evaluate(() => dt.seen())) !== 'ground')
  for (const [name, keys] of [
    ['seen while an arrow is held', Array(PRESSES).fill('ArrowDown')],
    ['seen after a jump to the end', ['End', ...Array(PRESSES).fill('ArrowUp')]],
  ] as const) {
    const frames = await page.evaluateHandle(watchFrames)
    for (const key of keys) {
      await page.keyboard.down(key)
      await new Promise(pause => setTimeout(pause, 30))
    }
    for (const key of new Set(keys)) await page.keyboard.up(key)
    const counted = Object.entries(await frames.jsonValue())
    const all = counted.reduce((sum, [, count]) => sum + count, 0)
    print(name, counted.map(([what, count]) => `${what} ${Math.round((100 * count) / all)} %`).join(', '))
  }
  engine.end()
}

function watchFrames(): Record<string, number> {
  const frames: Record<string, number> = {}
  const count = () => {
    frames[dt.seen()] = (frames[dt.seen()] ?? 0) + 1
    requestAnimationFrame(count)
  }
  count()
  return frames
}

function card({ page }: App, project: string) {
  return page.getByTestId(`project-box-${project}`)
}

/** Measures from the key press to the first frame in which each thumbnail of the strip has its picture. */
async function measureFiltered({ page }: App): Promise<string> {
  const times: number[] = []
  await page.keyboard.down('Shift')
  for (let press = 0; press < 60; press++) {
    await page.evaluate(timeWhole, [{ within: '[data-filmstrip]', of: '[role=option]', has: 'canvas' }])
    await page.keyboard.press(`Digit${(Math.floor(press / 2) % 5) + 1}`)
    times.push(...(await whole(page)))
    await page.waitForTimeout(100)
  }
  await page.keyboard.up('Shift')
  times.sort((a, b) => a - b)
  return `median ${times[30]!.toFixed()} ms, p95 ${times[57]!.toFixed()} ms`
}

/** Measures from the click until the menu is open, and until the visible faces are shown. */
async function measurePeople({ page }: App): Promise<string> {
  await page.evaluate(() => {
    const projectId = dt.store.getState().images.projectId!
    dt.store.dispatch({ type: 'images/filtersOpenSet', payload: true })
    dt.store.dispatch({ type: 'projects/addActiveFilterType', payload: { projectId, filter: 'SHOW_BY_PERSON' } })
  })
  const times: number[][] = []
  const button = page.getByRole('button', { name: 'Filter by People' })
  for (let visit = 0; visit < 10; visit++) {
    await page.evaluate(timeWhole, [
      { within: '[role=menu]', of: '[role=menuitemcheckbox]', has: '*' },
      { within: '[role=menu]', of: 'img', has: '' },
    ])
    await button.click()
    times.push(await whole(page))
    await page.keyboard.press('Escape')
    await page.waitForTimeout(300)
  }
  await page.evaluate(() => void dt.store.dispatch({ type: 'images/filtersOpenSet', payload: false }))
  const first = times.shift()!
  const longest = [0, 1].map(at => Math.max(...times.map(pair => pair[at]!)).toFixed())
  return `longest ${longest[0]} ms, its faces ${longest[1]} ms; at first ${first.map(time => time.toFixed()).join(' and ')} ms`
}

interface Whole {
  within: string
  of: string
  /** A selector for what each element must contain. Without it, the elements are pictures. */
  has: string
}
function whole(page: App['page']): Promise<number[]> {
  return page.evaluate(() => (globalThis as unknown as { whole: Promise<number[]> }).whole)
}

/**
 * Measures from the next key press or click to the first frame in which all visible elements of each kind are complete.
 */
function timeWhole(kinds: Whole[]): void {
  const isWhole = ({ within, of, has }: Whole) => {
    const place = document.querySelector(within)?.getBoundingClientRect()
    const isSeen = (element: Element) => {
      const { top, bottom, left, right } = element.getBoundingClientRect()
      return !!place && bottom > place.top && top < place.bottom && right > place.left && left < place.right
    }
    const seen = [...document.querySelectorAll(`${within} ${of}`)].filter(isSeen)
    return seen.length > 0 && seen.every(one => (has ? one.querySelector(has) : (one as HTMLImageElement).complete))
  }
  const begun = new Promise<number>(heard => {
    for (const event of ['keydown', 'click'])
      addEventListener(event, ({ timeStamp }) => heard(timeStamp), { once: true, capture: true })
  })
  const timed = async (kind: Whole) => {
    const start = await begun
    const frame = () => new Promise(requestAnimationFrame)
    for (await frame(); !isWhole(kind); ) await frame()
    return ((await frame()) as number) - start
  }
  Object.assign(globalThis, { whole: Promise.all(kinds.map(timed)) })
}

/**
 * Measures from the key press to the form, and from a click on a filter to the frame that shows the chosen photographs.
 */
async function measureShipForm({ page }: App): Promise<string> {
  const opened: number[] = []
  const filtered: number[] = []
  const timed = async (times: number[], event: string, selector: string, act: () => Promise<void>) => {
    await page.evaluate(timeElement, { event, selector })
    await act()
    times.push(await page.evaluate(() => (globalThis as unknown as Timing).seen))
    await new Promise(pause => setTimeout(pause, 300))
  }
  // photographs with these stars must exist before they can be chosen
  for (const key of ['4', 'ArrowDown', '5']) await page.keyboard.press(key)
  for (let visit = 0; visit < 6; visit++) {
    await timed(opened, 'keydown', '[data-testid=ship-images]', () => page.keyboard.press('Control+e'))
    for (const rating of [5, 4, 5, 4]) {
      const button = page.getByTestId(`rating-filter-button-${rating}`)
      const next = (await button.getAttribute('data-selected')) !== 'true'
      const selector = `[data-testid=rating-filter-button-${rating}][data-selected=${next}]`
      await timed(filtered, 'click', selector, () => button.click())
    }
    await page.keyboard.press('Escape')
  }
  const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!.toFixed()
  return `median ${median(opened)} and ${median(filtered)} ms`
}

function timeElement({ event, selector }: { event: string; selector: string }): void {
  ;(globalThis as unknown as Timing).seen = new Promise(done =>
    addEventListener(
      event,
      ({ timeStamp }) => {
        const look = () => requestAnimationFrame(document.querySelector(selector) ? now => done(now - timeStamp) : look)
        look()
      },
      { once: true, capture: true },
    ),
  )
}

/** Measures from the key press to the first frame in which the other view shows the photograph. */
async function measureViews({ page }: App): Promise<string> {
  const times: Record<string, number[]> = { grid: [], scenes: [], loupe: [] }
  for (let visit = 0; visit < 30; visit++) {
    const [view, key] = [
      ...([
        ['grid', 'g'],
        ['loupe', 'e'],
        ['scenes', 's'],
        ['loupe', 'e'],
      ] as const),
    ][visit % 4]!
    await page.evaluate(timeView, `/project/${view}`)
    await page.keyboard.press(key)
    times[view]!.push(await page.evaluate(() => (globalThis as unknown as Timing).seen))
    await new Promise(pause => setTimeout(pause, 300))
  }
  const longest = (view: string) => `${view} ${times[view]!.toSorted((a, b) => b - a)[0]!.toFixed()}`
  const all = Object.values(times)
    .flat()
    .toSorted((a, b) => a - b)
  return `median ${all[15]!.toFixed()} ms, p95 ${all[28]!.toFixed()} ms, longest ${['grid', 'scenes', 'loupe'].map(longest).join(', ')} ms`
}

function timeView(route: string): void {
  const name = document.querySelector('[data-testid=active-image-name]')?.textContent
  ;(globalThis as unknown as Timing).seen = new Promise(done =>
    addEventListener(
      'keydown',
      ({ timeStamp }) => {
        const look = () => {
          const large = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')
          const canvas = large ?? document.querySelector<HTMLCanvasElement>('[aria-current=true] canvas')
          const pixel = new OffscreenCanvas(1, 1).getContext('2d')! // most thumbnails cannot be read directly
          if (canvas?.width) pixel.drawImage(canvas, canvas.width / 2, canvas.height / 2, 1, 1, 0, 0, 1, 1)
          const [red, green, blue, alpha] = pixel.getImageData(0, 0, 1, 1).data
          const isLate = !alpha || (red === 255 && green === 0 && blue === 0)
          const isThere = dt.store.getState().surroundings.route === route && !!large !== route.endsWith('grid')
          const isSame = document.querySelector('[data-testid=active-image-name]')?.textContent === name
          if (isThere && isSame && !isLate) requestAnimationFrame(now => done(now - timeStamp))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      },
      { once: true, capture: true },
    ),
  )
}

/** Measures from the click on the large project's tab until the photograph is shown at which it was left. */
async function measureTabs(app: App): Promise<string> {
  const { page } = app
  const large = page.getByRole('tab').first()
  const name = page.getByTestId('active-image-name')
  const left = await name.textContent()
  const times: number[] = []
  for (let other = 1; other < 10; other++) {
    await page.getByTestId('go-to-home').click()
    await card(app, `other${other - 1}`).dblclick()
    await until(async () => (await name.textContent()) !== left && !(await isLate({ page })))
    const shown = page.evaluate(timeTab, left)
    await large.click()
    times.push(await shown)
  }
  times.sort((a, b) => a - b)
  return `median ${times[4]!.toFixed()} ms, longest ${times.at(-1)!.toFixed()} ms`
}

/** Measures from the next click to the frame that shows a photograph. */
function timeTab(name: string | null): Promise<number> {
  return new Promise(done =>
    addEventListener(
      'click',
      ({ timeStamp }) => {
        const look = () => {
          const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')
          const pixel = canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data
          const isShown = document.querySelector('[data-testid=active-image-name]')?.textContent === name
          const isLate = !pixel || (pixel[0] === 255 && pixel[1] === 0 && pixel[2] === 0)
          if (isShown && !isLate) done(performance.now() - timeStamp)
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      },
      { once: true, capture: true },
    ),
  )
}

/** Presses a key as quickly as a fast photographer does and waits for the frame that shows the result. */
async function measure(app: App, name: string, keyOf: (press: number) => string, isLarge = true): Promise<void> {
  if (!isWanted(name)) return
  const times: number[] = []
  let late = 0
  for (let press = 0; press < PRESSES; press++) {
    await app.page.keyboard.press(keyOf(press))
    times.push(await paintedAfterKey(app.page))
    if (isLarge && (await isLate(app))) late++
    await new Promise(pause => setTimeout(pause, 30))
  }
  times.sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor(times.length * part)]!.toFixed(1)
  print(name, `median ${at(0.5)} ms, p95 ${at(0.95)} ms${late ? `, ${late} pictures were not ready` : ''}`)
}

/** Measures from the key press to the frame after the one that shows all faces of the next photograph. */
async function measureCloseUps({ page }: App): Promise<string> {
  const times: number[] = []
  await page.getByTestId('close-up-face').first().waitFor()
  for (let press = 0; press < PRESSES; press++) {
    await page.evaluate(timeCloseUps)
    await page.keyboard.press('ArrowDown')
    times.push(await page.evaluate(() => (globalThis as unknown as Timing).seen))
    await new Promise(pause => setTimeout(pause, 150)) // the shortest time that somebody looks at them
  }
  times.sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor(times.length * part)]!.toFixed()
  return `median ${at(0.5)} ms, p95 ${at(0.95)} ms, longest ${times.at(-1)!.toFixed()} ms`
}

function timeCloseUps(): void {
  const seen = () => document.querySelector<HTMLElement>('[data-testid=close-up-face]')?.dataset.faceId
  const former = seen()
  ;(globalThis as unknown as Timing).seen = new Promise(done =>
    addEventListener(
      'keydown',
      ({ timeStamp }) => {
        const look = () => {
          const id = seen()
          const isNew = id && id !== former && id.startsWith(dt.store.getState().viewer.activeImageId!)
          if (isNew) requestAnimationFrame(now => done(now - timeStamp))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      },
      { once: true, capture: true },
    ),
  )
}

/** Applies a preset to the whole shoot, or none without `at`. */
async function applyPreset({ page }: App, at?: number): Promise<void> {
  const styleId = at === undefined ? 'no-preset' : presets[at]!
  await page.evaluate(styleId => {
    const projectId = dt.store.getState().images.projectId!
    dt.store.dispatch({ type: 'preEdit/applyPresetToAll', payload: { projectId, styleId, imageIds: [] } })
  }, styleId)
  await until(async () => !(await isLate({ page })))
}

/** Measures from the start of a preset's preview to the frame that shows it. */
async function tryPresets({ page }: App): Promise<string> {
  const times: number[] = []
  for (let turn = 0; turn < 60; turn++) {
    await page.keyboard.press('ArrowDown')
    await page.waitForTimeout(200)
    const time = await page.evaluate(timePreset, presets[4]!)
    if (time < 1000) times.push(time) // otherwise, the centre of the picture has not changed
    await page.evaluate(timePreset, null)
  }
  times.sort((a, b) => a - b)
  const at = (part: number) => times[Math.floor(times.length * part)]?.toFixed()
  return `median ${at(0.5)} ms, p95 ${at(0.95)} ms`
}

function timePreset(styleId: string | null): Promise<number> {
  const colour = () => {
    const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
    return canvas
      .getContext('2d')!
      .getImageData(canvas.width / 2, canvas.height / 2, 9, 9)
      .data.join()
  }
  const former = colour()
  const start = performance.now()
  dt.store.dispatch({ type: 'preEdit/setHoveredStyleId', payload: styleId })
  return new Promise(done => {
    const look = () => {
      const now = colour()
      const isLate = now === former || now.startsWith('255,0,0,')
      if (!isLate || performance.now() - start > 1000) done(performance.now() - start)
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
}

/**
 * Applies a preset as the button does while a filter hides some photographs, so that each gets its own. A key press
 * follows at once.
 */
async function styleAll({ page }: App): Promise<string> {
  const times: [number, number][] = []
  for (let turn = 0; turn < 9; turn++) {
    const painted = page.evaluate(timeStyleAll, presets[turn % 2]!)
    times.push([await painted, 0])
    await page.keyboard.press(String((turn % 5) + 1))
    times.at(-1)![1] = await paintedAfterKey(page)
    await page.waitForTimeout(1500)
  }
  const [all, star] = [0, 1].map(at =>
    times
      .map(pair => pair[at]!)
      .toSorted((a, b) => a - b)[4]!
      .toFixed(),
  )
  return `median ${all} ms to the painted frame, then ${star} ms to the star`
}

function timeStyleAll(styleId: string): Promise<number> {
  const { images, viewer } = dt.store.getState()
  const selectedAssetIds = images.images.ids.slice(1)
  const payload = { projectId: images.projectId, assetId: viewer.activeImageId, styleId, selectedAssetIds }
  const start = performance.now()
  dt.store.dispatch({ type: 'preEdit/setActivePreset', payload })
  return new Promise(done =>
    requestAnimationFrame(() => {
      const afterPaint = new MessageChannel()
      afterPaint.port1.onmessage = () => done(performance.now() - start)
      afterPaint.port2.postMessage(null)
    }),
  )
}

/** Measures the time until the star is painted, and how busy the window is until the engine has all ratings. */
async function rateAll({ page }: App, engine: { decisions: number }, count: number): Promise<string> {
  const painted: number[] = []
  const stops: number[] = []
  const saved: number[] = []
  for (let star = 1; star <= 9; star++) {
    await page.keyboard.press('Control+A')
    await page.waitForTimeout(500)
    await page.evaluate(timeStops)
    engine.decisions = 0
    await page.keyboard.press(String((star % 5) + 1))
    const start = performance.now()
    painted.push(await paintedAfterKey(page))
    await until(() => engine.decisions > count * 0.9) // some already have that star
    saved.push(performance.now() - start)
    await page.waitForTimeout(500)
    stops.push(await page.evaluate(endStops))
  }
  const [star, stop, all] = [painted, stops, saved].map(times => times.toSorted((a, b) => a - b)[4]!.toFixed())
  return `median ${star} ms, then no stop longer than ${stop} ms, saved after ${all} ms`
}

/** Finds the longest time in which the page was busy after the next painted key press. */
function timeStops(): void {
  const timing = globalThis as unknown as Timing & Stops
  const stops = { longest: 0 }
  timing.stops = stops
  const watch = async () => {
    await timing.painted
    let last = performance.now()
    const look = () => {
      const now = performance.now()
      stops.longest = Math.max(stops.longest, now - last)
      last = now
      if (timing.stops) setTimeout(look)
    }
    look()
  }
  addEventListener('keydown', () => queueMicrotask(watch), { once: true })
}
interface Stops {
  stops: { longest: number } | undefined
}
function endStops(): number {
  const timing = globalThis as unknown as Stops
  const { longest } = timing.stops!
  timing.stops = undefined
  return longest
}

/** Counts how many photographs are passed and how many of them appear in full. Each colour is another picture. */
async function holdDown({ page }: App): Promise<string> {
  const position = () => page.getByTestId('active-image-position').locator('b').textContent().then(Number)
  const before = await position()
  await page.evaluate(countPictures)
  const start = performance.now()
  for (let press = 0; press < 200; press++) await page.keyboard.down('ArrowDown')
  await page.keyboard.up('ArrowDown')
  const seconds = (performance.now() - start) / 1000
  const pictures = await page.evaluate(() => (globalThis as unknown as { pictures: number }).pictures)
  await until(async () => !(await isLate({ page })))
  const steps = (await position()) - before
  return `${Math.round(steps / seconds)} pictures a second, ${Math.round(pictures / seconds)} of them in full`
}

function countPictures(): void {
  const counted = Object.assign(globalThis, { pictures: 0 })
  let last = ''
  addEventListener('keydown', () =>
    requestAnimationFrame(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
      const colour = canvas
        .getContext('2d')!
        .getImageData(canvas.width / 2, canvas.height / 2, 1, 1)
        .data.join()
      if (colour !== last && colour !== '255,0,0,255') counted.pictures++
      last = colour
    }),
  )
}

/** Moves the picture in circles, like somebody looking for the sharpest eyelash. */
async function drag({ page }: App): Promise<string> {
  await page.mouse.move(1000, 500)
  await page.mouse.down()
  const counted = page.evaluate(countFrames, 2000)
  let isOver = false
  const frames = counted.finally(() => {
    isOver = true
  })
  for (let step = 0; !isOver; step++)
    await page.mouse.move(1000 + 200 * Math.cos(step / 20), 500 + 200 * Math.sin(step / 20))
  await page.mouse.up()
  return `${await frames} frames a second`
}

/** Measures the time between frames during continuous scrolling, and counts visible thumbnails without a picture. */
async function wheelOver({ page }: App, x: number, y: number): Promise<string> {
  await page.mouse.move(x, y)
  const watched = page.evaluate(watchScrolling, 2000)
  let isOver = false
  const result = watched.finally(() => {
    isOver = true
  })
  while (!isOver) {
    void page.mouse.wheel(0, 20) // 2,500 pixels a second, about as fast as anybody can follow
    await new Promise(pause => setTimeout(pause, 8))
  }
  const { p95, empty } = await result
  return `p95 ${p95.toFixed(1)} ms from frame to frame, ${empty} empty thumbnails`
}

/** Measures only between frames that both move, because the browser waits 17 ms after a frame without changes. */
function watchScrolling(duration: number): Promise<{ p95: number; empty: number }> {
  return new Promise(done => {
    const start = performance.now()
    const times: number[] = []
    let last = start
    let wasMoving = false
    let isMoving = false
    let empty = 0
    addEventListener('scroll', () => (isMoving = true), { capture: true })
    const look = (now: number) => {
      if (isMoving && wasMoving) times.push(now - last)
      last = now
      wasMoving = isMoving
      isMoving = false
      empty = Math.max(empty, document.querySelectorAll('[data-testid=thumbnail-loading-spinner]').length)
      if (now - start < duration) requestAnimationFrame(look)
      else done({ p95: times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)]!, empty })
    }
    requestAnimationFrame(look)
  })
}

function countFrames(duration: number): Promise<number> {
  return new Promise(done => {
    const start = performance.now()
    let frames = 0
    const count = (now: number) => {
      if (now - start > duration) done(Math.round((1000 * frames) / (now - start)))
      else requestAnimationFrame(count)
      frames++
    }
    requestAnimationFrame(count)
  })
}

interface Timing {
  seen: Promise<number>
  painted: Promise<number>
}

/** In benchmark runs, a red field marks a picture that is not ready. */
function isLate(app: Pick<App, 'page'>): Promise<boolean> {
  return app.page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')
    if (!canvas) return true
    const [red, green, blue] = canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data
    return red === 255 && green === 0 && blue === 0
  })
}

/** Returns the memory of all the application's processes together. Shared pages count once. */
async function memoryOf(app: App): Promise<number> {
  const sizes = (await app.processes()).map(async ({ id }) => {
    const text = await readFile(`/proc/${id}/smaps_rollup`, 'utf8').catch(() => '')
    return Number(/^Pss:\s+(\d+)/m.exec(text)?.[1] ?? 0)
  })
  return Math.round((await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1024)
}

function isWanted(name: string): boolean {
  return !words.length || words.some(word => name.includes(word))
}

async function line(name: string, measured: () => Promise<string>): Promise<void> {
  if (isWanted(name)) print(name, await measured())
}

function print(name: string, value: string): void {
  console.log(`  ${name.padEnd(40)}${value}`)
}
