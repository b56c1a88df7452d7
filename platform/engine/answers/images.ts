/*
 * Reads and changes what is known about single images: decisions such as rating and crop, capture
 * information, styles, and the comparison with similar images. Changes are checked and converted
 * to database columns first, then saved together, and only afterwards are scenes, the cover and
 * the page brought up to date. An unknown image or an oversized crop becomes an entry in the
 * reply, whereas an invalid value refuses the whole request.
 */
import { CROP_TOO_LARGE, type MetadataPatch, type ShotInformation } from '../contract.ts'
import { fits, isCrop, type Size } from '../crops.ts'
import type { Engine } from '../engine.ts'
import { currentImageId } from '../prints/record.ts'
import { DECISION_OF_COLUMN, type DecisionColumns } from '../records/decisionsInFiles.ts'
import { limitsOf } from '../records/duplicateLimits.ts'
import { asAsset, findImage, findImages, type ImageRow, LISTED } from '../records/images.ts'
import { renewCover } from '../records/previews.ts'
import { list, resource, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import { type Answers, plainId, Reply } from '../requests/router.ts'
import { readImages } from '../scan/readFiles.ts'
import { tellStatus } from '../scan/stage.ts'

export function answerImages(engine: Engine): Answers {
  const { database, events, projects, scans, settings, workshop } = engine
  const get = (id: string): ImageRow => {
    const image = findImage(database, id)
    if (!image) throw new Refusal(404, 'This image does not exist')
    return image
  }

  return {
    async bulkUpdateMetadata({ params, body }) {
      const project = projects.get(params.project)
      // Completed before the database is touched, so one invalid value leaves all images as they
      // were.
      const changes = list(body.data, 'data').map(given => ({
        given: text(resource(given).id, 'id'),
        id: currentImageId(database, plainId(given.id)),
        columns: columnsOf(given.attributes ?? {}),
      }))
      const errors: { id: string; title: string }[] = []
      const changesTimes = changes.some(({ columns }) => columns.some(([column]) => column === 'taken'))
      // One time for all decisions of the request, so that they count as made together.
      const now = Date.now()
      database.change(() => {
        for (const { given, id, columns } of changes) {
          // The project is part of the condition, so an image of another project is reported as
          // not existing.
          const known = database.get('select 1 from images where id = ? and project = ?', id, project.id)
          if (!known) errors.push({ id: given, title: 'This image does not exist' })
          else
            for (const [column, value] of columns)
              if (column === 'crop' && !fitsImage(id, value)) errors.push({ id: given, title: CROP_TOO_LARGE })
              else database.run(updateOf(column), value, now, id)
        }
        // Saved along with the new times, so the project is already noted as not grouped before
        // `regroup` starts.
        if (changesTimes) database.run('update projects set grouped = 0 where id = ?', project.id)
      })
      if (changesTimes) scans.regroup(project) // scenes depend on the capture times
      // Collects the ids of images with a new rotation, because their cover and status have to be
      // renewed.
      const turned = changes.flatMap(({ id, columns }) => (columns.some(([column]) => column === 'turned') ? id : []))
      if (turned.length) await renewCover(engine, project)
      for (const image of findImages(database, turned)) tellStatus(events, image)
      return errors.length ? new Reply(207, { meta: { errors } }) : { meta: {} }
    },

    async getMetadata({ params }) {
      const image = get(params.asset)
      const project = projects.get(image.project)
      // The capture information is read from the file only when the row has none yet.
      if (!image.shot) await readImages({ engine, project }, [image.id])
      // The row is fetched again, because the first one was read before `readImages` ran. If there
      // is still no information, an empty object stands in for it.
      const known = get(params.asset)
      const shot = JSON.parse(known.shot ?? '{}') as ShotInformation
      // The asset's attributes come last, so they win over capture information of the same name.
      const attributes = { ...shot, ...asAsset(known, project.attributes.path).attributes }
      return { data: { type: 'metadata', id: image.id, attributes } }
    },

    async getDuplicateDiagnostics({ params }) {
      const { id, project } = get(params.asset)
      // Passes the path of the database, not the connection, along with plain values for the work
      // done elsewhere.
      const where = { database: database.file, project, image: id, limits: limitsOf(settings) }
      const compared = await workshop.beside('compareInScene', where)
      const others = findImages(
        database,
        compared.map(other => other.id),
        LISTED,
      )
      const folder = projects.get(project).attributes.path
      return {
        data: compared.map(other => ({
          type: 'duplicate_diagnostic' as const,
          id: `${id}-${other.id}`,
          attributes: {
            comparator_asset_id: other.id,
            filtered_at_level: other.filteredAt ?? null,
            filtered_reason: other.reason ?? null,
            levels: other.levels,
          },
        })),
        included: others.map(image => asAsset(image, folder)),
      }
    },

    setAssetStyles({ body }) {
      const styles = list(body.data, 'data').map(given => ({
        given: text(resource(given).id, 'id'),
        style: JSON.stringify(given.attributes?.style ?? null),
      }))
      // The filter does the saving as well: it updates each image and keeps those for which `run`
      // returns nothing truthy, which are then reported as skipped.
      const skipped = database.change(() =>
        styles.filter(
          ({ given, style }) => !database.run('update images set style = ? where id = ?', style, plainId(given)),
        ),
      )
      return { meta: { skipped: skipped.map(({ given }) => given) } }
    },
  }

  // Only a crop with an angle other than 0 is compared with the picture. A removed crop arrives as
  // the text "null" and passes, as does one for an image whose size is not known yet.
  function fitsImage(id: string, crop: Column[1]): boolean {
    const { angle } = JSON.parse(String(crop)) ?? {}
    const size = angle && database.get<Size>(`select ${SIZE} from images where id = ?`, id)
    return !size?.width || fits(JSON.parse(String(crop)), size)
  }
}

/** The size of the picture as stored. null until it has been analysed. */
const SIZE = "findings ->> '$.originalWidth' as width, findings ->> '$.originalHeight' as height"

/**
 * The value is in the form in which the database holds it: true as 1, a crop as JSON text.
 */
type Column = [name: keyof DecisionColumns, value: string | number | null]

/** Returns the SQL that saves a decision with its time, because other programs may decide too, earlier or later. */
const updateOf = (column: Column[0]): string =>
  `update images set ${column} = ?, since = json_set(coalesce(since, '{}'), '$.${DECISION_OF_COLUMN[column]}', ?)
    where id = ?`

/** Returns the columns that hold the decisions. Throws if a value is not valid, before anything is changed. */
function columnsOf(patch: MetadataPatch): Column[] {
  const columns: Column[] = []
  // A field that is absent adds no column and so keeps its saved value. `value` is a function so
  // that it is converted only after the check.
  const set = (field: keyof MetadataPatch, column: Column[0], valid: boolean, value: () => Column[1]) => {
    if (patch[field] === undefined) return
    if (!valid)
      throw new Refusal(400, `This cannot be the ${field} of an image`, { detail: JSON.stringify(patch[field]) })
    columns.push([column, value()])
  }
  const { rating, color, tagged, hide, rotation, crop, capture_time } = patch
  // undefined for a missing time as well as for an invalid one. `set` tells them apart by looking
  // at the patch itself.
  const time = readTime(capture_time)
  set('rating', 'rating', /^[0-5]$/.test(String(rating)), () => Number(rating))
  // null is accepted and saved as an empty text, like a colour that is removed.
  set('color', 'color', ['', 'Red', 'Yellow', 'Green', 'Blue', 'Purple'].includes(color ?? ''), () => color ?? '')
  set('tagged', 'tagged', typeof tagged === 'boolean', () => Number(tagged))
  set('hide', 'hide', typeof hide === 'boolean', () => Number(hide))
  set('rotation', 'turned', [1, 3, 6, 8].includes(Number(rotation)), () => Number(rotation))
  set('crop', 'crop', crop === null || isCrop(crop), () => JSON.stringify(crop))
  set('capture_time', 'taken', time !== undefined, () => time!)
  return columns
}

/** Converts times like "2025-05-03 14:03:11.00+00:00" to the form that the page reads. */
function readTime(given: string | undefined): string | undefined {
  // Accepts colons in the date too: "2025:05:03 14:03:11" becomes "2025-05-03T14:03:11.00+00:00".
  // Hundredths are optional, and what follows them is not read.
  const parts = /^(\d{4})[-:](\d\d)[-:](\d\d)[ T](\d\d):(\d\d):(\d\d)(\.\d\d)?/.exec(given ?? '')
  if (!parts) return undefined
  const [, year, month, day, hour, minute, second, hundredths = '.00'] = parts
  const time = `${year}-${month}-${day}T${hour}:${minute}:${second}`
  // The text must survive the conversion unchanged, which also excludes 24:00:00, as it turns into
  // midnight of the next day. Month 13 gives an invalid date, and `toISOString` would throw on it,
  // so that is tested first.
  const date = new Date(`${time}Z`)
  // A date would accept 30 February as a day in March.
  const isReal = !Number.isNaN(date.getTime()) && date.toISOString().startsWith(time)
  return isReal ? `${time}${hundredths}+00:00` : undefined
}
