import type { IdMap } from '../../core/idMap.ts'
import { placeOf } from '../../core/records.ts'

/** Styles that were chosen for single images, by image. */
export type OwnStyles = IdMap<string>
type Drawer = OwnStyles[string]

/** By style: of all images, those without one of their own having that of the others. Without ids: only the chosen ones. */
export function countStyles(ids: readonly string[] | null, own: OwnStyles, ofOthers?: string): Map<string, number> {
  const counts = new Map<string, number>()
  const add = (styleId: string, images: number) => counts.set(styleId, (counts.get(styleId) ?? 0) + images)
  let styled = 0
  for (const drawer of Object.values(own))
    for (const [styleId, images] of countDrawer(drawer, ids)) {
      add(styleId, images)
      styled += images
    }
  if (ids && ofOthers && ids.length > styled) add(ofOthers, ids.length - styled)
  return counts
}

/** A change touches one drawer: the others are not counted again. */
function countDrawer(drawer: Drawer, ids: readonly string[] | null): ReadonlyMap<string, number> {
  const known = counted.get(drawer)
  if (known?.ids === ids) return known.counts
  const counts = new Map<string, number>()
  for (const [id, styleId] of Object.entries(drawer))
    if (!ids || placeOf({ ids }, id) !== undefined) counts.set(styleId, (counts.get(styleId) ?? 0) + 1)
  counted.set(drawer, { ids, counts })
  return counts
}
const counted = new WeakMap<Drawer, { ids: readonly string[] | null; counts: ReadonlyMap<string, number> }>()
