import { rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Where the pictures made from photographs lie: a folder for each project, in it up to 256 for its images. */
export class Previews {
  #folder: string

  constructor(folder: string) {
    this.#folder = folder
  }

  files(project: string, image: string): { preview: string; thumb: string } {
    const name = join(this.#folder, project, image.slice(0, 2), image)
    return { preview: `${name}.jpg`, thumb: `${name}.thumb.jpg` }
  }

  async forget(project: string, image: string): Promise<void> {
    const { preview, thumb } = this.files(project, image)
    await Promise.all([rm(preview, { force: true }), rm(thumb, { force: true })])
  }
  async forgetProject(project: string): Promise<void> {
    await rm(join(this.#folder, project), { recursive: true, force: true })
  }
}
