import { expect, test } from 'vitest'
import { madeUpFace as face } from '../../../../test/madeUpFace.ts'
import { isFound } from '../groups.ts'
import { SceneFinder } from './sceneFinder.ts'
import { SceneNames } from './sceneNames.ts'
import { splitScenes } from './scenes.ts'

const HILLS = '4ff0590d050f0811'
const BOWL = 'b00fa6f2faf0f7ee'

/** Returns a function that draws the same numbers for the same seed. */
function random(seed: number) {
  let state = seed
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * below)
  }
}

test.each([
  ['in order', true, () => 0],
  ['in any order', true, (below: number, draw: (below: number) => number) => draw(below)],
  ['from the end', true, (below: number) => below - 1],
  ['without capture times', false, (below: number, draw: (below: number) => number) => draw(below)],
])('analysed %s, every scene is reported once, in its final form, as soon as it is certain', (_, isTimed, next) => {
  for (let seed = 0; seed < 20; seed++) {
    const draw = random(seed)
    let [time, guest] = [0, 0]
    const images = Array.from({ length: 60 }, (_, index) => {
      const pause = [500, 500, 500, 500, 4000, 4000, 7000, 12_000, 12_000, 45_000][draw(10)]!
      time += pause
      if (pause > 500) guest = (guest + draw(3)) % 12
      const faces = [[], [face(guest)], [face(guest)], [face(guest), face(guest + 1)]][draw(4)]!
      const findings = draw(8) ? { hash: draw(4) ? HILLS : BOWL, focus: 1, light: 0, tones: 6, faces } : undefined
      return { id: String(index), capturedAt: isTimed ? time : undefined, camera: index < 40 ? '1' : '2', findings }
    })
    const expected = splitScenes(images.filter(isFound)).map(nameOf)
    const finder = new SceneFinder(images.map(image => ({ ...image, findings: undefined })))
    const times = images.map(({ capturedAt }) => capturedAt ?? Number.NaN)
    const unseen = [...images]
    const told: string[] = []
    while (unseen.length) {
      const [image] = unseen.splice(next(unseen.length, draw), 1)
      told.push(...finder.see(image!.id, image!.findings).map(ids => ids.join(' ')))
      const known = images.map(image => !unseen.includes(image) && !!image.findings)
      const isSure = (scene: string) => {
        const [first, last] = [Number(scene.split(' ')[0]), Number(scene.split(' ').at(-1))]
        const isNear = (at: number) =>
          (at >= first - 3 && at <= last + 3) ||
          [first - 1, last + 1].some(end => Math.abs(times[at]! - times[end]!) <= 30_000)
        return known.every((isKnown, at) => isKnown || !isNear(at))
      }
      expect(expected.filter(scene => isSure(scene) && !told.includes(scene))).toEqual([])
    }
    expect(told.toSorted()).toEqual(expected.toSorted())
  }
})
const nameOf = (scene: { id: string }[]) => scene.map(({ id }) => id).join(' ')

test('the scene of the photograph on the screen is analysed first, from there outwards', () => {
  const at = [0, 1, 2, 3, 60, 61]
  const finder = new SceneFinder(at.map((second, index) => ({ id: 'abcdef'[index]!, capturedAt: second * 1000 })))
  finder.see('c', { hash: HILLS, faces: [] })
  expect([...finder.unseenBeside('c')].join('')).toBe('dba')
  expect(finder.see('a', undefined)).toEqual([])
  finder.see('d', { hash: HILLS, faces: [] })
  expect(finder.see('b', { hash: BOWL, faces: [] })).toEqual([['b', 'c', 'd']])
  expect([...finder.unseenBeside('c')]).toEqual([])
})

test.each<[string, string, string[], string[]]>([
  ['new scenes get the next numbers', '.....', ['ab', 'cde'], ['1', '2']],
  ['a scene that has grown keeps its name', '4455..', ['abe', 'cdf'], ['4', '5']],
  ['if a scene is split, the larger half keeps the name', '77777', ['ab', 'cde'], ['8', '7']],
  ['if two scenes are joined, the larger one gives the name', '11222', ['abcde'], ['2']],
  ['if the halves are equal, one of them keeps the name', '3333', ['ab', 'cd'], ['4', '3']],
])('names: %s', (_, known, scenes, expected) => {
  const names = new SceneNames(Array.from(known, (scene, at) => ({ id: 'abcdef'[at]!, scene: scene.replace('.', '') })))
  expect(scenes.map(scene => names.nameFor([...scene]))).toEqual(expected)
})
