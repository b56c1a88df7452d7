/*
 * Copies a value as indented JSON and tells the outcome in a toast; a failure is logged and not
 * thrown.
 */
import { log } from '../../core/log.ts'
import { toast } from '../toasts/toast.ts'

export async function copyJson(value: unknown): Promise<void> {
  try {
    await navigator.clipboard.writeText(JSON.stringify(value, null, 2))
    toast.success('Copied to clipboard', { duration: 750 })
  } catch (error) {
    log.warn('Nothing could be copied', error)
    toast.error("Couldn't copy to clipboard")
  }
}
