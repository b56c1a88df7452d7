// Records the program's films: `vite build && node script/films.ts`. Names in the command choose some of them. The
// films show what happens on screen at each key press or click. They contain no words of their own, so they are the
// same in every language.

import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type * as Mediabunny from 'mediabunny'
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { PROJECT_COMPLETE_MASK } from '../platform/engine/contract.ts'
import { makersStyles } from '../platform/engine/develop/makers.ts'
import type { AppStore } from '../src/core/store.ts'
import { rawFile } from '../test/camera.ts'
import { makeEditedShoots } from '../test/catalog.ts'
import { type App, startApp, until } from '../test/e2e/app.ts'

const root = join(import.meta.dirname, '..')
const photographs = join(root, 'src/onboarding/tutorial/pictures')
const media = join(root, 'src/app/public/media')
const size = { width: 1280, height: 720 }

/** A key and the number of seconds for which the film shows its result. */
type Step = readonly [key: string, seconds: number]
/** Parts of films: the photograph to start from and the steps that follow. */
const takes = {
  photographs: { from: 1, steps: keys('ArrowDown', 9, 0.6) },
  scenes: { from: 9, steps: keys('ArrowRight', 6, 1.1) },
  stars: {
    from: 11,
    steps: [
      ['5', 1],
      ['ArrowDown', 0.6],
      ['3', 0.8],
      ['ArrowDown', 0.6],
      ['ArrowDown', 0.6],
      ['x', 0.8],
      ['ArrowRight', 0.8],
      ['4', 0.9],
      ['ArrowRight', 0.8],
      ['8', 1],
    ],
  },
  closely: {
    from: 11,
    steps: [
      ['Space', 1.8],
      ['ArrowDown', 0.8],
      ['ArrowDown', 0.8],
      ['Space', 1],
    ],
  },
  overview: {
    from: 11,
    steps: [
      ['g', 2.4],
      ['s', 2.4],
      ['e', 1],
    ],
  },
  presets: {
    from: 17,
    steps: [...keys('b', 4, 1.2), ['ArrowRight', 0.9], ...keys('b', 3, 1.2), ['ArrowRight', 0.9], ...keys('b', 3, 1.2)],
  },
  styled: {
    from: 1,
    steps: [...keys('ArrowDown', 6, 0.9), ['g', 2.6], ['e', 0.9]],
  },
} satisfies Record<string, { from: number; steps: readonly Step[] }>
type Take = keyof typeof takes

/** The parts of each film. They repeat until its time is over. */
const films: Record<string, { seconds: number; takes: readonly Take[] }> = {
  quickstart: {
    seconds: 60,
    takes: ['photographs', 'scenes', 'stars', 'closely', 'overview', 'presets', 'styled'],
  },
  'apc-opt-out-existing-user-onboarding-part-1': { seconds: 29, takes: ['presets', 'styled', 'scenes', 'stars'] },
  'apc-opt-out-new-user-onboarding-part-1': { seconds: 32, takes: ['scenes', 'presets', 'styled', 'stars'] },
  'apc-opt-out-onboarding-part-2': { seconds: 10, takes: ['styled', 'scenes'] },
}
/** Shows how an AI preset is made from catalogs, as a list of buttons to press. */
const builder = {
  name: 'preset-builder',
  presses: [
    ['checkbox', 'Shoot 12'],
    ['checkbox', 'Shoot 11'],
    ['checkbox', 'Shoot 9'],
    ['button', 'Select All'],
    ['button', 'Upload & Train AI Preset'],
  ],
} as const
const asked = process.argv.slice(2)
const isAsked = (name: string) => !asked.length || asked.includes(name)

function keys(key: string, times: number, seconds: number): Step[] {
  return Array.from({ length: times }, () => [key, seconds])
}

interface Frame {
  /** The content of the window, as the address of a JPEG. */
  picture: string
  seconds: number
  key?: string
  /** The position of the mouse click at the end. */
  spot?: { x: number; y: number }
}

const folder = await mkdtemp(join(tmpdir(), 'film-'))
try {
  const shoot = join(folder, 'Summer')
  await writeShoot(shoot)
  await mkdir(media, { recursive: true })
  if (Object.keys(films).some(isAsked)) await filmShoot(shoot)
  if (isAsked(builder.name)) await filmBuilder(shoot)
} finally {
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
}
process.exit()

async function filmShoot(shoot: string): Promise<void> {
  await using app = await startApp({ folder: shoot })
  const { page } = app
  await prepare(page)
  const taken: Partial<Record<Take, Frame[]>> = {}
  for (const [name, { from, steps }] of Object.entries(takes) as [Take, { from: number; steps: readonly Step[] }][]) {
    if (name === 'presets') await offerPresets(page)
    if (name === 'styled') await applyPreset(page)
    await page.keyboard.press('Escape') // an earlier part may have ended in a close-up
    await page.keyboard.press('Home')
    for (let at = 1; at < from; at++) await page.keyboard.press('ArrowDown')
    await page.waitForTimeout(1500)
    taken[name] = []
    for (const [key, seconds] of steps) {
      await page.keyboard.press(key)
      const isDeveloped = name === 'presets' || name === 'styled'
      taken[name].push({ picture: await takePicture(page, isDeveloped ? 2500 : 900), key, seconds })
    }
    console.log(`${name}: ${steps.length} pictures`)
  }
  for (const [name, film] of Object.entries(films).filter(([name]) => isAsked(name))) {
    const frames = film.takes.flatMap(take => taken[take]!)
    await write(page, name, cut(frames, film.seconds))
  }
  if (isAsked('quickstart')) await writeStill('quickstart', taken.stars![0]!)
}

async function filmBuilder(shoot: string): Promise<void> {
  const originals = (await readdir(shoot)).filter(name => name.endsWith('.NEF')).map(name => join(shoot, name))
  const catalog = await makeEditedShoots({ folder: join(folder, 'Weddings'), count: 3000, originals, frames: 250 })
  const env = { QUORRIN_TEST_SWITCHES: 'true', TESSARY_DIALOG_ANSWERS: JSON.stringify([[catalog]]) }
  await using app = await startApp({ folder: shoot, env })
  const { page } = app
  await hideDrives(app)
  await page.setViewportSize(size)
  await darken(page)
  await page.addStyleTag({
    content: '[data-testid$=toast], [data-testid=quickstart-video-prompt] { display: none !important }',
  })
  await page.getByRole('button', { name: 'View my AI Presets' }).press('Enter')
  await page.getByRole('menuitem', { name: 'Train AI Presets manually' }).press('Enter')
  await page.getByRole('button', { name: 'Select Lightroom catalog' }).click()
  const frames: Frame[] = []
  const shoots = page.getByRole('checkbox')
  await shoots.first().waitFor()
  for (const [role, name] of builder.presses) {
    const button = page.getByRole(role, { name }).first()
    const { x, y, width, height } = (await button.boundingBox())!
    const spot = role === 'checkbox' ? { x: x + 23, y: y + 23 } : { x: x + width / 2, y: y + height / 2 }
    frames.push({ picture: await takePicture(page, 3000, { x: 0, y: 0, ...size }), spot, seconds: 2 })
    await page.mouse.click(spot.x, spot.y)
  }
  for (let at = 0; at < 3; at++)
    frames.push({ picture: await takePicture(page, 3000, { x: 0, y: 0, ...size }), seconds: 1.5 })
  // the preset has to be trained first
  await page.getByRole('button', { name: 'Use this AI Preset' }).waitFor({ timeout: 1_800_000 })
  frames.push({ picture: await takePicture(page, 8000, { x: 0, y: 0, ...size }), seconds: 5 })
  await write(page, builder.name, frames)
  await writeStill(builder.name, frames[1]!)
}

/** Hides the drives of this machine, which are private. */
async function hideDrives({ engine }: App): Promise<void> {
  const body = JSON.stringify({ operation: 'listDrives', answer: { status: 200, body: { data: [] } } })
  await fetch(`${engine}/_test`, { method: 'POST', body })
}

async function write(page: Page, name: string, frames: Frame[]): Promise<void> {
  const bunny = await readFile(join(root, 'node_modules/mediabunny/dist/bundles/mediabunny.min.mjs'), 'utf8')
  const made = await page.evaluate(encode, { frames, bunny, size })
  await writeFile(join(media, `${name}.webm`), Buffer.from(made, 'base64'))
  const seconds = frames.reduce((sum, frame) => sum + frame.seconds, 0)
  console.log(`${name}: ${Math.round(seconds)} s, ${Math.round((made.length * 3) / 4 / 1024)} KB`)
}

/** Saves the picture that is shown until the film begins. */
async function writeStill(name: string, { picture }: Frame): Promise<void> {
  const still = Buffer.from(picture.split(',')[1]!, 'base64')
  await sharp(still)
    .resize(700)
    .webp({ quality: 75 })
    .toFile(join(media, `${name}.webp`))
}

/** Writes the photographs of the tutorial as a camera would, scene by scene. */
async function writeShoot(target: string): Promise<void> {
  await mkdir(target)
  const names = (await readdir(photographs)).filter(name => name.endsWith('.webp'))
  const sceneOf = (name: string) => name.split('-')[0]!
  let capturedAt = Date.parse('2026-06-06T10:00:00Z')
  for (const [index, name] of names.sort((a, b) => a.localeCompare(b, 'en', { numeric: true })).entries()) {
    const isNewScene = sceneOf(name) !== sceneOf(names[index - 1] ?? '') || name.startsWith('photo')
    capturedAt += isNewScene ? 600_000 : 700
    const jpeg = await sharp(join(photographs, name)).jpeg({ quality: 92 }).toBuffer()
    const shot = { capturedAt, orientation: 1, camera: 'Camera', serial: '1', lens: '50mm' }
    // RAW files accept presets
    await writeFile(join(target, `A_${String(index + 1).padStart(4, '0')}.NEF`), rawFile(jpeg, shot))
  }
}

/** Makes the window so large that the photographs alone fill the film. */
async function prepare(page: Page): Promise<void> {
  await page.setViewportSize({ width: size.width + 100, height: size.height + 150 })
  await darken(page)
  await page.reload()
  await until(async () => {
    const status = await page.evaluate(() => {
      const { projects } = (globalThis as unknown as { dt?: { store: AppStore } }).dt?.store.getState() ?? {}
      return Object.values(projects?.projects ?? {})[0]?.status ?? 0
    })
    return (status & PROJECT_COMPLETE_MASK) === PROJECT_COMPLETE_MASK
  }, 'The shoot is not read')
  await page.locator('.photographs').first().waitFor()
  await page.addStyleTag({ content: '[data-testid$=toast] { display: none !important }' })
  await page.waitForTimeout(5000) // waits until its messages have gone
  const area = await areaOf(page)
  const { width, height } = page.viewportSize()!
  await page.setViewportSize({ width: width + size.width - area.width, height: height + size.height - area.height })
  await page.waitForTimeout(2000)
}

function darken(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
    store.dispatch({ type: 'preferences/setTheme', payload: 'dark' })
    localStorage.setItem('disable-prompts', 'true')
  })
}

/** Returns the area of the photographs, including the thumbnails beside them. */
function areaOf(page: Page) {
  return page.evaluate(() => {
    const { top, right, bottom } = document.querySelector('.photographs')!.getBoundingClientRect()
    return { x: 0, y: top, width: right, height: bottom - top }
  })
}

async function takePicture(page: Page, restMs: number, clip?: Awaited<ReturnType<typeof areaOf>>): Promise<string> {
  await page.waitForTimeout(restMs)
  const picture = await page.screenshot({ type: 'jpeg', quality: 92, clip: clip ?? (await areaOf(page)) })
  return `data:image/jpeg;base64,${picture.toString('base64')}`
}

/** Adds the presets that come with the program. */
async function offerPresets(page: Page): Promise<void> {
  await page.evaluate(
    ids => {
      const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
      const projectId = store.getState().projects.activeProjectId
      for (const styleId of ids) store.dispatch({ type: 'preEdit/addToApplied', payload: { projectId, styleId } })
    },
    makersStyles.map(({ style }) => style.id),
  )
}

/** Applies one of them to all photographs. */
async function applyPreset(page: Page): Promise<void> {
  await page.evaluate(styleId => {
    const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
    const { projects, images } = store.getState()
    const payload = { projectId: projects.activeProjectId, styleId, imageIds: images.images.ids }
    store.dispatch({ type: 'preEdit/applyPresetToAll', payload })
  }, makersStyles[2]!.style.id)
}

/** Makes the film exactly this long and repeats it from the start if it is too short. */
function cut(frames: readonly Frame[], length: number): Frame[] {
  const film: Frame[] = []
  let left = length
  for (let index = 0; left > 0.01; index++) {
    const frame = frames[index % frames.length]!
    film.push({ ...frame, seconds: Math.min(frame.seconds, left) })
    left -= frame.seconds
  }
  return film
}

/** Runs in the page, because the browser contains the encoder. */
async function encode(given: { frames: Frame[]; bunny: string; size: { width: number; height: number } }) {
  const { frames, bunny, size } = given
  const address = URL.createObjectURL(new Blob([bunny], { type: 'text/javascript' }))
  const { BufferTarget, CanvasSource, Output, WebMOutputFormat }: typeof Mediabunny = await import(address)
  const canvas = new OffscreenCanvas(size.width, size.height)
  const context = canvas.getContext('2d')!
  const target = new BufferTarget()
  const output = new Output({ format: new WebMOutputFormat(), target })
  const source = new CanvasSource(canvas, { codec: 'vp9', bitrate: 450_000, keyFrameInterval: 4 })
  output.addVideoTrack(source)
  await output.start()

  const KEY_SECONDS = 0.35
  const signs: Record<string, string> = {
    ArrowDown: '↓',
    ArrowUp: '↑',
    ArrowLeft: '←',
    ArrowRight: '→',
    Space: '␣',
    'Shift+4': '⇧ 4',
  }
  function drawKey(key: string, isPressed: boolean) {
    const sign = signs[key] ?? key.toUpperCase()
    context.font = '600 34px system-ui, sans-serif'
    const width = Math.max(64, context.measureText(sign).width + 36)
    const [x, y] = [220, 36] // away from captions and controls
    context.beginPath()
    context.roundRect(x, y + (isPressed ? 4 : 0), width, 64, 10)
    context.fillStyle = isPressed ? '#8c5ae9' : 'rgb(29 22 36 / 75%)'
    context.fill()
    context.strokeStyle = 'rgb(255 255 255 / 60%)'
    context.lineWidth = 2
    context.stroke()
    context.fillStyle = 'white'
    context.textAlign = 'center'
    context.textBaseline = 'middle'
    context.fillText(sign, x + width / 2, y + 34 + (isPressed ? 4 : 0))
  }
  function drawPress({ x, y }: { x: number; y: number }, isPressed: boolean) {
    context.beginPath()
    context.arc(x, y, isPressed ? 20 : 26, 0, 2 * Math.PI)
    context.fillStyle = isPressed ? 'rgb(140 90 233 / 70%)' : 'rgb(255 255 255 / 15%)'
    context.fill()
    context.strokeStyle = 'white'
    context.lineWidth = 3
    context.stroke()
  }
  let at = 0
  /** Adds several frames for each picture, because the encoder improves a still picture with each of them. */
  const add = async (picture: ImageBitmap, { key, spot }: Frame, isPressed: boolean, seconds: number) => {
    context.drawImage(picture, 0, 0, size.width, size.height)
    if (key) drawKey(key, isPressed)
    if (spot) drawPress(spot, isPressed)
    const count = Math.ceil(seconds * 5)
    for (let frame = 0; frame < count; frame++) {
      await source.add(at, seconds / count)
      at += seconds / count
    }
  }
  for (const frame of frames) {
    const shown = await createImageBitmap(await (await fetch(frame.picture)).blob())
    const pressed = Math.min(KEY_SECONDS, frame.seconds)
    const rest = Math.max(0, frame.seconds - pressed)
    // The picture shows the result of a key press, but the state before a click.
    if (frame.spot) await add(shown, frame, false, rest)
    await add(shown, frame, true, pressed)
    if (!frame.spot) await add(shown, frame, false, rest)
    shown.close()
  }
  await output.finalize()
  const bytes = new Uint8Array(target.buffer!)
  let text = ''
  for (let index = 0; index < bytes.length; index += 32_768)
    text += String.fromCharCode(...bytes.subarray(index, index + 32_768))
  return btoa(text)
}
