import type { MetadataPatch } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { findImage, hotPointOf, rotationOf } from '../images.ts'
import { type Answers, plainId, Reply } from '../router.ts'

export function answerImages({ database, projects, events }: Engine): Answers {
  return {
    updateMetadata({ params, body }) {
      const project = projects.get(params.project)
      const errors: { id: string; title: string }[] = []
      const turned: string[] = []
      database.change(() => {
        for (const { id: given, attributes } of body.data) {
          const id = plainId(given)
          const [columns, values] = columnsOf(attributes)
          const found = columns.length
            ? database.run(
                `update images set ${columns.map(column => `${column} = ?`).join(', ')} where id = ? and project = ?`,
                ...values,
                id,
                project.id,
              )
            : 1
          if (!found) errors.push({ id: given, title: 'This image does not exist' })
          else if (attributes.rotation !== undefined) turned.push(id)
        }
      })
      for (const id of turned) {
        const image = findImage(database, id)!
        const attributes = { status: image.status, rotation: rotationOf(image) ?? 1, hot_point: hotPointOf(image) }
        events.send('asset_status_changed', { data: { type: 'asset', id, attributes } })
      }
      return errors.length ? new Reply(207, { meta: { errors } }) : { meta: {} }
    },
  }
}

function columnsOf({ rating, color, tagged, hide, rotation, crop, capture_time }: MetadataPatch) {
  const decided = {
    rating: rating === undefined ? undefined : Number(rating),
    color,
    tagged: tagged === undefined ? undefined : Number(tagged),
    hide: hide === undefined ? undefined : Number(hide),
    turned: rotation,
    crop: crop === undefined ? undefined : JSON.stringify(crop),
    taken: capture_time,
  }
  const columns = Object.entries(decided).filter(([, value]) => value !== undefined)
  return [columns.map(([column]) => column), columns.map(([, value]) => value as string | number)] as const
}
