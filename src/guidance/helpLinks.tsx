import type { ReactNode } from 'react'
import { openInBrowser } from '../clients/signIn/openInBrowser.ts'
import { LinkButton } from '../ui/buttons/LinkButton.tsx'
import { ratingsArticle } from './guides.ts'

const { env = {} }: { env?: Record<string, string | undefined> } = import.meta

/** Articles of the help centre, keyed by their subject. Each build sets those that exist. */
export const helpArticles = {
  captureOneImport: env.VITE_CAPTURE_ONE_IMPORT_ARTICLE,
  lightroomTrouble: env.VITE_LIGHTROOM_TROUBLE_ARTICLE,
  lightroomImport: env.VITE_LIGHTROOM_IMPORT_ARTICLE,
  lightroomSync: env.VITE_LIGHTROOM_SYNC_ARTICLE,
  tagsInLightroom: env.VITE_LIGHTROOM_TAGS_ARTICLE,
  catalogScan: env.VITE_CATALOG_SCAN_ARTICLE,
  catalogImages: env.VITE_CATALOG_IMAGES_ARTICLE,
  missingCatalogs: env.VITE_MISSING_CATALOGS_ARTICLE,
  cardIngest: env.VITE_CARD_INGEST_ARTICLE,
  captureTimes: env.VITE_CAPTURE_TIMES_ARTICLE,
}

/** Opens an article in the browser. Without one, the text is shown without a link. */
export function HelpLink({ href, children }: { href: string | undefined; children: ReactNode }) {
  return href ? <LinkButton onClick={() => openInBrowser(href)}>{children}</LinkButton> : children
}

const linkTo = (article: () => string | undefined) => (text: ReactNode) => <HelpLink href={article()}>{text}</HelpLink>

/** The links that translated texts can contain: `<Message id="…" values={helpLinkTags} />`. */
export const helpLinkTags = {
  tagsRejects: linkTo(() => helpArticles.tagsInLightroom),
  guide: linkTo(() => helpArticles.lightroomTrouble),
  guideGettingImagesIntoLightroomFromTessary: linkTo(() => helpArticles.lightroomImport),
  guideLightroomRatingsSyncing: linkTo(() => helpArticles.lightroomSync),
  guideCaptureOne: linkTo(() => helpArticles.captureOneImport),
  guideNoCatalogItemImages: linkTo(() => helpArticles.catalogImages),
  rateImages: linkTo(ratingsArticle),
  strong: (text: ReactNode) => <strong className="font-semibold">{text}</strong>,
  openSystemPreferences: (text: ReactNode) => (
    <LinkButton onClick={() => void tessaryApi.util.openSystemPreferences('security', 'Privacy_Automation')}>
      {text}
    </LinkButton>
  ),
}
