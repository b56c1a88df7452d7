import type { ListedPerson, ScenesByPerson } from '../../../assessments/model/peopleOrder.ts'

const FEWEST_SCENES = 3

/** Splits people into key people, others, and those who hardly appear. A wedding can have hundreds of these. */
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

/** Returns the sections of the shoot in which a person appears, as positions from 0 to 1. */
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
