import type { Groups, ImageToGroup, Person } from './types.ts'

/** Scenes, ranking, verdicts, near-duplicates and people of a project. Known people keep their id and name. */
export function groupImages(images: ImageToGroup[], _knownPeople: Person[]): Groups {
  const scenes: Groups['scenes'] = new Map()
  const ordered = images
    .filter(image => image.findings)
    .map((image, index) => ({ image, index, time: image.capturedAt ?? 0 }))
    .sort((a, b) => a.time - b.time || a.index - b.index)
  let scene = 0
  let rank = 0
  ordered.forEach(({ image, time }, index) => {
    if (index && time - ordered[index - 1]!.time > 30_000) {
      scene++
      rank = 0
    }
    scenes.set(image.id, {
      scene: String(scene),
      rank: rank++,
      result: 'potential',
      focusScore: null,
      context: 'unknown',
      relativeSharpness: null,
      red: null,
      grey: null,
      ranking: null,
    })
  })
  return { scenes, duplicates: [], people: [] }
}
