import type { OpenDialogOptions } from '../../../platform/runtime/types.ts'
import { runtime } from '../runtime.ts'

let open = 0
/** The window has no focus then, yet the photographer has not gone to another program. */
export const isFileDialogOpen = (): boolean => open > 0

export async function showFileDialog(options: OpenDialogOptions) {
  open++
  try {
    return await runtime.showOpenDialog(options)
  } finally {
    open--
  }
}
