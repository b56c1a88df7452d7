import type { WebSocket } from 'ws'
import type { Catalogs } from '../catalogs/catalogs.ts'
import type { CatalogFilters, TrainingCatalog } from '../contract.ts'
import { beginStyle, freeName } from '../develop/styles.ts'
import type { Database } from '../records/database.ts'
import type { Trainings } from './trainings.ts'

/** What the page sends. It also contains the token of the signed-in user, so nothing of it may be logged. */
interface Submission {
  lrcats: string[]
  start_index: number
  /** Names for the first new styles. The others are numbered, starting at the index. */
  names?: string[]
  history_step_filter: NonNullable<CatalogFilters['history_steps']>
  colour_type: CatalogFilters['colour_type'] | null
}

interface Tools {
  catalogs: Catalogs
  database: Database
  trainings: Trainings
}

/** Finds the photographer's looks in the catalogs, and creates a style for each. */
export function answerClustering(tools: Tools, socket: WebSocket): void {
  const send = (type: string, payload: object) => socket.send(JSON.stringify({ type, payload }))
  socket.once('message', async data => {
    try {
      const submission = readSubmission(String(data))
      const lrcats = await catalogsOf(tools, submission)
      const looks = lrcats.length ? await tools.trainings.findLooks(lrcats) : []
      if (!looks.length) return send('Error', { description: 'The catalogs hold no edited photographs' })
      send('InitialClusters', { cluster_count: looks.length, cluster_sizes: looks.map(({ size }) => size) })
      if (socket.readyState !== socket.OPEN) return // cancelled
      const total = looks.reduce((sum, { size }) => sum + size, 0)
      const style_ids = looks.map(({ size, ...look }, at) => {
        const order = { ...look, share: size / total }
        const name = String(submission.names?.[at] ?? `AI Preset ${submission.start_index + at}`)
        const style = beginStyle(freeName(tools.database, name), { preset_type: order.kind })
        tools.database.run('insert into styles (id, style) values (?, ?)', style.id, JSON.stringify(style))
        tools.trainings.order(style.id, { ...order, lrcats })
        return style.id
      })
      send('Completion', { style_ids })
    } catch (error) {
      console.warn('The catalogs could not be grouped:', error)
      send('Error', { description: error instanceof Error ? error.message : 'The catalogs cannot be read' })
    }
  })
}

function readSubmission(text: string): Submission {
  let given: { type?: string; payload?: Submission }
  try {
    given = JSON.parse(text)
  } catch {
    throw new Error('The request is not valid JSON') // the original error would quote the token
  }
  const { payload } = given
  const isValid =
    given.type === 'Submit' && Array.isArray(payload?.lrcats) && payload.lrcats.every(path => typeof path === 'string')
  if (!isValid) throw new Error('The request names no catalogs')
  return { ...payload!, start_index: Math.max(1, Math.floor(Number(payload!.start_index)) || 1) }
}

/**
 * Returns the catalogs with their folders, so that people who extend the style later can see what it has learned from.
 */
async function catalogsOf({ catalogs }: Tools, submission: Submission): Promise<TrainingCatalog[]> {
  const filters: CatalogFilters = {
    file_or_smart_preview_exists: true,
    history_steps: submission.history_step_filter === 'EditedAndExported' ? 'EditedAndExported' : 'Edited',
    colour_type: submission.colour_type ?? undefined,
  }
  const folders = await catalogs.folders(submission.lrcats, filters)
  return Object.entries(folders).flatMap(([lrcat_path, found]) => {
    const folder_ids = found.filter(folder => folder.number_of_filtered_images > 0).map(({ id }) => id)
    return folder_ids.length ? [{ lrcat_path, folder_ids, collection_ids: [], filters }] : []
  })
}
