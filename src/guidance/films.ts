/**
 * A minute of culling with the keys, for `VideoPlayer`. It comes with the program, because there is no server for
 * videos.
 */
export const quickstartFilm = { videoUrl: 'media/quickstart.webm', thumbnail: 'media/quickstart.webp' }
/** A video about making an AI preset by hand from one's own catalogs. */
export const builderFilm = { videoUrl: 'media/preset-builder.webm', thumbnail: 'media/preset-builder.webp' }
/** A video about personal AI presets. */
export const ownPresetFilm = 'media/apc-opt-out-new-user-onboarding-part-1.webm'
