import { readFile } from 'node:fs/promises'
import { basename, dirname, isAbsolute, relative, sep } from 'node:path'
import type { FileResource, IngestAsset, Input, Resource } from '../../contract.ts'
import { notedBelow } from '../../prints/folder.ts'
import type { PlannedShot } from '../../records/plannedShots.ts'
import { folderOf, list, resource, text } from '../../requests/check.ts'
import { Refusal } from '../../requests/refusal.ts'
import { plainId } from '../../requests/router.ts'
import { ArrivedPhotographs } from './duplicates.ts'
import { type CopyRequest, planShots } from './plan.ts'

interface Order {
  /** The id of the shoot, which may be new. */
  project: string
  newProject?: { name: string; path: string; generate_previews: boolean }
  copyDuplicates: boolean
  renameFiles: boolean
  backups: string[]
  jobs: Job[]
}
type Job = CopyRequest & { id: string }

/** An order with all names planned. The photographs are left out, because they are too many for the main thread. */
export interface PlannedOrder extends Omit<Order, 'jobs'> {
  /** `size` counts the bytes that will probably be copied, and `missing` those of them that are not there yet. */
  jobs: (Omit<Job, 'paths'> & { size: number; missing: number })[]
}

const SHOTS_IN_PART = 500
const planned = new Map<string, string[]>()

/** Plans what a page has asked for in the file. Returns a text if it is not possible. */
export async function planIngest(file: string, database: string): Promise<PlannedOrder | string> {
  try {
    const order = readOrder(JSON.parse(await readFile(file, 'utf8')))
    const folder = sharedFolder(order.jobs.map(job => job.destination))
    const noted = notedBelow(database, folder)
    const plans = await planShots(order.jobs, noted)
    const arrived = order.copyDuplicates ? undefined : await ArrivedPhotographs.in(folder, noted)
    const jobs = order.jobs.map(({ paths: _, ...job }, at) => {
      const shots = plans[at]!
      const parts = Map.groupBy(shots, (_, shot) => Math.floor(shot / SHOTS_IN_PART)).values()
      planned.set(job.id, [...parts.map(part => JSON.stringify(part))])
      const wanted = shots.filter(({ isThere, files }) => isThere || !arrived?.mayHaveAll(files))
      return { ...job, size: sizeOf(wanted), missing: sizeOf(wanted.filter(({ isThere }) => !isThere)) }
    })
    return { ...order, jobs }
  } catch (error) {
    if (error instanceof Refusal || error instanceof SyntaxError) return error.message
    throw error
  }
}

/** Returns the next photographs of a job, as a JSON list of `PlannedShot`, or null after the last ones. */
export function takePlanned(job: string): string | null {
  const part = planned.get(job)?.shift()
  if (!part) planned.delete(job)
  return part ?? null
}

function sizeOf(shots: PlannedShot[]): number {
  return shots.reduce((sum, { files }) => sum + files.reduce((sum, { size }) => sum + size, 0), 0)
}

type Body = Input<'startIngest'>['body']

/** Reads what a page asks for. Only paths are taken from it: everything else is read from the card. */
function readOrder(body: Body): Order {
  const orders = list(body.data, 'data').map(resource)
  const [first] = orders
  const project = first?.relationships?.project?.data
  if (!first || !project || !('id' in project)) throw new Refusal(400, 'The ingest names no project')
  const jobs = orders.map(({ id, attributes, relationships }) => {
    const source = folderOf(attributes.source)
    const assets = [relationships?.assets?.data ?? []].flat() as Resource<string, { path?: unknown }>[]
    return {
      id: plainId(text(id, 'id')),
      source,
      destination: folderOf(attributes.destination),
      flatten: attributes.flatten === true,
      paths: assets.map(({ attributes }) => pathBelow(source, attributes?.path)),
    }
  })
  const given = body.included?.find(({ type }) => type === 'project')?.attributes
  const path = sharedFolder(jobs.map(({ destination }) => destination))
  const name = typeof given?.name === 'string' ? given.name.trim() : ''
  const backups = orders.flatMap(({ attributes }) => list(attributes.backup_destinations ?? [], 'backup_destinations'))
  return {
    project: plainId(project.id),
    ...(given && {
      newProject: { name: name || basename(path), path, generate_previews: given.generate_previews !== false },
    }),
    copyDuplicates: first.attributes.copy_duplicates !== false,
    renameFiles: first.attributes.renameFiles === true,
    backups: [...new Set(backups.map(folderOf))],
    jobs,
  }
}

/** Returns the folder that holds all of them. Cards that go into separate folders are still one shoot. */
function sharedFolder([first = '', ...others]: string[]): string {
  let shared = first
  while (others.some(folder => folder !== shared && !folder.startsWith(shared + sep)) && dirname(shared) !== shared)
    shared = dirname(shared)
  return shared
}

function pathBelow(source: string, given: unknown): string {
  const path = relative(source, text(given, 'path'))
  if (!path || path.startsWith('..') || isAbsolute(path))
    throw new Refusal(400, 'This photograph does not lie on the card', { detail: String(given) })
  return path
}

/** Returns the files of a photograph on a card, as a page names them. */
export function cardFilesOf({ data, included }: { data: IngestAsset; included?: FileResource[] }) {
  const stem = text(resource(data).attributes.path, 'path')
  const paths = list(included ?? [], 'included').map(file => text(resource(file).attributes.path, 'path'))
  return paths.filter(path => path.startsWith(`${stem}.`)).map(path => ({ path, type: path.slice(stem.length + 1) }))
}
