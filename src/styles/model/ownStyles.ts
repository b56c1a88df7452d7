import { getById, type IdMap, idsOf, putId } from '../../core/idMap.ts'
import { placeOf } from '../../core/records.ts'

/** Styles that were chosen for single images, keyed by image id. */
export type OwnStyles = IdMap<string>
type Drawer = OwnStyles[string]

/** Counts images by style. Images without their own count for `ofOthers`. Without ids, only own styles count. */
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

/** A change touches only one drawer, so the others are not counted again. */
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

// ------------------------------------------------------------------------------------------- many images at once

export function withImages(own: OwnStyles, ids: readonly string[], styleId: string): OwnStyles {
  const next: OwnStyles = {}
  for (const id of ids) putId(next, id, styleId)
  for (const [drawer, others] of Object.entries(own)) next[drawer] = { ...others, ...next[drawer] }
  return frozen(next)
}

export function withoutImages(own: OwnStyles, ids: readonly string[]): OwnStyles {
  const dropped = new Set(ids)
  return filterOwnStyles(own, id => !dropped.has(id))
}
export const withoutStyle = (own: OwnStyles, styleId: string): OwnStyles =>
  filterOwnStyles(own, (_, ofImage) => ofImage !== styleId)

/** Gives another style to all images that have a certain one of their own. */
export function withOtherStyle(own: OwnStyles, former: string, styleId: string): OwnStyles {
  const styled = idsOf(own).filter(id => getById(own, id) === former)
  return styled.length ? withImages(own, styled, styleId) : own
}

/** Drawers that lose nothing stay the same objects. */
function filterOwnStyles(own: OwnStyles, isKept: (id: string, styleId: string) => boolean): OwnStyles {
  const next = { ...own }
  for (const [drawer, styles] of Object.entries(own)) {
    const all = Object.entries(styles)
    const kept = all.filter(([id, styleId]) => isKept(id, styleId))
    if (!kept.length) delete next[drawer]
    else if (kept.length < all.length) next[drawer] = Object.fromEntries(kept)
  }
  return frozen(next)
}

/** Without this, the store would search each drawer for objects to freeze. */
function frozen(own: OwnStyles): OwnStyles {
  for (const drawer of Object.values(own)) Object.freeze(drawer)
  return Object.freeze(own)
}
