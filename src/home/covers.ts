import { pictures } from '../../platform/engine/contract.ts'
import { quorrinPreviewUrl } from '../clients/engine/address.ts'
import type { Project } from '../projects/model/project.ts'

/**
 * Returns the address of a shoot's cover. It changes with every step of the scan and with every new cover, because a
 * scan may find a better one.
 */
export const projectCoverUrl = ({ id, status, cover = 0 }: Pick<Project, 'id' | 'status' | 'cover'>) =>
  `${quorrinPreviewUrl}${pictures.cover(id)}?status=${status}&cover=${cover}`

const KEPT = 100
const kept = new Map<string, HTMLImageElement>()

/** Keeps the latest covers decoded, so that a card that scrolls back into view shows its cover at once. */
export function keepCover(image: HTMLImageElement): void {
  kept.delete(image.src)
  kept.set(image.src, Object.assign(new Image(), { src: image.src }))
  if (kept.size > KEPT) kept.delete(kept.keys().next().value!)
}
