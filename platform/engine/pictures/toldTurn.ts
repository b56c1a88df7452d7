/** EXIF codes of pictures that are turned once more clockwise each. */
const TURNS = [1, 6, 3, 8]

/** How a photograph is stored, and how it is shown as long as nobody turns it: HEIC files give their picture upright. */
export interface Stored {
  orientation?: number
  rotation?: number | null
}

/** A turn of the picture that is shown, as programs tell it: from the picture as stored. */
export const turnToTell = (turn: number, stored: Stored): number => moved(turn, uprightBy(stored))
/** The turn of the picture that is shown, from what a program tells. */
export const turnToShow = (told: number, stored: Stored): number => moved(told, -uprightBy(stored))

function uprightBy({ orientation = 1, rotation }: Stored): number {
  const [stored, shown] = [TURNS.indexOf(orientation), TURNS.indexOf(rotation ?? 1)]
  return stored < 0 ? 0 : stored - shown // mirrored pictures are turned back as a whole
}
const moved = (turn: number, by: number) => TURNS[(TURNS.indexOf(turn) + by + TURNS.length) % TURNS.length]!
