import type { ListedPerson, ScenesByPerson } from '../../../assessments/model/peopleOrder.ts'

const FEWEST_SCENES = 3

/** Whoever is hardly seen stands apart: in a wedding these are hundreds. */
export function partitionPeople(people: readonly ListedPerson[], main: ReadonlySet<string>, scenes: ScenesByPerson) {
  const {
    key = [],
    others = [],
    ungrouped = [],
  } = Object.groupBy(people, ({ id }) => {
    if (main.has(id)) return 'key'
    return (scenes.get(id)?.size ?? 0) >= FEWEST_SCENES ? 'others' : 'ungrouped'
  })
  return { key, others, ungrouped }
}

/** Where in the shoot someone is seen, as stretches of neighbouring scenes from 0 to 1. */
export function sceneStretches(all: readonly string[], seen: ReadonlySet<string>): { start: number; end: number }[] {
  const stretches: { start: number; end: number }[] = []
  all.forEach((scene, index) => {
    if (!seen.has(scene)) return
    const last = stretches.at(-1)
    if (last && last.end === index / all.length) last.end = (index + 1) / all.length
    else stretches.push({ start: index / all.length, end: (index + 1) / all.length })
  })
  return stretches
}
