/*
 * Checks the order of people, the choice of key people and the choice of sample faces, which all
 * depend on the scenes that images belong to.
 */
import { expect, test } from 'vitest'
import { keyPeople, listPeople, sampleFaces, scenesByPerson } from './peopleOrder.ts'

const person = (id: string, faceCount = 1, name: string | null = null) => ({ id, name, faceCount, displayFaceId: '' })
const seen = (scenes: Record<string, string[]>) =>
  new Map(Object.entries(scenes).map(([id, seen]) => [id, new Set(seen)] as const))

test('people in more scenes come first, then those with more faces', () => {
  // a and c tie on scenes and faces, so the id decides, and a comes first although c was passed
  // first.
  const people = listPeople([person('c'), person('a'), person('b', 9), person('d', 1, ' Ann ')], seen({ d: ['1'] }))
  expect(people.map(({ id, personNumber, displayName }) => [id, personNumber, displayName])).toEqual([
    ['d', 1, 'Ann'],
    ['b', 2, ''],
    ['a', 3, ''],
    ['c', 4, ''],
  ])
})

test.each([
  ['half of the scenes when there are few people', { a: ['1', '2'], b: ['3'] }, ['a']],
  [
    'a fifth of them when there are many',
    { a: ['1'], b: ['2'], c: ['3'], d: ['4'], e: ['1'], f: ['2'], g: ['3'] },
    ['a', 'b', 'c', 'd', 'e', 'f', 'g'],
  ],
  ['no scenes at all', {}, []],
])('key people are in %s', (_, scenes, expected) => {
  // Seven people lower the share to a fifth: 0.2 of four scenes is 0.8, so one scene is enough,
  // where half would demand two.
  expect([...keyPeople(seen(scenes))]).toEqual(expected)
})

test('sample faces come from four different scenes, including the first and the last', () => {
  const faces = ['1', '1', '2', '3', '4', '5', '6', 'none'].map((scene, place) => ({
    id: String(place),
    assetId: scene,
    bbox: [0, 0, 1, 1] as const,
    background: false,
  }))
  const sceneOf = (image: string) => (image === 'none' ? undefined : image)
  // Six distinct scenes remain, and the places 0, 1.67, 3.33 and 5 round to 0, 2, 3 and 5.
  expect(sampleFaces(faces, sceneOf).map(({ assetId }) => assetId)).toEqual(['1', '3', '4', '6'])
  expect(scenesByPerson(new Map([['none', ['p']]]), sceneOf).size).toBe(0)
})
