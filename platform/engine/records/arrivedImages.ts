// Parts of SQL for queries of `ingest_shots`. They find the images of photographs that were copied from a card.

const PROJECT = '(select project from ingests where id = ingest_shots.ingest)'

/**
 * A condition on `images`: the image is the photograph from the card, because a file of both has the same print. An
 * image that has not been read yet has no prints, so there the path of the copy decides. With "+", SQLite looks images
 * up by their ids instead of searching the whole project.
 */
export const CAME_FROM_CARD = `+images.project = ${PROJECT} and images.id in (
  select prints.image from json_each(ingest_shots.files) as file cross join prints on print = file.value ->> '$.print' union
  select id from images as unread where project = ${PROJECT} and path = ingest_shots.place
    and not exists (select 1 from prints where image = unread.id))`

/**
 * An order for several matches. Copies of a photograph share a print: those that still exist come first, then the one
 * with the copied file's name.
 */
export const LIKELIEST = 'images.gone, images.path is not ingest_shots.place'

export const imageOfArrived = (column: 'path' | 'gone') =>
  `(select images.${column} from images where ${CAME_FROM_CARD} order by ${LIKELIEST} limit 1)`
