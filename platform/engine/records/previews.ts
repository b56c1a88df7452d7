import { mkdirSync, statfsSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Options } from '../options.ts'
import type { Project, Projects } from './projects.ts'

const RESERVE = 200 * 1024 * 1024

/** Where the pictures lie that were made from photographs: a folder for each project, in it up to 256 for its images. */
export class Previews {
  #folder: string
  #covers: string
  #room = true
  #looked = Number.NEGATIVE_INFINITY

  constructor({ cachePath, coverCachePath }: Pick<Options, 'cachePath' | 'coverCachePath'>) {
    this.#folder = cachePath
    this.#covers = coverCachePath
  }

  /** Pictures can be made again: they leave room for what people decide. */
  hasRoom(): boolean {
    if (performance.now() - this.#looked > 1000) {
      mkdirSync(this.#folder, { recursive: true }) // it may have been cleared away
      const { bavail, bsize } = statfsSync(this.#folder)
      this.#room = bavail * bsize > RESERVE
      this.#looked = performance.now()
    }
    return this.#room
  }

  /** `faces`: a folder with a picture for each of them. */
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
  /** Its thumbnail goes on telling in which light it was taken. */
  async forgetLarge(project: string, image: string): Promise<void> {
    const { preview, faces } = this.files(project, image)
    await Promise.all([preview, faces].map(file => rm(file, { recursive: true, force: true })))
  }
  async forgetCover(project: string): Promise<void> {
    await rm(this.cover(project), { force: true })
  }
  /** All but the cover. */
  async forgetPictures(project: string): Promise<void> {
    const folder = join(this.#folder, project)
    const aside = `${folder}.old`
    const remove = (path: string) => rm(path, { recursive: true, force: true })
    await remove(aside) // of a run that was ended
    try {
      await rename(folder, aside) // what is made anew meanwhile, for whoever takes the shoot up again, must not go with it
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') await remove(folder)
      return
    }
    await remove(aside)
  }
  async forgetProject(project: string): Promise<void> {
    await Promise.all([this.forgetCover(project), this.forgetPictures(project)])
  }
}

/** Another photograph shows the shoot, or the same one otherwise. */
export async function renewCover(
  { previews, projects }: { previews: Previews; projects: Projects },
  project: Project,
): Promise<void> {
  await previews.forgetCover(project.id)
  projects.change(project, { cover: (project.attributes.cover ?? 0) + 1 })
  projects.announce(project)
}
