import { request } from '../clients/engine/request.ts'

type PluginStatus = { alive: false } | { alive: true; lightroomVersion?: string; currentCatalog?: string }

/** Without a sign of life for so long, the editing program is closed. */
const SILENT_AFTER_S = 2

/** Whether the plug-in in the editing program listens, and which catalog is open there. */
export async function getLightroomClassicPluginStatus(): Promise<PluginStatus> {
  const { data } = await request('getPluginState', {})
  const silence = data?.secs_since_last_heartbeat
  if (typeof silence !== 'number' || silence >= SILENT_AFTER_S) return { alive: false }
  return { alive: true, lightroomVersion: data?.lr_version, currentCatalog: data?.current_catalog }
}
