import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { PathName } from '../../platform/runtime/types.ts'
import { initEditors } from './editors/editors.ts'
import { initPhotoApps } from './editors/photoApps.ts'
import { version } from './environment.ts'
import { initFileSystem } from './files/files.ts'
import { initInstallation } from './installation.ts'
import { mainMessages } from './messages.ts'
import { getFeatureFlagsPath, getKeyboardPreferencesPath } from './paths.ts'
import { readRecord, replaceRecord } from './records.ts'
import { initImageRotations } from './rotations.ts'
import { runtime } from './runtime.ts'
import { protectText, unprotectText } from './secrets.ts'
import { store } from './store.ts'
import { log } from './support/log.ts'
import { showFileDialog } from './window/fileDialog.ts'

const run = promisify(execFile)

/** Answers the requests behind the members of `tessaryApi`. */
export function initXpApiListeners(): void {
  const { handle, on } = mainMessages
  handle('app.getPath', name => runtime.path(name as PathName))
  handle('app.getVersion', () => version)
  handle('app.openOrvelle', async () => {
    if (process.platform !== 'darwin') throw new Error('Not implemented')
    await run('open', ['-a', 'Orvelle Tessary'])
  })
  handle('dialog.showOpenDialog', showFileDialog)
  handle('feature-flags-read', () => readRecord(getFeatureFlagsPath()))
  handle('feature-flags-write', flags => replaceRecord(getFeatureFlagsPath(), flags))
  initImageRotations()
  handle('keyboard-preferences-read', () => readRecord(getKeyboardPreferencesPath()))
  handle('keyboard-preferences-write', preferences => replaceRecord(getKeyboardPreferencesPath(), preferences))
  handle('util.openSystemPreferences', (pane, anchor) => openSystemPreferences(pane, anchor))
  handle('util.zoomFactor', factor => store.getMainWindow()?.setZoom(factor))
  handle('util.zoomLevel', level => store.getMainWindow()?.setZoom(1.2 ** level))
  handle('protect-text', protectText)
  handle('unprotect-text', unprotectText)
  initFileSystem()
  initInstallation()
  initPhotoApps()
  initEditors()
  on('log', (level, ...data) => {
    if (level === 'info' || level === 'warn' || level === 'error') log[level](...data)
  })
}

async function openSystemPreferences(pane: string, anchor?: string): Promise<void> {
  if (process.platform !== 'darwin') return
  await run('open', [`x-apple.systempreferences:com.apple.preference.${pane}${anchor ? `?${anchor}` : ''}`])
}
