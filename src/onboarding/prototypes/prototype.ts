import { track } from '../../analytics/events/track.ts'
import { cloudAddress } from '../../clients/cloud/address.ts'
import { openInBrowser } from '../../clients/signIn/openInBrowser.ts'
import { chatAddress, customerChat } from '../../ui/chat/customerChat.ts'

/** The only prototype that identifies itself. */
const RAW_PROTOTYPE = 'orvelleraw'
export const isPrototypeBuild = (): boolean => tessaryApi.prototypeName.toLowerCase() === RAW_PROTOTYPE

/** Formats a prototype's name: "orvelleRaw" becomes "Orvelle Raw". */
export const prototypeDisplayName = (name: string): string =>
  name.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/^./, first => first.toUpperCase())

type Location = 'splash' | 'menu' | 'projects' | 'profiles'

/** Opens the news about the prototype. A build can set its own page for them. */
export function openPrototypeChangelog(location: Location): void {
  track('prototype_changelog_clicked', { location: isHome(location) ? 'banner' : location })
  openInBrowser(import.meta.env.VITE_PROTOTYPE_CHANGELOG || `${cloudAddress('webAccountSiteUrl')}/guides/news`)
}

/** Feedback is sent with the support chat, so it needs one. */
export const canSendFeedback = !!chatAddress
export function sendPrototypeFeedback(location: Location): void {
  track('prototype_feedback_clicked', { location: isHome(location) ? 'banner' : location })
  customerChat('show')
}
const isHome = (location: Location) => location === 'projects' || location === 'profiles'
