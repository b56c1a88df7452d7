import { useSelector } from 'react-redux'
import { splitFilenameForDisplay } from '../../core/fileNames.ts'
import { selectSelectedPositions } from '../../filters/selection.ts'
import { selectActiveImage } from '../../images/select.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { FilenameLabel } from '../../ui/pictures/FilenameLabel.tsx'

/** Shows the name of the photograph, and the number of selected ones that a key press changes. */
export function StatusBarSelection() {
  const image = useSelector(selectActiveImage)
  const count = useSelector(selectSelectedPositions).length
  return (
    <div className="flex min-w-0 items-center gap-2">
      {count > 1 && (
        <span
          data-testid="selected-count"
          className="shrink-0 border-cinderBlock border-r pr-2 leading-none dark:border-white/20"
        >
          <Message id="viewer.statusBar.selected" values={{ count }} />
        </span>
      )}
      {image && (
        <span data-testid="active-image-name" className="min-w-0">
          <FilenameLabel filename={splitFilenameForDisplay(image.filename)} />
        </span>
      )}
    </div>
  )
}
