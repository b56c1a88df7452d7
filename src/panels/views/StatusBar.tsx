import { useSelector } from 'react-redux'
import { splitFilenameForDisplay } from '../../core/fileNames.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { selectSelectedPositions } from '../../filters/selection.ts'
import { selectActiveImage } from '../../images/select.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { FilenameLabel } from '../../ui/pictures/FilenameLabel.tsx'
import { ActiveImageRatingBar } from '../../viewer/views/ActiveImageRatingBar.tsx'

/** The thin bar under the large picture: its stars, its place, its name. */
export function StatusBar() {
  const image = useSelector(selectActiveImage)
  const selectedCount = useSelector(selectSelectedPositions).length
  const index = useSelector(selectActiveImageIndex)
  const count = useSelector((state: RootState) => selectDisplayedImages(state).length)
  return (
    <footer className="flex h-[36px] shrink-0 items-center gap-3 border-cinderBlock border-t bg-ballBearing px-4 text-13 dark:border-satansHeart dark:bg-plagueis">
      {image && index !== null && (
        <>
          <ActiveImageRatingBar colorRatingExpansionDirection="right" />
          <span className="grow" />
          {selectedCount > 1 && (
            <span data-testid="selected-count">
              <Message id="viewer.statusBar.selected" values={{ count: selectedCount }} />
            </span>
          )}
          <span data-testid="active-image-position" className="shrink-0 whitespace-nowrap tabular-nums">
            <b className="font-semibold">{index + 1}</b> / {count}
          </span>
          <span data-testid="active-image-name" className="min-w-0">
            <FilenameLabel filename={splitFilenameForDisplay(image.filename)} />
          </span>
        </>
      )}
    </footer>
  )
}
