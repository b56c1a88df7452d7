// Parts of SQL for queries of `ingest_shots`: they find the images of photographs that have come from a card.

const PROJECT = '(select project from ingests where id = ingest_shots.ingest)'

/**
 * A condition on `images`: it is the photograph that came from the card, as the prints of its files tell. An image that
 * nobody has read yet has no prints: then it is the one at the place to which the photograph was copied. Earlier versions
 * noted which image it is. With "+", SQLite looks images up by their ids instead of searching the whole project.
 */
export const CAME_FROM_CARD = `+images.project = ${PROJECT} and images.id in (
  select prints.image from json_each(ingest_shots.files) as file cross join prints on print = file.value ->> '$.print' union
  select id from images as unread where project = ${PROJECT} and path = ingest_shots.place and stamp is null union
  select ingest_shots.image)`

/** An order: copies of a photograph share a print, so those that are still there come first, then the one with its name. */
export const LIKELIEST = 'images.gone, images.path is not ingest_shots.place'

export const imageOfArrived = (column: 'path' | 'gone') =>
  `(select images.${column} from images where ${CAME_FROM_CARD} order by ${LIKELIEST} limit 1)`
