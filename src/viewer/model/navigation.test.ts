import { expect, test } from 'vitest'
import { type ImageList, type NavigationTarget, resolveNavigationTarget, skipImagesWithoutScene } from './navigation.ts'

/** "AA.?B" is two images of scene A, one of none, one whose scene is still to come, one of scene B. */
function listOf(scenes: string): ImageList<{ sceneId?: string; isAwaited: boolean }> {
  const images = [...scenes].map(scene => ({
    sceneId: /\w/.test(scene) ? scene : undefined,
    isAwaited: scene === '?',
  }))
  return { length: images.length, at: n => images[n] }
}

test.each<
  [NavigationTarget, string, from: number, to: number | null, { end?: true; selected?: number[]; columns?: number }?]
>([
  ['NEXT_IMAGE', 'AAB', 0, 1],
  ['NEXT_IMAGE', 'AAB', 2, null],
  ['NEXT_IMAGE', 'AAB', 2, 3, { end: true }],
  ['NEXT_IMAGE', 'AAB', 3, null, { end: true }],
  ['PREVIOUS_IMAGE', 'AAB', 0, null],
  ['PREVIOUS_IMAGE', 'AAB', 3, 2, { end: true }],
  ['LAST_IMAGE', '', 0, null, { end: true }],
  ['NEXT_SELECTED_IMAGE', 'AAB', 0, 2, { selected: [0, 2] }],
  ['NEXT_SELECTED_IMAGE', 'AAB', 1, 0, { selected: [0, 2] }],
  ['PREVIOUS_SELECTED_IMAGE', 'AAB', 1, null, { selected: [0, 2] }],
  ['PREVIOUS_SELECTED_IMAGE', 'AAB', 0, null, { selected: [0, 2] }],
  ['NEXT_IMAGE_LOOP_IN_SCENE', 'BAAA', 3, 1],
  ['NEXT_IMAGE_LOOP_IN_SCENE', 'BA', 0, 0],
  ['NEXT_IMAGE_LOOP_IN_SCENE', 'A.A', 1, null],
  ['PREVIOUS_IMAGE_LOOP_IN_SCENE', 'BAAA', 1, 3],
  ['NEXT_SCENE', 'AABB', 0, 2],
  ['NEXT_SCENE', 'A..B', 1, 2],
  ['NEXT_SCENE', 'AABB', 2, null],
  ['NEXT_SCENE', 'AABB', 2, 4, { end: true }],
  ['NEXT_SCENE', 'AABB', 4, 4, { end: true }],
  ['PREVIOUS_SCENE', 'AABB', 3, 0],
  ['PREVIOUS_SCENE', 'A.BB', 3, 1],
  ['PREVIOUS_SCENE', 'AAB', 1, null],
  ['PREVIOUS_SCENE', 'ABB', 3, 1, { end: true }],
  ['PREVIOUS_SCENE', 'A..', 3, 1, { end: true }],
  ['PREVIOUS_SCENE', '', 0, null, { end: true }],
  ['NEXT_GRID_ROW', 'AAAAA', 1, 4, { columns: 3 }],
  ['NEXT_GRID_ROW', 'AAAAA', 2, null, { columns: 3 }],
  ['PREVIOUS_GRID_ROW', 'AAAAA', 1, null],
])('%s in %s leads from %i to %s', (target, scenes, from, to, { end, selected = [], columns } = {}) => {
  expect(resolveNavigationTarget(target, listOf(scenes), from, !!end, Uint32Array.from(selected), columns)).toBe(to)
})

test.each<[NavigationTarget, string, from: number, to: number | null, end?: boolean]>([
  ['NEXT_SCENE', 'A...BB', 1, 4],
  ['NEXT_SCENE', 'A...', 1, null],
  ['NEXT_SCENE', 'A...', 1, 4, true],
  ['PREVIOUS_SCENE', 'AA..B', 3, 0],
  ['PREVIOUS_SCENE', '..B', 1, null],
  ['NEXT_SCENE', 'A.??B', 1, 2],
  ['PREVIOUS_SCENE', 'A??.B', 3, 2],
])('past photographs without a scene, %s in %s leads from %i to %s', (target, scenes, from, to, end = false) => {
  const stays = ({ sceneId, isAwaited }: { sceneId?: string; isAwaited: boolean }) => !sceneId && !isAwaited
  expect(skipImagesWithoutScene(target, listOf(scenes), from, end, stays)).toBe(to)
})
