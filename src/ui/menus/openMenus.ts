const openMenus = new Set<string>()

/** Keys belong to a context menu while it is open: commands leave them alone. */
export const isAnyContextMenuOpen = () => openMenus.size > 0

export function setContextMenuOpen(id: string, open: boolean): void {
  if (open) openMenus.add(id)
  else openMenus.delete(id)
}
