import { track } from '../analytics/events/told.ts'
import { cloudAddress } from '../clients/cloud/address.ts'
import { openInBrowser } from '../clients/signIn/openInBrowser.ts'

const guide = (path: string) => `${cloudAddress('webAccountSiteUrl')}${path}`

/** How to cull. `trigger`: from where it was opened. */
export function openTessaryQuickstartGuide(trigger: string): void {
  track('opening_tessary_quickstart_guide', { trigger })
  openInBrowser(guide('/guides/culling'))
}
/** How to edit. */
export function openEditQuickstartGuide(trigger: string): void {
  track('opening_edit_quickstart_guide', { trigger })
  openInBrowser(guide('/guides/editing'))
}
/** What is new. */
export function openChangelog(trigger: string): void {
  track('opening_changelog', { trigger })
  openInBrowser(guide('/guides/news'))
}
/** What the stars, colours and tags are for. */
export const ratingsArticle = () => guide('/guides/culling')
