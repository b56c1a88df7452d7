import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { selectActiveImage } from '../../images/select.ts'
import { TagStateIcon } from '../../ui/icons/tagStateIcons.tsx'
import { Stars } from '../../viewer/views/Stars.tsx'

/** The thin bar under the large picture: its stars, its place, its name. */
export function StatusBar() {
  const image = useSelector(selectActiveImage)
  const index = useSelector(selectActiveImageIndex)
  const count = useSelector((state: RootState) => selectDisplayedImages(state).length)
  return (
    <footer className="flex h-[36px] shrink-0 items-center gap-3 border-cinderBlock border-t bg-caspar px-4 text-13 dark:border-satansHeart dark:bg-plagueis">
      {image && index !== null && (
        <>
          <span data-testid="active-image-rating">
            <Stars image={image} large />
          </span>
          {image.tag !== 'untagged' && <TagStateIcon tagState={image.tag} active />}
          <span className="grow" />
          <span data-testid="active-image-position" className="tabular-nums">
            <b className="font-semibold">{index + 1}</b> / {count}
          </span>
          <span data-testid="active-image-name" className="truncate">
            {image.filename}
          </span>
        </>
      )}
    </footer>
  )
}
