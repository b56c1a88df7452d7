/** A photograph of the tutorial with its ratings. */
export interface DemoImage {
  id: string
  /** The address of the picture. */
  image: string
  sceneId?: number
  orientation: 'landscape' | 'portrait'
  rating?: number
  color?: DemoColor
  /** True means accepted, and false rejected. */
  tagged?: boolean
}
export type DemoColor = 'red' | 'yellow' | 'green' | 'blue' | 'purple'

const pictures = import.meta.glob<string>('./pictures/*.webp', { eager: true, import: 'default', query: '?url' })
const pictureOf = (id: string) => pictures[`./pictures/${id}.webp`]!

export const demoPhotos: readonly DemoImage[] = Array.from({ length: 10 }, (_, index) => {
  const id = `photo-${index + 1}`
  return { id, image: pictureOf(id), orientation: 'landscape' }
})

/** The ranks of the photographs in each scene. The best one comes first. */
const scenes = { 1: [1, 2, 3, 4, 5, 6], 2: [1, 2, 3, 4], 3: [1, 2, 3, 4], 4: [1, 2, 4, 5, 6], 6: [1, 2, 3, 4, 5] }

export const demoScenePhotos: readonly DemoImage[] = Object.entries(scenes).flatMap(([scene, ranks]) =>
  ranks.map(rank => {
    const id = `S${scene}-R${rank}`
    return { id, image: pictureOf(id), sceneId: Number(scene), orientation: scene === '2' ? 'landscape' : 'portrait' }
  }),
)
