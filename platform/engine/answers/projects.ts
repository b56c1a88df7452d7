import { basename } from 'node:path'
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises'
import { stat } from '../../disk.ts'
import { isFolder } from '../../files.ts'
import { type AssetsDocument, nilStyleId, ProjectStatus, SCAN_PROBLEMS, type StyleRef } from '../contract.ts'
import { allStyles } from '../develop/styles.ts'
import { driveOf } from '../drives/mounts.ts'
import type { Engine } from '../engine.ts'
import { projectsWithPlansAt } from '../files/plans.ts'
import { listShots } from '../folders/photographs.ts'
import { snapshot } from '../records/database.ts'
import { asAsset, type ImageRow, imagesAsShown, LISTED, sceneText } from '../records/images.ts'
import { asResource, type Project } from '../records/projects.ts'
import { folderOf, list, resource, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import { type Answers, plainId } from '../requests/router.ts'
import { folderContentsOf, knownShoot, markAsAway } from '../scan/knownShoot.ts'
import { inTurn, inTurns } from '../turns.ts'

/** Images with a lower score are never highlights. */
const UNDESIRABLE = -2.25

/** A sleeping disk takes ten seconds to answer. The photographer must not wait for ever for one that hangs. */
const DISK_ANSWERS_WITHIN_MS = 20_000

export function answerProjects(engine: Engine): Answers {
  const { database, drives, duplicates, ingests, projects, previews, scans, workshop } = engine
  /**
   * The last number of each project, because requests can overtake one another. A page that starts counts from 1 again.
   */
  const lastSeen = new Map<string, number>()

  return {
    getProjects: () => ({ data: projects.list().map(asResource) }),

    async createProject({ body, query }) {
      const { id, attributes } = resource(body.data)
      if (attributes.project_type === 'package')
        throw new Refusal(400, 'Packages cannot be opened', {
          detail: 'This version cannot open ".orvelle" files yet.',
        })
      const path = folderOf(attributes.path)
      const late = sleep(DISK_ANSWERS_WITHIN_MS, undefined, { ref: false })
      if (!(await Promise.race([stat(path).catch(() => undefined), late]))?.isDirectory())
        throw new Refusal(400, SCAN_PROBLEMS.unreadable, { plain: true })
      // One at a time: somebody may drop a folder again when its disk takes long to wake up.
      return await inTurn(path, async () => {
        // While photographs are being renamed, hardly any of them can be found.
        await Promise.race([inTurns(projectsWithPlansAt(database, path), async () => {}), late])
        const known = await knownShoot(engine, path)
        // A shoot that is away does not move to a card unasked: the card may have photographs that nobody has copied.
        const isInPlace = known?.attributes.available || known?.attributes.path === path
        const isCardAllowed = isInPlace || query?._skip_disk_detect
        // The drives cannot be listed while one hangs. The computer's own disk is no card.
        const unlisted = driveOf(path) === undefined ? nextTurn() : late
        const drive = isCardAllowed ? undefined : await Promise.race([drives.holding(path), unlisted])
        if (drive?.attributes.drive_type === 'DigitalCard') throw new Refusal(409, 'This folder lies on a memory card')
        if (known) {
          await openKnownShoot(known, path)
          return { data: asResource(known) }
        }
        const { name, generate_previews, project_type, primary_style, warm_styles } = attributes
        const project = projects.create(
          id && plainId(id),
          {
            name: typeof name === 'string' && name.trim() ? nameOf(name) : basename(path),
            path,
            generate_previews: generate_previews !== false,
            ...(project_type === 'cloud' && { project_type }),
          },
          { primary_style, warm_styles },
        )
        scans.start(project)
        return { data: asResource(project) }
      })
    },

    async updateProject({ params, body }) {
      const project = projects.get(params.project)
      const { name, path, generate_previews, primary_style, warm_styles } = resource(body.data).attributes
      if (name !== undefined) projects.change(project, { name: nameOf(name) })
      if (generate_previews !== undefined) {
        projects.change(project, { generate_previews: generate_previews === true })
        projects.announce(project)
      }
      if (warm_styles) {
        forgetStylesWithout(warm_styles, project)
        projects.change(project, {}, { primary_style, warm_styles }) // without a first style, "no style" applies
      }
      if (path !== undefined) {
        const folder = folderOf(path)
        if (!(await isFolder(folder))) {
          const isEmpty = !(await listShots(folder)).unreadable.length
          throw new Refusal(400, SCAN_PROBLEMS[isEmpty ? 'nothingFound' : 'unreadable'], { detail: folder })
        }
        await expectShoot(project, folder)
        await moveTo(project, folder)
        rescan(project)
      }
      return { data: asResource(project) }
    },

    getChosenStyles({ params }) {
      const { id, styles } = projects.get(params.project)
      const chosen = database.all<{ id: string; style: string }>(
        "select id, style ->> '$.style_id' as style from images where project = ? and gone = 0 and style <> 'null'",
        id,
      )
      const isThere = new Set(allStyles(database).map(style => style.id))
      const { primary_style, warm_styles } = styles
      return {
        ...(primary_style && isThere.has(primary_style.style_id) && { primary_style }),
        ...(warm_styles && { warm_styles: warm_styles.filter(({ style_id }) => isThere.has(style_id)) }),
        images: Object.fromEntries(chosen.map(({ id, style }) => [id, isThere.has(style) ? style : nilStyleId])),
      }
    },

    deleteProject({ params }) {
      const project = projects.get(params.project)
      const stopped = scans.stop(project.id)
      ingests.stopCopyingInto(project)
      projects.remove(project)
      stopped.then(() => previews.forgetProject(project.id)).catch(console.error)
    },

    setShootType({ params, body }) {
      const shoot_type = text(resource(body.data).attributes.shoot_type, 'shoot_type')
      projects.change(projects.get(params.project), { shoot_type, shoot_type_confidence: undefined })
    },

    putActiveAsset({ params, body }) {
      const project = projects.get(params.project)
      const { asset_id, window, seq } = resource(body.data).attributes
      if (seq !== 1 && seq < (lastSeen.get(project.id) ?? 0)) return
      lastSeen.set(project.id, seq)
      workshop.prefer([text(asset_id, 'asset_id'), ...list(window ?? [], 'window')].map(id => plainId(String(id))))
      noteUse(project)
    },

    archiveProject({ params }) {
      const project = projects.get(params.project)
      void scans.stop(project.id)
      projects.change(project, { status: project.attributes.status | ProjectStatus.Archived })
      projects.announce(project)
      scans.lookAtAll()
    },

    async rescanProject({ params, query }) {
      const project = projects.get(params.project)
      if (query?.mode === 'rederive') return scans.regroup(project)
      const { path } = project.attributes
      if (await isFolder(path)) await expectShoot(project, path)
      // An earlier version may have found its scenes.
      database.run('update projects set grouped = 0 where id = ?', project.id)
      rescan(project)
    },

    createProjectAiMetadata({ params, body }) {
      projects.get(params.project)
      resource(body.data) // only the cloud would need it, and nothing is sent there
    },

    getAssets({ params, query }) {
      const project = projects.get(params.project)
      noteUse(project)
      if (query?.sort) {
        project.sort = String(query.sort)
        scans.lookForNew(project) // photographs may have been copied into it from another tab
        const ids = imagesAsShown<{ id: string }>(database, project, 'id').map(({ id }) => id)
        workshop.arrange(project.id, ids)
        return { data: [] }
      }
      return assetsDocument(project) as unknown as AssetsDocument
    },

    async listHighlights({ params, query }) {
      const { id, attributes } = projects.get(params.project)
      if (!(attributes.status & ProjectStatus.Scenes)) throw new Refusal(409, 'The scan is not ready')
      const undesirable_floor = Number(query?.undesirable_floor ?? UNDESIRABLE)
      const found = await workshop.beside('highlightsOf', {
        database: database.file,
        project: id,
        floor: undesirable_floor,
      })
      return {
        data: {
          type: 'project',
          id,
          attributes: {
            undesirable_floor,
            enabled: true,
            total_scene_count: found.totalScenes,
            scored_scene_count: found.scoredScenes,
            eligible_scene_count: found.eligibleScenes,
            dropped_scene_count: found.droppedScenes,
          },
        },
        included: found.groups.map(({ primary, members }) => ({
          type: 'highlight_group',
          id: `highlight-${primary}`,
          attributes: { primary_asset_id: primary, member_asset_ids: members },
        })),
      }
    },

    setDuplicatePrimary({ params, body }) {
      const group = duplicates.get(params.project, params.group)
      const image = plainId(text(resource(body.data).attributes.asset_id, 'asset_id'))
      if (!group.attributes.member_asset_ids.includes(image)) throw new Refusal(400, 'This image is not in the group')
      duplicates.setPrimary(group, image)
    },
    deleteDuplicateGroup: ({ params }) => duplicates.dissolve(duplicates.get(params.project, params.group)),
  }

  /**
   * Photographs with a style that the shoot no longer uses are shown like all others. If the style was deleted, they
   * have none.
   */
  function forgetStylesWithout(left: readonly StyleRef[], { id, styles }: Project): void {
    const isLeft = new Set(left.map(({ style_id }) => style_id))
    const lost = new Set(styles.warm_styles?.map(({ style_id }) => style_id)).difference(isLeft)
    for (const style of lost.size ? allStyles(database) : [])
      if (lost.has(style.id))
        database.run("update images set style = 'null' where project = ? and style ->> '$.style_id' = ?", id, style.id)
  }

  /** Opens a known shoot whose photographs are in the folder, perhaps with new ones. */
  async function openKnownShoot(project: Project, folder: string): Promise<void> {
    const { available, path, status } = project.attributes
    if (!available && path !== folder) await moveTo(project, folder)
    if (!available || status & ProjectStatus.Archived) rescan(project)
    else scans.lookAgain(project)
  }

  async function moveTo(project: Project, folder: string): Promise<void> {
    await ingests.whilePaused(project, () => scans.moveTo(project, folder))
  }

  /**
   * Throws if the folder holds another shoot. A shoot never exchanges its photographs and decisions for those of
   * another one.
   */
  async function expectShoot(project: Project, folder: string): Promise<void> {
    const contents = await folderContentsOf(engine, project, folder)
    if (contents === 'its own') return
    if (folder === project.attributes.path) markAsAway(engine, project)
    throw new Refusal(409, SCAN_PROBLEMS[contents === 'others' ? 'otherShoot' : contents])
  }

  function rescan(project: Project): void {
    const former = project.attributes.status & ~ProjectStatus.Archived
    // Otherwise a shoot that was archived for long would soon be archived again.
    projects.change(project, { status: ProjectStatus.None, last_accessed: new Date().toISOString() })
    scans.start(project, former)
  }

  /** Notes that somebody uses the project. The page archives those that nobody has used for long. */
  function noteUse(project: Project): void {
    const last_accessed = new Date().toISOString()
    if (last_accessed.slice(0, 16) === project.attributes.last_accessed.slice(0, 16)) return
    scans.lookAgain(project)
    try {
      projects.change(project, { last_accessed })
    } catch (error) {
      console.warn('That the project was opened is not kept:', error) // on a full disk, the project still opens
    }
  }

  /** Yields the document in parts, so that other requests are answered in between, however many images there are. */
  async function* assetsDocument({ id, attributes }: Project): AsyncGenerator<string> {
    const images = (columns: string) =>
      snapshot<ImageRow>(
        database.file,
        `select ${columns} from images where project = ? and gone = 0 order by path, id`,
        id,
      )
    function* data() {
      for (const image of images(LISTED)) yield JSON.stringify(asAsset(image, attributes.path))
    }
    function* included() {
      for (const group of duplicates.list(id)) yield JSON.stringify(group)
      for (const image of images('id, scene')) if (image.scene) yield sceneText(image)
    }
    yield '{"data":['
    yield* inPieces(data())
    yield '],"included":['
    yield* inPieces(included())
    yield ']}'
  }
}

async function* inPieces(texts: Iterable<string>): AsyncGenerator<string> {
  let piece: string[] = []
  let before = ''
  for (const text of texts) {
    piece.push(text)
    if (piece.length < 250) continue
    yield before + piece.join()
    before = ','
    piece = []
    await nextTurn()
  }
  if (piece.length) yield before + piece.join()
}

function nameOf(name: unknown): string {
  return text(text(name, 'name').trim(), 'name')
}
