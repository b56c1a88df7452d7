import { pictures } from '../../platform/engine/contract.ts'
import { quorrinPreviewUrl } from '../clients/engine/address.ts'
import type { Project } from '../projects/model/project.ts'

/** A scan may find a better cover, or the first one: at each of its steps, and with each other cover, the address is another. */
export const projectCoverUrl = ({ id, status, cover = 0 }: Pick<Project, 'id' | 'status' | 'cover'>) =>
  `${quorrinPreviewUrl}${pictures.cover(id)}?status=${status}&cover=${cover}`

const KEPT = 100
const kept = new Map<string, HTMLImageElement>()

/** Keeps the last covers decoded, so that a card that comes back into sight has its own at once. */
export function keepCover(image: HTMLImageElement): void {
  kept.delete(image.src)
  kept.set(image.src, Object.assign(new Image(), { src: image.src }))
  if (kept.size > KEPT) kept.delete(kept.keys().next().value!)
}
