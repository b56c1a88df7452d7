import type { OpenDialogOptions } from '../../../platform/runtime/types.ts'
import { runtime } from '../runtime.ts'

let open = 0
/** Whether a file dialog is open. The window has no focus then, but the photographer has not left the program. */
export const isFileDialogOpen = (): boolean => open > 0

export async function showFileDialog(options: OpenDialogOptions) {
  open++
  try {
    return await runtime.showOpenDialog(options)
  } finally {
    open--
  }
}
