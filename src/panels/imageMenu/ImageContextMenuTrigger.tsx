import { type MouseEvent, type ReactNode, useState } from 'react'
import { appStore } from '../../core/store.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { ContextMenu } from '../../ui/menus/ContextMenu.tsx'
import { ImageContextMenu } from './ImageContextMenu.tsx'

interface ImageContextMenuTriggerProps {
  children: ReactNode
  /** Whether the menu belongs to the filmstrip, which can be moved and hidden. */
  filmstrip?: boolean
  /** Whether the whole area belongs to the active photograph. */
  isOfActive?: boolean
  className?: string
}

/** The context menu of a whole list. It opens for the photograph under the pointer, or for none. */
export function ImageContextMenuTrigger({ children, filmstrip, isOfActive, className }: ImageContextMenuTriggerProps) {
  const [imageId, setImageId] = useState<string | null>(null)
  const note = ({ target }: MouseEvent) => {
    if ((target as Element).closest('.image-context-menu')) return // the open menu keeps its photograph
    const pressed = (target as Element).closest<HTMLElement>('[data-image-id]')?.dataset.imageId
    setImageId(pressed ?? (isOfActive ? selectActiveImageId(appStore.getState()) : null))
  }
  return (
    <div
      className="contents"
      data-active-photograph={isOfActive}
      onContextMenuCapture={note}
      // a finger or pen that rests on a photograph may open the menu without the event above
      onPointerDownCapture={event => event.pointerType !== 'mouse' && note(event)}
    >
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
