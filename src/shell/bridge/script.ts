import { mainToPage, pageToMain } from '../channels.ts'
import { type BridgeSetting, installBridge } from './bridge.ts'
import { findMenuItem } from './menuKeys.ts'
import { hostPath } from './path.ts'

/** Returns the bridge as text. The runtime runs it in the page before the page's own code. */
export function bridgeScript(setting: Omit<BridgeSetting, 'pageToMain' | 'mainToPage'>): string {
  const whole: BridgeSetting = {
    ...setting,
    pageToMain: Object.keys(pageToMain),
    mainToPage: Object.keys(mainToPage),
  }
  const given = JSON.stringify(whole).replaceAll('<', '\\u003c')
  return `link => (${installBridge})(link, ${given}, ${hostPath}, ${findMenuItem})`
}
