import { useEffect, useId } from 'react'

const openMenus = new Set<string>()

/** Keys belong to a context menu while it is open: commands leave them alone. */
export const isAnyContextMenuOpen = () => openMenus.size > 0

export function setContextMenuOpen(id: string, open: boolean): void {
  if (open) openMenus.add(id)
  else openMenus.delete(id)
}

/** What a context menu calls when it opens or closes. */
export function useMenuOpenTracking(onOpenChange?: (open: boolean) => void): (open: boolean) => void {
  const id = useId()
  useEffect(() => () => setContextMenuOpen(id, false), [id])
  return open => {
    setContextMenuOpen(id, open)
    onOpenChange?.(open)
  }
}
