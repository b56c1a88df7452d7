/** Web pages that the program links to. */
export const HELP_CENTRE = 'https://help.orvelle.example/'
export const LESSONS = 'https://www.orvelle.example/tessary/lessons'
/**
 * The path follows `HELP_CENTRE` directly, so that constant has to keep its slash at the end.
 */
export const PRODUCT_HELP = `${HELP_CENTRE}en/collections/3963764-orvelle-tessary`
export const UPGRADE_MAC = `${HELP_CENTRE}en/articles/12816813-how-to-upgrade-your-macos-version`
export const RATINGS_ARTICLE = `${HELP_CENTRE}en/articles/7337367-use-ratings-to-select-your-images`
