import { readFile, rm, writeFile } from 'node:fs/promises'
import type { AppWindow } from '../../../platform/runtime/types.ts'
import { mainMessages } from '../messages.ts'
import { getScreenProfilePath } from '../paths.ts'
import { log } from '../support/log.ts'

/** Saves the colour profile of the window's screen for the engine. When it changes, the page reloads its pictures. */
export function followScreen(window: AppWindow): void {
  let following = Promise.resolve()
  const follow = async () => {
    const file = getScreenProfilePath()
    const [profile, before] = await Promise.all([window.place.screenProfile(), readFile(file).catch(() => undefined)])
    if (profile ? before?.equals(profile) : !before) return
    await (profile ? writeFile(file, profile) : rm(file, { force: true }))
    log.info(profile ? 'Colours are fitted to the profile of the screen' : 'The screen has no colour profile')
    mainMessages.send('screen-colours-changed')
  }
  const look = () => {
    following = following.then(follow).catch(error => log.warn('The profile of the screen is not followed', error))
  }
  look()
  window.on('bounds-changed', look)
  window.on('focus', look) // the screen may have been calibrated meanwhile
}
