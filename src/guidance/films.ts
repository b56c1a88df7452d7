/** A minute of culling with the keys, for `VideoPlayer`: there is no host of videos, so it comes with the program. */
export const quickstartFilm = { videoUrl: 'media/quickstart.webm', thumbnail: 'media/quickstart.webp' }
/** How one is made by hand of one's own catalogs. */
export const builderFilm = { videoUrl: 'media/preset-builder.webm', thumbnail: 'media/preset-builder.webp' }
/** What an AI preset of one's own is. */
export const ownPresetFilm = 'media/apc-opt-out-new-user-onboarding-part-1.webm'
