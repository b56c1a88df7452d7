// Creates the photographs of the culling tutorial from nine freely licensed ones: `node script/demoPhotographs.ts`. It
// needs Debian's package archive. The results are committed. LICENCES.md beside them names the authors.

import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'

const target = join(import.meta.dirname, '../src/onboarding/tutorial/pictures')
const LONG_EDGE = 1200

/** How a picture differs from the photograph that it is cut from. */
interface Shot {
  of: keyof typeof originals
  /** The centre of the cut and its width, as parts of the original's width and height. */
  cut: [x: number, y: number, width: number]
  blur?: number
  brightness?: number
  isPortrait?: boolean
}
const originals = {
  hills: 'aitzgorri_by_Aitzol_Berasategi',
  dogs: 'friends_by_Aitzol_Berasategi',
  stream: 'life_by_Aitzol_Berasategi',
  mountains: 'picosdeeuropa_by_Aitzol_Berasategi',
  sunset: 'sunset_by_Aitzol_Berasategi',
  fig: 'Picture_0B_by_freespace',
  brushes: 'Picture_1A_by_freespace',
  dandelion: 'seeding_by_Clements_Engelhardt',
  table: 'Wine_by_Jakkub_Mede',
}

const single: Record<string, Shot> = {
  'photo-1': { of: 'hills', cut: [0.5, 0.5, 1] },
  'photo-2': { of: 'mountains', cut: [0.5, 0.55, 1] },
  'photo-3': { of: 'mountains', cut: [0.7, 0.4, 0.6] },
  'photo-4': { of: 'sunset', cut: [0.5, 0.5, 1] },
  'photo-5': { of: 'stream', cut: [0.5, 0.5, 1] },
  'photo-6': { of: 'stream', cut: [0.48, 0.6, 0.5] },
  'photo-7': { of: 'dandelion', cut: [0.35, 0.5, 0.7] },
  'photo-8': { of: 'dandelion', cut: [0.72, 0.6, 0.45] },
  'photo-9': { of: 'fig', cut: [0.5, 0.5, 1] },
  'photo-10': { of: 'brushes', cut: [0.5, 0.45, 1] },
}

/** The pictures of each scene, the best first, as the program would rank them. */
const scenes: Record<string, Shot[]> = {
  S1: [
    { of: 'dogs', cut: [0.5, 0.42, 0.62] },
    { of: 'dogs', cut: [0.55, 0.45, 0.72] },
    { of: 'dogs', cut: [0.5, 0.5, 1] },
    { of: 'dogs', cut: [0.42, 0.36, 0.55], brightness: 1.25 },
    { of: 'dogs', cut: [0.6, 0.5, 0.62], brightness: 0.7 },
    { of: 'dogs', cut: [0.48, 0.42, 0.65], blur: 7 },
  ],
  S2: [
    { of: 'dandelion', cut: [0.4, 0.5, 0.78] },
    { of: 'dandelion', cut: [0.32, 0.42, 0.6] },
    { of: 'dandelion', cut: [0.46, 0.5, 0.82], brightness: 1.35 },
    { of: 'dandelion', cut: [0.36, 0.5, 0.7], blur: 9 },
  ],
  S3: [
    { of: 'table', cut: [0.5, 0.5, 0.96] },
    { of: 'table', cut: [0.5, 0.62, 0.72] },
    { of: 'table', cut: [0.45, 0.5, 0.88], brightness: 0.65 },
    { of: 'table', cut: [0.52, 0.5, 0.9], blur: 9 },
  ],
  S4: [
    { of: 'fig', cut: [0.6, 0.5, 0.45] },
    { of: 'fig', cut: [0.56, 0.5, 0.4] },
    { of: 'fig', cut: [0.66, 0.5, 0.44], brightness: 1.2 },
    { of: 'fig', cut: [0.4, 0.5, 0.45], brightness: 0.75 },
    { of: 'fig', cut: [0.6, 0.52, 0.42], blur: 7 },
  ],
  S6: [
    { of: 'stream', cut: [0.48, 0.5, 0.44] },
    { of: 'stream', cut: [0.5, 0.6, 0.34] },
    { of: 'stream', cut: [0.56, 0.5, 0.44], brightness: 1.3 },
    { of: 'stream', cut: [0.4, 0.5, 0.44], brightness: 0.65 },
    { of: 'stream', cut: [0.48, 0.52, 0.42], blur: 7 },
  ],
}
/** The photographer has deleted the third picture of the fourth scene. */
const rankOf = (scene: string, index: number) => (scene === 'S4' && index > 1 ? index + 2 : index + 1)

const folder = mkdtempSync(join(tmpdir(), 'demo-photographs-'))
try {
  execFileSync('apt-get', ['download', 'lomiri-wallpapers-16.04'], {
    cwd: folder,
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  execFileSync('dpkg-deb', ['-x', readdirSync(folder)[0]!, '.'], { cwd: folder })
  for (const [name, shot] of Object.entries(single)) await take(name, shot)
  for (const [scene, shots] of Object.entries(scenes))
    for (const [index, shot] of shots.entries())
      await take(`${scene}-R${rankOf(scene, index)}`, { ...shot, isPortrait: scene !== 'S2' })
} finally {
  rmSync(folder, { recursive: true })
}

async function take(name: string, { of, cut, blur, brightness, isPortrait }: Shot): Promise<void> {
  const original = sharp(join(folder, 'usr/share/backgrounds', `${originals[of]}.jpg`))
  const { width, height } = await original.metadata()
  const ratio = isPortrait ? 2 / 3 : 3 / 2
  const wide = Math.floor(Math.min(cut[2] * width, height * ratio))
  const high = Math.floor(wide / ratio)
  const within = (middle: number, size: number, room: number) =>
    Math.round(Math.min(Math.max(middle * room - size / 2, 0), room - size))
  let picture = original
    .extract({ left: within(cut[0], wide, width), top: within(cut[1], high, height), width: wide, height: high })
    .resize(isPortrait ? { height: LONG_EDGE } : { width: LONG_EDGE })
  if (blur) picture = picture.blur(blur)
  if (brightness) picture = picture.modulate({ brightness })
  await picture.webp({ quality: 70 }).toFile(join(target, `${name}.webp`))
}
