import { pressedKey } from '../../commands/model/capturedKeys.ts'
import type { DemoColor, DemoImage } from './photographs.ts'

/** A rating in the tutorial. Undefined values remove it. */
export type DemoRating = Pick<DemoImage, 'rating' | 'color' | 'tagged'>
type DemoCommand = { move: 'photo' | 'scene'; direction: 'prev' | 'next' } | { rate: DemoRating }

const colors: Record<string, DemoColor> = { 6: 'red', 7: 'yellow', 8: 'green', 9: 'blue', p: 'purple' }
const commands: Record<string, DemoCommand> = {
  arrowup: { move: 'photo', direction: 'prev' },
  arrowdown: { move: 'photo', direction: 'next' },
  arrowleft: { move: 'scene', direction: 'prev' },
  arrowright: { move: 'scene', direction: 'next' },
  ...Object.fromEntries([1, 2, 3, 4, 5].map(rating => [rating, { rate: { rating } }])),
  ...Object.fromEntries(Object.entries(colors).map(([key, color]) => [key, { rate: { color } }])),
  0: { rate: { rating: undefined } },
  t: { rate: { tagged: true } },
  x: { rate: { tagged: false } },
  u: { rate: { tagged: undefined } },
  'CmdOrCtrl+0': { rate: { color: undefined } },
  'CmdOrCtrl+Alt+0': { rate: { rating: undefined, color: undefined } },
}

/** Returns the command for a key press. It always uses the default shortcuts, regardless of the preferences. */
export function demoCommandOf(event: KeyboardEvent): DemoCommand | undefined {
  const { ctrlKey, metaKey, altKey, shiftKey } = event
  const modifiers = [(ctrlKey || metaKey) && 'CmdOrCtrl', altKey && 'Alt', shiftKey && 'Shift']
  return commands[[...modifiers.filter(Boolean), pressedKey(event)].join('+')]
}

/** Returns the photograph that a move leads to. It stays the same at the ends, and if there are no scenes. */
export function demoMove(
  images: readonly DemoImage[],
  from: DemoImage,
  { move, direction }: { move: 'photo' | 'scene'; direction: 'prev' | 'next' },
): DemoImage {
  const at = images.indexOf(from)
  if (move === 'photo') return images[at + (direction === 'next' ? 1 : -1)] ?? from
  const { sceneId } = from
  if (sceneId === undefined) return from
  const scenes = images.flatMap(image => image.sceneId ?? [])
  const wanted =
    direction === 'next'
      ? Math.min(...scenes.filter(scene => scene > sceneId))
      : Math.max(...scenes.filter(scene => scene < sceneId))
  return images.find(image => image.sceneId === wanted) ?? from
}
