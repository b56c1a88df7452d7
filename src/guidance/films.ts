/** A minute of culling with the keys, for `VideoPlayer`: there is no host of videos, so it comes with the program. */
export const quickstartFilm = { videoUrl: 'media/quickstart.webm', thumbnail: 'media/quickstart.webp' }
/** What an AI preset of one's own is. */
export const ownPresetFilm = 'media/apc-opt-out-new-user-onboarding-part-1.webm'
