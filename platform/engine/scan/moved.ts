import { basename } from 'node:path'

interface Lying {
  path: string
  /** Of its photographs: their sizes and times. */
  stamp: string
}

/**
 * Images whose files were sorted into folders or renamed with another program, by the paths where these lie now. Never
 * a guess: frames of a burst can have the same size and time. Then only their names tell them apart.
 */
export function findMoved<Image extends Lying>(
  missing: Image[],
  appeared: Lying[],
  inPlace: Set<string>,
): Map<string, Image> {
  const moved = new Map<string, Image>()
  const pair = (keyOf: (item: Lying) => string) => {
    const found = new Set(moved.values())
    const images = Map.groupBy(
      missing.filter(image => !found.has(image)),
      keyOf,
    )
    const places = Map.groupBy(
      appeared.filter(({ path }) => !moved.has(path)),
      keyOf,
    )
    for (const [key, [image, ...others]] of images) {
      const [place, ...more] = places.get(key) ?? []
      if (image && place && !others.length && !more.length) moved.set(place.path, image)
    }
  }
  pair(({ path, stamp }) => `${stamp} ${basename(path).normalize()}`)
  pair(({ path, stamp }) => (inPlace.has(stamp) ? path : stamp))
  return moved
}
