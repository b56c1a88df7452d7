import type { ToastSurroundings } from '../host.tsx'

const projectToolbarWidth = 52
const sidePanelWidth = 240

/** Returns the distance of the toasts from the window's top and right, so that they don't cover toolbars and panels. */
export function toastPosition(
  path: string,
  largeTopMargin: boolean,
  { isProjectView, isSidePanelOpen }: ToastSurroundings,
): { top: number; right: number } {
  return {
    top: path === '/profiles-previews' ? 128 : largeTopMargin ? 96 : 50,
    right: isProjectView ? projectToolbarWidth + (isSidePanelOpen ? sidePanelWidth : 0) + 8 : 20,
  }
}
