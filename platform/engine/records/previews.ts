import { mkdirSync, statfsSync } from 'node:fs'
import { lstat, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Options } from '../options.ts'
import type { Project, Projects } from './projects.ts'

const RESERVE = 200 * 1024 * 1024

/** The pictures made from photographs: one folder per project, with up to 256 folders for its images. */
export class Previews {
  #folder: string
  #covers: string
  #room = true
  #looked = Number.NEGATIVE_INFINITY

  constructor({ cachePath, coverCachePath }: Pick<Options, 'cachePath' | 'coverCachePath'>) {
    this.#folder = cachePath
    this.#covers = coverCachePath
  }

  /**
   * Whether the disk has room for more pictures. They can be made again, so they leave space for what people decide.
   */
  hasRoom(): boolean {
    if (performance.now() - this.#looked > 1000) {
      mkdirSync(this.#folder, { recursive: true }) // the folder may have been deleted
      const { bavail, bsize } = statfsSync(this.#folder)
      this.#room = bavail * bsize > RESERVE
      this.#looked = performance.now()
    }
    return this.#room
  }

  /** `faces` is a folder with a picture of each face. */
  files(project: string, image: string): { preview: string; thumb: string; faces: string } {
    const name = join(this.#folder, project, image.slice(0, 2), image)
    return { preview: `${name}.jpg`, thumb: `${name}.thumb.jpg`, faces: `${name}.faces` }
  }
  cover(project: string): string {
    return join(this.#covers, `${project}.jpg`)
  }

  async forget(project: string, image: string): Promise<void> {
    await this.forgetLarge(project, image)
    await rm(this.files(project, image).thumb, { force: true })
  }
  /**
   * Deletes the large pictures. The thumbnail stays, because it still shows in which light the photograph was taken.
   */
  async forgetLarge(project: string, image: string): Promise<void> {
    const { preview, faces } = this.files(project, image)
    await Promise.all([preview, faces].map(file => rm(file, { recursive: true, force: true })))
  }
  async forgetCover(project: string): Promise<void> {
    await rm(this.cover(project), { force: true })
  }
  /** Deletes all pictures but the cover. */
  async forgetPictures(project: string): Promise<void> {
    const folder = join(this.#folder, project)
    const aside = `${folder}.old`
    await remove(aside) // left by a run that was stopped
    try {
      await rename(folder, aside) // pictures made meanwhile, for a shoot that is being opened again, must not be deleted
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') await remove(folder)
      return
    }
    await removeInParts(aside)
  }
  async forgetProject(project: string): Promise<void> {
    await Promise.all([this.forgetCover(project), this.forgetPictures(project)])
  }
  /** Deletes the pictures that `forgetPictures` had put aside when the engine ended. */
  async forgetPutAside(): Promise<void> {
    const left = (await readdir(this.#folder)).filter(name => /^[0-9a-f]{32}\.old$/.test(name))
    for (const name of left)
      await removeInParts(join(this.#folder, name)).catch(error => console.error('Old pictures stay:', error))
  }
}

const remove = (path: string) => rm(path, { recursive: true, force: true })

/** Deletes a folder, but only some files at a time: pictures for the window would have to wait for thousands. */
async function removeInParts(folder: string): Promise<void> {
  const isLink = (await lstat(folder)).isSymbolicLink()
  for (const part of isLink ? [] : await readdir(folder)) await remove(join(folder, part)).catch(() => {})
  await remove(folder) // fails if a part could not be deleted
}

/** Tells the page that the shoot has a new cover: another photograph, or a new picture of the same one. */
export async function renewCover(
  { previews, projects }: { previews: Previews; projects: Projects },
  project: Project,
): Promise<void> {
  await previews.forgetCover(project.id)
  projects.change(project, { cover: (project.attributes.cover ?? 0) + 1 })
  projects.announce(project)
}
