/*
 * Derives the layout of the filmstrip from the route, the preferences and the loading state, and
 * renders again when one of them changes.
 */
import { useSelector } from 'react-redux'
import { routes } from '../core/routes.ts'
import { selectRoute } from '../core/surroundings.ts'
import { selectImagesLoading } from '../images/select.ts'
import { FilmstripVisibility } from '../preferences/model/preferences.ts'
import { selectFilmstripPosition, selectFilmstripVisibility } from '../preferences/select.ts'

/** Returns which view of the photographs is on the screen, and where the filmstrip is. */
export function useFilmstripLayout() {
  const route = useSelector(selectRoute)
  const position = useSelector(selectFilmstripPosition)
  const isAlwaysOn = useSelector(selectFilmstripVisibility) === FilmstripVisibility.alwaysOn
  const isLoading = useSelector(selectImagesLoading)
  // Loading hides the filmstrip even if it is set to be always on.
  const filmstripHidden = !isAlwaysOn || isLoading
  const filmstripOnLeft = position === 'leftSide'
  // Any route other than scenes and grid counts as 'loupe'. `filmstripOnLeft` and
  // `filmstripOnBottom` tell the chosen side even while the filmstrip is hidden; only
  // `filmstripVisibleOnLeft` takes both into account.
  return {
    imagesView:
      route === routes.projectOpenScenesView ? 'scenes' : route === routes.projectOpenGridView ? 'grid' : 'loupe',
    filmstripOnBottom: position === 'bottom',
    filmstripOnLeft,
    filmstripHidden,
    filmstripVisibleOnLeft: filmstripOnLeft && !filmstripHidden,
  } as const
}
