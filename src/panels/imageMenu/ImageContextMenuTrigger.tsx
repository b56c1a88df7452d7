import { type MouseEvent, type ReactNode, useState } from 'react'
import { appStore } from '../../core/store.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { ContextMenu } from '../../ui/menus/ContextMenu.tsx'
import { ImageContextMenu } from './ImageContextMenu.tsx'

interface ImageContextMenuTriggerProps {
  children: ReactNode
  /** They are small ones, in a strip that can be moved and hidden. */
  filmstrip?: boolean
  /** All of it is the active photograph. */
  isOfActive?: boolean
  className?: string
}

/** One menu for a whole list: it is that of the photograph that was pressed, or of none. */
export function ImageContextMenuTrigger({ children, filmstrip, isOfActive, className }: ImageContextMenuTriggerProps) {
  const [imageId, setImageId] = useState<string | null>(null)
  const note = ({ target }: MouseEvent) => {
    const pressed = (target as Element).closest<HTMLElement>('[data-image-id]')?.dataset.imageId
    setImageId(pressed ?? (isOfActive ? selectActiveImageId(appStore.getState()) : null))
  }
  return (
    <div className="contents" data-active-photograph={isOfActive} onContextMenuCapture={note}>
      <ContextMenu
        themed
        contentClassName="image-context-menu"
        triggerClassName={className}
        content={<ImageContextMenu imageId={imageId} filmstrip={filmstrip} />}
      >
        {children}
      </ContextMenu>
    </div>
  )
}
