import { stat } from 'node:fs/promises'
import { basename, resolve } from 'node:path'
import type { AssetsDocument } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { asAsset, asScene, IMAGES_OF_PROJECT, type ImageRow } from '../images.ts'
import { asResource } from '../projects.ts'
import { Refusal } from '../refusal.ts'
import { type Answers, plainId } from '../router.ts'

export function answerProjects({ database, projects, previews, scans, workshop }: Engine): Answers {
  return {
    listProjects: () => ({ data: projects.list().map(asResource) }),

    async createProject({ body: { data } }) {
      const { name, path: given, generate_previews, primary_style, warm_styles } = data.attributes
      const path = resolve(given)
      const found = await stat(path).catch(() => undefined)
      if (!found?.isDirectory()) throw new Refusal(400, 'This folder cannot be read', { detail: path })
      const project = projects.create(data.id && plainId(data.id), {
        name: name ?? basename(path),
        path,
        generate_previews,
      })
      projects.change(project, {}, { primary_style, warm_styles })
      scans.start(project)
      return { data: asResource(project) }
    },

    async deleteProject({ params }) {
      const project = projects.get(params.project)
      await scans.stop(project.id)
      projects.remove(project)
      await previews.forgetProject(project.id)
    },

    setActiveAsset({ params, body }) {
      const { asset_id, window } = body.data.attributes
      projects.get(params.project)
      workshop.prefer([asset_id, ...window].map(plainId))
    },

    listAssets({ params }) {
      const project = projects.get(params.project)
      projects.change(project, { last_accessed: new Date().toISOString() })
      const rows = database.all<ImageRow>(IMAGES_OF_PROJECT, project.id)
      const included = rows.flatMap(row => asScene(row) ?? [])
      return {
        data: rows.map((row, order) => asAsset(row, project.attributes.path, order)),
        included,
      } satisfies AssetsDocument
    },
  }
}
