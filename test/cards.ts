import type { EngineEvents, IngestOrder, IngestResource } from '../platform/engine/contract.ts'
import type { RunningEngine } from './engine.ts'

/** Copies from made-up cards by a running engine. Paths are below the home of a test, which `begin` gives. */
export function copyingBy(running: () => RunningEngine) {
  let home = ''
  let count = 0
  /** Events before the last order say nothing about it. */
  let heard = 0

  const flip = (switches: object) => running().fetch('/_test', { method: 'POST', body: JSON.stringify(switches) })
  const drive = (place: string, id: string) => ({
    type: 'drive',
    id,
    attributes: {
      mount_point: `${home}/${place}`,
      name: 'EOS',
      drive_type: id === 'card' ? 'DigitalCard' : 'HardDisk',
    },
  })

  return {
    begin(): string {
      home = `${running().photographs}/${++count}`
      return home
    },

    write: (files: Parameters<RunningEngine['write']>[0]) =>
      running().write(Object.fromEntries(Object.entries(files).map(([name, file]) => [`${count}/${name}`, file]))),

    /** Photographs of cards into a new shoot, unless there is a known one. */
    async ingest(photographs: string[], order: Partial<IngestOrder> = {}, sources = ['card'], known = '') {
      heard = running().events.length
      const project = known || crypto.randomUUID()
      const destination = order.destination ?? `${home}/shoot`
      const { status, body } = await running().ask('startIngest', {
        body: {
          data: sources.map(source => ({
            type: 'ingest' as const,
            id: crypto.randomUUID(),
            attributes: {
              destination,
              source: `${home}/${source}`,
              flatten: true,
              renameFiles: false,
              project_name: 'Wedding',
              copy_duplicates: true,
              ...order,
            },
            relationships: {
              project: { data: { type: 'project', id: project } },
              assets: {
                data: photographs
                  .filter(path => path.startsWith(source))
                  .map(path => ({ type: 'asset', id: path, attributes: { path: `${home}/${path}` } })),
              },
            },
          })),
          included: known ? [] : [{ type: 'project', id: project, attributes: { name: 'Wedding', path: destination } }],
        },
      })
      return { status, body, project: body.data ? projectOf(body.data[0]!) : '' }
    },
    async ends(project: string) {
      return await running().until(() => {
        const news = running()
          .events.slice(heard)
          .filter(({ name }) => name === 'ingest_status_changed')
        const told = news.map(({ document }) => (document as EngineEvents['ingest_status_changed']).data)
        const now = told.findLast(ingest => projectOf(ingest) === project)?.attributes
        return now?.status === 'Copying' ? undefined : now
      })
    },
    async resume(project: string): Promise<number> {
      heard = running().events.length
      return (await running().ask('resumeIncompleteIngestion', { params: { ingest: project } })).status
    },

    flip,
    /** Made-up drives: those that were there before have gone. A `card` is one of a camera. */
    mount: (place: string, id = 'card') => flip({ drives: [drive(place, id)] }),
  }
}
export const projectOf = ({ relationships }: IngestResource) => (relationships!.project!.data as { id: string }).id
