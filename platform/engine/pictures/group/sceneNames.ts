/**
 * Names scenes so that they keep their names when they are found again. A scene gets the name that most of its
 * photographs had, provided that it holds most of the photographs with that name.
 */
export class SceneNames {
  #of = new Map<string, string>()
  #sizes = new Map<string, number>()
  #last = 0

  constructor(images: Iterable<{ id: string; scene?: string | null }>) {
    for (const { id, scene } of images) {
      if (!scene) continue
      this.#give(id, scene)
      this.#last = Math.max(this.#last, Number(scene) || 0)
    }
  }

  nameFor(images: string[]): string {
    const shares = new Map<string, number>()
    for (const id of images) {
      const known = this.#of.get(id)
      if (known) shares.set(known, (shares.get(known) ?? 0) + 1)
    }
    const [kept] = [...shares]
      .filter(([name, share]) => 2 * share > this.#sizes.get(name)!)
      .sort(([, one], [, other]) => other - one)
    const name = kept?.[0] ?? String(++this.#last)
    for (const id of images) this.#give(id, name)
    return name
  }

  #give(id: string, name: string): void {
    const former = this.#of.get(id)
    if (former === name) return
    if (former) this.#sizes.set(former, this.#sizes.get(former)! - 1)
    this.#of.set(id, name)
    this.#sizes.set(name, (this.#sizes.get(name) ?? 0) + 1)
  }
}
