import { copyFile, mkdir, rename as moveFile, stat, utimes } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { WAITS } from './engine.ts'
import { type MarkedShoot, pathOf, type Retouched, type Shot, type Told, writeInto } from './markedShoot.ts'

/** The engine looks at a changing folder every four seconds, and sooner in tests. This is a little longer. */
export const LOOK_MS = 5000 * WAITS

/** The names of files, and the path that all of them get, without their extensions. */
export type Move = [names: string[], path: string]

/**
 * Another program, which changes the files of a shoot while the shoot is open here. It knows files only by their names,
 * and treats those with the same name as one photograph, as photographers do.
 */
export class OtherProgram {
  readonly shoot: MarkedShoot
  /** The folder into which it moves deleted files. */
  readonly bin: string
  #count = 0

  constructor(shoot: MarkedShoot) {
    this.shoot = shoot
    this.bin = join(shoot.engine.home, 'bin')
  }

  readonly steps = {
    'new names': async () => this.name(await this.#some()),
    'two names swapped': async () => {
      const [one, other] = await this.#some(0.5)
      if (one && other)
        await this.move([one, other].map(({ names }) => [names, names === one.names ? other.path : one.path]))
    },
    'numbers closed up': () => this.closeUp(),
    sorted: async () => {
      const shots = await this.#some()
      await this.move(
        shots.map(({ names, path }) => [names, join(this.#random.one(['Best', 'Rest', '.']), basename(path))]),
      )
    },
    'RAW parted from JPEG': () => this.part(this.#random.one([['RAW'], ['RAW', 'JPEG']])),
    'RAW joined with JPEG': () => this.join(),
    copied: async () => {
      for (const { names, path, files } of await this.#some(0.2)) {
        const copy = this.#random.one([
          `${path} copy ${++this.#count}`,
          join(`Copies ${++this.#count}`, basename(path)),
        ])
        for (const name of names) await this.#copy(name, copy + extname(name), this.#random.below(2) === 0)
        for (const { photograph } of files) photograph.either ??= 'copied'
      }
    },
    'times of today': async () => {
      for (const name of (await this.#some()).flatMap(({ names }) => names)) await utimes(this.#at(name), now(), now())
    },
    'fetched from an archive without times': () => this.loseTimes(),
    'keywords written': async () => this.write(await this.#some(), { keywords: `wedding ${++this.#count}` }),
    'stars written': async () => this.rate(await this.#some()),
    deleted: async () => this.remove(await this.#some(0.15)),
    'brought back': () => this.bringBack(),
  }
  /** The further steps of photographers who keep copies in the shoot. */
  readonly keeping = {
    '': async () => {},
    'retouched in its place': async () => this.retouch(await this.#some(0.3)),
    'copied, and the copies stay': async () => this.keep(await this.#some(), this.#random.one(['Backup', ''])),
  }

  /** Retouches the JPEGs only, because editing a RAW file does not change it. */
  async retouch(shots: Shot[], how?: Retouched): Promise<void> {
    for (const file of shots.flatMap(({ files }) => files)) if (file.type === 'JPG') await this.shoot.retouch(file, how)
  }
  /** Copies photographs into a folder, or beside their originals. It never replaces what is already there. */
  async keep(shots: Shot[], folder = '', keepsTimes = this.#random.below(2) === 0): Promise<void> {
    const taken = new Set((await this.shoot.shots()).map(({ path }) => path))
    for (const { path, names, files } of shots) {
      const copy = folder ? join(folder, basename(path)) : `${path} copy`
      if (taken.size === taken.add(copy).size) continue
      for (const { photograph } of files) photograph.either ??= 'copied'
      for (const name of names) await this.#copy(name, copy + extname(name), keepsTimes)
    }
  }

  async name(shots: Shot[]): Promise<void> {
    await this.move(shots.map(({ names, path }) => [names, join(dirname(path), `Smith_${++this.#count}`)]))
  }
  async closeUp(): Promise<void> {
    const folders = Map.groupBy(await this.shoot.shots(), ({ path }) => dirname(path))
    const numbered = Array.from(folders, ([folder, shots]) =>
      shots.map(({ names }, at): Move => [names, join(folder, `IMG_${String(at + 1).padStart(4, '0')}`)]),
    )
    await this.move(numbered.flat())
  }
  /** Sorts the files of pairs into folders for RAW files and JPEGs. Side files go with their RAW files. */
  async part(folders: string[]): Promise<void> {
    const pairs = (await this.shoot.shots()).filter(({ files }) => files.length > 1)
    const moves = folders.flatMap(folder =>
      pairs.map(({ names, path }): Move => {
        const its = names.filter(name => isJpeg(name) === (folder === 'JPEG'))
        return [its, join(folder, basename(path))]
      }),
    )
    await this.move(moves)
  }
  async join(): Promise<void> {
    const single = (await this.shoot.shots()).filter(({ files }) => files.length === 1)
    const pairs: Move[] = []
    for (const [{ number }, shots] of Map.groupBy(single, ({ files }) => files[0]!.photograph)) {
      const jpeg = shots.find(({ files }) => files[0]!.type === 'JPG')
      const raw = shots.find(({ files }) => files[0]!.type === 'DNG')
      if (jpeg && raw) pairs.push([[jpeg.files[0]!.name, ...raw.names], `Pair_${number}`])
    }
    await this.move(pairs)
  }
  /** Replaces all files by copies that have the same time. The second half comes later, as large files do. */
  async loseTimes(wait = this.#random.one([0, this.#random.below(LOOK_MS)])): Promise<void> {
    const time = now()
    const shots = await this.shoot.shots()
    for (const [at, { names }] of shots.entries()) {
      if (at === Math.floor(shots.length / 2)) await sleep(wait)
      for (const name of names) {
        await this.#copy(name, `${name}.new`, false)
        await utimes(this.#at(`${name}.new`), time, time)
        await rename(this.#at(`${name}.new`), this.#at(name))
      }
    }
  }
  async write(shots: Shot[], told: Told): Promise<void> {
    for (const file of shots.flatMap(({ files }) => files)) await writeInto(this.shoot.folder, file, told)
  }
  /** Writes stars that a photograph has never had, because only those show that the latest decision counts. */
  async rate(shots: Shot[]): Promise<void> {
    for (const shot of shots) {
      const { photograph } = shot.files[0]!
      const rating = ['1', '2', '3', '4', '5'].find(stars => !photograph.decided.rating.includes(stars))
      if (!rating) continue
      await this.write([shot], { rating })
      photograph.isRated = true
      await this.shoot.note(photograph, { rating }, shot.path)
    }
  }
  async remove(shots: Shot[]): Promise<void> {
    const folder = join(this.bin, String(++this.#count))
    this.shoot.leave(shots.map(({ path }) => path))
    for (const name of shots.flatMap(({ names }) => names)) {
      await mkdir(dirname(join(folder, name)), { recursive: true })
      await rename(this.#at(name), join(folder, name))
    }
  }
  /** Brings back one photograph, from its own bin or from the trash of the system. */
  async bringBack(): Promise<void> {
    const folders = [this.bin, this.shoot.trash]
    const found = await Promise.all(
      folders.map(async folder =>
        (await this.shoot.filesIn(folder)).map(file => ({ ...file, from: join(folder, file.name) })),
      ),
    )
    // Only photographs with all their files come back: the engine may still be deleting the others.
    const whole = [...Map.groupBy(found.flat(), ({ photograph }) => photograph)]
      .map(([{ types }, files]) => types.flatMap(type => files.find(file => file.type === type) ?? []))
      .filter(files => files.length === files[0]?.photograph.types.length)
    const [files = []] = this.#random.some(whole, 0.3)
    const name = `Back_${++this.#count}`
    for (const { type, from, photograph } of files) {
      await rename(from, this.#at(`${name}.${type}`))
      if (!photograph.either) photograph.isDeleted = false
    }
  }

  /** Renames files. All step aside first, so that names can be swapped. After a `wait`, the RAW files follow. */
  async move(moves: Move[], wait = this.#random.one([0, 0, 0, this.#random.below(LOOK_MS)])): Promise<void> {
    const moving = new Set(moves.flatMap(([names]) => names))
    this.shoot.leave(Array.from(moving, name => pathOf({ name })))
    const left = (await this.shoot.shots()).filter(({ names }) => names.some(name => !moving.has(name)))
    const taken = new Set(left.map(({ path }) => path))
    const named = moves.flatMap(([names, wanted]) => {
      let path = wanted
      while (taken.has(path)) path += '_'
      taken.add(path)
      return names.map(name => ({ from: this.#at(name), to: this.#at(path + extname(name)) }))
    })
    const parts = wait ? [named.filter(({ from }) => isJpeg(from)), named.filter(({ from }) => !isJpeg(from))] : [named]
    for (const [at, part] of parts.entries()) {
      if (at && part.length) await sleep(wait)
      const aside = part.map(({ from, to }) => ({ from, to, aside: join(dirname(from), `.${basename(from)}`) }))
      for (const { from, aside: hidden } of aside) await rename(from, hidden)
      for (const { aside: hidden, to } of aside) {
        await mkdir(dirname(to), { recursive: true })
        await rename(hidden, to)
      }
    }
  }

  get #random() {
    return this.shoot.random
  }
  #at = (name: string) => join(this.shoot.folder, name)
  async #copy(from: string, to: string, keepsTimes: boolean): Promise<void> {
    await mkdir(dirname(this.#at(to)), { recursive: true })
    await copyFile(this.#at(from), this.#at(to))
    const { atime, mtime } = await stat(this.#at(from))
    if (keepsTimes) await utimes(this.#at(to), atime, mtime)
  }
  async #some(share?: number): Promise<Shot[]> {
    return this.#random.some(await this.shoot.shots(), share)
  }
}
const isJpeg = (name: string) => name.endsWith('.JPG')
/** Returns the time in seconds, rounded up: it must not be before what has just been written or decided. */
const now = () => Math.ceil(Date.now() / 1000)

/** Renames a file, if it is still there: an engine that was killed finishes its work later, and may take files away. */
const rename = (from: string, to: string) =>
  moveFile(from, to).catch(error => {
    if (error.code !== 'ENOENT') throw error
  })
