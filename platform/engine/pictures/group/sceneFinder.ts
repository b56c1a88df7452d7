import { burstOf, findBeginnings, startsScene, type Taken } from './scenes.ts'

interface Shot extends Taken {
  id: string
  before?: Shot
  after?: Shot
  stretch: Stretch
  /** Whether it certainly belongs to the same scene as the one before it. */
  goesOn?: boolean
}
/** The photographs between two places where a scene certainly begins. */
interface Stretch {
  unseen: number
  isWhole?: boolean
}

/**
 * Finds scenes while photographs are analysed, in any order. A scene is complete once its beginning and its end are
 * certain and everything between them has been analysed.
 */
export class SceneFinder {
  #shots = new Map<string, Shot>()

  /**
   * Takes images in order of capture. Those with findings have been analysed. `begins` tells for each whether a scene
   * begins with it.
   */
  constructor(images: (Taken & { id: string })[], begins = findBeginnings(images)) {
    let before: Shot | undefined
    for (const [at, image] of images.entries()) {
      const stretch = before && !begins[at] ? before.stretch : { unseen: 0 }
      const shot: Shot = { ...image, before, stretch, goesOn: begins[at] === false }
      if (before) before.after = shot
      if (!shot.findings) shot.stretch.unseen++
      this.#shots.set(shot.id, shot)
      before = shot
    }
  }

  /** Returns the scenes that were complete from the start. */
  whole(): string[][] {
    return this.#told([...this.#shots.values()])
  }

  /**
   * Takes the findings of an image and returns the scenes that are complete now. An image without findings has no
   * picture and belongs to no scene.
   */
  see(id: string, findings: Taken['findings']): string[][] {
    const shot = this.#shots.get(id)
    if (!shot || shot.findings) return []
    const { before, after } = shot
    shot.stretch.unseen--
    if (findings) {
      shot.findings = findings
      return this.#told(this.#partAround(shot))
    }
    this.#shots.delete(id)
    if (before) before.after = after
    if (after) Object.assign(after, { before, goesOn: undefined })
    return this.#told([before, after].flatMap(beside => (beside ? this.#partAround(beside) : [])))
  }

  /**
   * Returns the images that have not been analysed of the scene of an image, or of what may still become its scene: the
   * nearest first.
   */
  *unseenBeside(id: string): Generator<string> {
    const shot = this.#shots.get(id)
    if (!shot?.stretch.unseen) return
    const isBeside = (other?: Shot) => other?.stretch === shot.stretch
    let { before, after } = shot
    while (isBeside(before) || isBeside(after)) {
      if (isBeside(after) && !after!.findings) yield after!.id
      if (isBeside(before) && !before!.findings) yield before!.id
      after = isBeside(after) ? after!.after : undefined
      before = isBeside(before) ? before!.before : undefined
    }
  }

  /** Checks where scenes begin around an image: its people decide, both before and after it. Returns what it checked. */
  #partAround(shot: Shot): (Shot | undefined)[] {
    const [before, after] = [burstOf(shot, 'before').reverse(), burstOf(shot, 'after')]
    const around = [before[0]!.before, ...before, ...after.slice(1), after.at(-1)!.after]
    for (const [at, image] of around.entries()) this.#part(around[at - 1], image)
    return around
  }

  /** Splits the stretch of two neighbours if a scene begins between them. It walks only through the shorter half. */
  #part(before?: Shot, after?: Shot): void {
    if (!before || before.stretch !== after?.stretch || after.goesOn) return
    const begins = startsScene(before, after)
    after.goesOn = begins === false
    if (!begins) return
    const { stretch } = before
    const part: Stretch = { unseen: 0 }
    let [first, last] = [before, after]
    while (first.before?.stretch === stretch && last.after?.stretch === stretch)
      [first, last] = [first.before, last.after]
    const isFirstShorter = first.before?.stretch !== stretch
    const end = isFirstShorter ? before : last
    for (let shot: Shot | undefined = isFirstShorter ? first : after; shot; shot = shot.after) {
      shot.stretch = part
      if (!shot.findings) part.unseen++
      if (shot === end) break
    }
    stretch.unseen -= part.unseen
  }

  #told(shots: (Shot | undefined)[]): string[][] {
    const scenes: string[][] = []
    for (const shot of shots) {
      if (!shot || shot.stretch.unseen || shot.stretch.isWhole) continue
      shot.stretch.isWhole = true
      let first = shot
      while (first.before?.stretch === shot.stretch) first = first.before
      const scene: string[] = []
      for (let member: Shot | undefined = first; member?.stretch === shot.stretch; member = member.after)
        scene.push(member.id)
      scenes.push(scene)
    }
    return scenes
  }
}
