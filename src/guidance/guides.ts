import { track } from '../analytics/events/track.ts'
import { cloudAddress } from '../clients/cloud/address.ts'
import { openInBrowser } from '../clients/signIn/openInBrowser.ts'

const guide = (path: string) => `${cloudAddress('webAccountSiteUrl')}${path}`

/** Opens the guide to culling. `trigger` is where it was opened. */
export function openTessaryQuickstartGuide(trigger: string): void {
  track('opening_tessary_quickstart_guide', { trigger })
  openInBrowser(guide('/guides/culling'))
}
/** Opens the guide to editing. */
export function openEditQuickstartGuide(trigger: string): void {
  track('opening_edit_quickstart_guide', { trigger })
  openInBrowser(guide('/guides/editing'))
}
/** Opens the list of what is new. */
export function openChangelog(trigger: string): void {
  track('opening_changelog', { trigger })
  openInBrowser(guide('/guides/news'))
}
/** Returns the address of the guide that explains stars, colours and tags. */
export const ratingsArticle = () => guide('/guides/culling')
