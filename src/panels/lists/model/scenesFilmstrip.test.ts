/*
 * Checks where the images of the active scene begin along the left strip, including the limits at
 * both ends.
 */
import { expect, test } from 'vitest'
import { startOfSceneImages } from './scenesFilmstrip.ts'

/**
 * Scenes are 96 long here and images 56, and half of the room is 400.
 */
const strip = { side: 'left', total: 4000, room: 800 } as const

test.each([
  ['next to the middle of their scene', { scene: 20, count: 5, active: 2 }, 20.5 * 96 - 2.5 * 56],
  ['never before the first scene', { scene: 0, count: 5, active: 4 }, 0],
  ['never after the last scene', { scene: 40, count: 5, active: 0 }, 4000 - 5 * 56],
  ['the active one of a long burst stays visible', { scene: 0, count: 100, active: 50 }, 400 - 50.5 * 56],
])('the images of a scene: %s', (_, images, expected) => {
  expect(startOfSceneImages({ ...strip, ...images })).toBe(expected)
})
