import { track } from '../../analytics/events/track.ts'
import { cloudAddress } from '../../clients/cloud/address.ts'
import { openInBrowser } from '../../clients/signIn/openInBrowser.ts'
import { chatAddress, customerChat } from '../../ui/chat/customerChat.ts'

/** The one prototype that says what it is. */
const RAW_PROTOTYPE = 'orvelleraw'
export const isPrototypeBuild = (): boolean => tessaryApi.prototypeName.toLowerCase() === RAW_PROTOTYPE

/** "orvelleRaw" is shown as "Orvelle Raw". */
export const prototypeDisplayName = (name: string): string =>
  name.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/^./, first => first.toUpperCase())

type Location = 'splash' | 'menu' | 'projects' | 'profiles'

/** What is being tried out. A build can name a page of its own for that. */
export function openPrototypeChangelog(location: Location): void {
  track('prototype_changelog_clicked', { location: isHome(location) ? 'banner' : location })
  openInBrowser(import.meta.env.VITE_PROTOTYPE_CHANGELOG || `${cloudAddress('webAccountSiteUrl')}/guides/news`)
}

/** Without a chat there is nobody to hear it. */
export const canSendFeedback = !!chatAddress
export function sendPrototypeFeedback(location: Location): void {
  track('prototype_feedback_clicked', { location: isHome(location) ? 'banner' : location })
  customerChat('show')
}
const isHome = (location: Location) => location === 'projects' || location === 'profiles'
