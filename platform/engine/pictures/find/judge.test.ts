import { expect, test } from 'vitest'
import type { Face } from './faces.ts'
import { judgeFaces } from './judge.ts'

const grey = { data: new Uint8Array(1000 * 800), width: 1000, height: 800 }
/** A face that looks into the camera with open eyes, a quarter of the picture wide. */
const face: Face = {
  ...{ left: 0.4, right: 0.65, top: 0.3, bottom: 0.6 },
  ...{ likely: 1, inPart: false, clarity: 3, height: 240, closed: [0, 0], eyeWidth: 40, belowEyes: 1, turned: 0 },
  ...{ lidGap: 0.32, noseReach: 0.48, unsure: 0.2, mouth: { width: 0.8, gap: 0.02 } },
  descriptor: new Float32Array(512),
}
const LAUGH = { width: 1.1, gap: 0.25 }
const seen = (change: Partial<Face>) =>
  judgeFaces([{ ...face, ...change }], grey).map(({ background, closed, eyes }) => {
    if (background || eyes) return background ? 'background' : eyes
    return closed === null ? 'obscured' : closed === 1 ? 'closed' : closed > 0.25 ? 'partly open' : 'open'
  })

test.each<[string, Partial<Face>, string[]]>([
  ['closed eyes', { closed: [0.9, 1], lidGap: 0.17 }, ['closed']],
  ['eyes that look closed behind a hair, but whose lids are apart', { closed: [0.9, 0.95] }, ['open']],
  ['drawn lids', { closed: [0.02, 0.001], lidGap: 0.21 }, ['partly open']],
  ['narrow eyes are open', { closed: [0, 0], lidGap: 0.22 }, ['open']],
  ['half closed', { closed: [0.6, 0.5], lidGap: 0.21 }, ['blinking']],
  ['half closed in a laugh', { closed: [0.6, 0.5], lidGap: 0.21, mouth: LAUGH }, ['partly open']],
  ['lids low, the face bent down', { closed: [0.9, 1], lidGap: 0.17, noseReach: 0.7 }, ['looking down']],
  ['dark glasses', { closed: [0.9, 1], belowEyes: 0.4 }, ['glasses']],
  ['one eye is hidden', { closed: [0, 1] }, ['open']],
  ['from the side, the nearer eye decides', { turned: 0.6, closed: [0, 1] }, ['open']],
  ['from the other side, too', { turned: -0.6, closed: [0, 1] }, ['obscured']],
  ['little to see: a thing, or a passer-by', { clarity: 1.9, likely: 0.985 }, ['background']],
  ['a wheel: each look finds its eyes elsewhere', { clarity: 2.5, unsure: 1.1, closed: [1, 1] }, ['background']],
  ['a profile shows little', { clarity: 1.9, likely: 0.985, turned: 0.6 }, ['open']],
  ['a large thing that looks like a face in a part of the picture only', { inPart: true }, []],
  ['a small face in a part of the picture', { inPart: true, right: 0.5, bottom: 0.42 }, ['open']],
])('%s', (_, change, expected) => expect(seen(change)).toEqual(expected))
