/** A minute of culling with the keys, for `VideoPlayer`: there is no host of videos, so it comes with the program. */
export const quickstartFilm = { videoUrl: 'media/quickstart.webm', thumbnail: 'media/quickstart.webp' }
