/*
 * Builds the right-click menu for a photograph, or for the list as a whole when imageId is null.
 * Items that decide about a photograph appear only when there is one; the file commands are there
 * in both cases and receive the image's id or undefined. The last group changes the look of the
 * app and depends on where the menu was opened, the current view and a feature flag. The component
 * keeps no state of its own: it reads the store and hands each click to a command.
 */
import { useSelector } from 'react-redux'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { shippingFilePath } from '../../core/fileNames.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { selectSelectedPositions } from '../../filters/selection.ts'
import { selectActiveImage, selectImage, selectSelectedIdSet } from '../../images/select.ts'
import { FilmstripVisibility } from '../../preferences/model/preferences.ts'
import { selectFilmstripVisibility } from '../../preferences/select.ts'
import { openShip } from '../../ship/commands.ts'
import { transferSelectedFiles } from '../../ship/transferSelected.ts'
import { useUiHost } from '../../ui/host.tsx'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { ContextMenuItem, ContextMenuSeparator } from '../../ui/menus/ContextMenu.tsx'
import { selectIsZenModeOpen } from '../../ui/modal/state.ts'
import { clearRatingsViaContextMenu } from '../../viewer/ratings.ts'
import { useFilmstripLayout } from '../../viewer/useFilmstripLayout.ts'
import { requestDeletion } from '../files/deleteImages.ts'
import { ColorLabelSubmenu, RatingSubmenu, RotateSubmenu, TagSubmenu } from './decisionSubmenus.tsx'
import {
  AppearanceSubmenu,
  CanvasColorSubmenu,
  FilmstripOrientationSubmenu,
  ThumbnailDisplaySubmenu,
} from './lookSubmenus.tsx'

interface ImageContextMenuProps {
  /** The photograph of the menu, or null for the list and its selection. */
  imageId: string | null
  /**
   * Set for the menu of the filmstrip, which adds the items for its orientation and, in the loupe
   * view, for its thumbnails.
   */
  filmstrip?: boolean
}

/** The context menu of a photograph. If it is selected, the menu applies to the whole selection. */
export function ImageContextMenu({ imageId, filmstrip }: ImageContextMenuProps) {
  const { showInFileManager } = useUiHost()
  // Undefined both for a null id and for an id that selectImage doesn't find, so the rest of the
  // menu needs to check only image.
  const image = useSelector((state: RootState) => (imageId === null ? undefined : selectImage(state, imageId)))
  const { imagesView } = useFilmstripLayout()
  // The item that shows or hides the strip is always in the strip's own menu. Elsewhere it appears
  // only while the strip is hidden and the view isn't the grid, which gives a way to bring it
  // back.
  const isStripHidden = useSelector(selectFilmstripVisibility) === FilmstripVisibility.hidden
  // With the flag on, the menu offers the appearance of the whole app; otherwise it offers the
  // canvas colour. The two never appear together.
  const hasThemes = useFeatureFlag('darkMode').enabled
  // The number of photographs named in the menu's texts. With five selected, a menu on one of them
  // says 5, and a menu on a sixth, unselected one says 1. In zen mode it is 1 whatever the
  // selection. The file commands don't receive this number, only the id, so a change to this rule
  // must be matched in them.
  const meantCount = useSelector((state: RootState) => {
    const isAlone = imageId !== null && !selectSelectedIdSet(state).has(imageId)
    return isAlone || selectIsZenModeOpen(state) ? 1 : selectSelectedPositions(state).length
  })
  const showFile = () => {
    // Without an image of its own, the menu takes the active one. It is read from the store at the
    // moment of the click, so the component doesn't have to redraw whenever the active image
    // changes.
    const shown = image ?? selectActiveImage(appStore.getState())
    const path = shown && shippingFilePath(shown)
    // With no active image or no path, the click does nothing.
    if (path) showInFileManager(path)
  }
  return (
    <>
      {image && (
        <>
          <TagSubmenu image={image} count={meantCount} />
          <RatingSubmenu image={image} />
          <ColorLabelSubmenu image={image} />
          <ContextMenuItem onClick={() => clearRatingsViaContextMenu(image.id)}>
            <Message id="images.contextMenu.clearStarAndColor" />
            <MenuShortcutHint shortcut="clear-star-and-color-ratings" />
          </ContextMenuItem>
          <ContextMenuSeparator />
          <RotateSubmenu image={image} />
          <ContextMenuSeparator />
        </>
      )}
      <ContextMenuItem onClick={showFile}>
        <Message id="images.contextMenu.openInFinder" />
      </ContextMenuItem>
      <ContextMenuSeparator />
      <ContextMenuItem onClick={() => transferSelectedFiles('copy', 'menu_click', image?.id)}>
        <Message id="images.contextMenu.copyFiles" values={{ count: meantCount }} />
      </ContextMenuItem>
      <ContextMenuItem onClick={() => transferSelectedFiles('move', 'menu_click', image?.id)}>
        <Message id="images.contextMenu.moveFiles" values={{ count: meantCount }} />
      </ContextMenuItem>
      <ContextMenuItem onClick={() => openShip('context_menu')}>
        <Message id="images.contextMenu.shipFiles" />
        <MenuShortcutHint shortcut="ship" />
      </ContextMenuItem>
      <ContextMenuItem onClick={() => requestDeletion(image?.id)}>
        <Message id="images.contextMenu.deleteFiles" values={{ count: meantCount }} />
        <MenuShortcutHint shortcut="delete-selected-files" />
      </ContextMenuItem>
      <ContextMenuSeparator />
      {filmstrip && <FilmstripOrientationSubmenu />}
      {filmstrip && imagesView === 'loupe' && <ThumbnailDisplaySubmenu />}
      {(filmstrip || (isStripHidden && imagesView !== 'grid')) && <FilmstripVisibilityItem isHidden={isStripHidden} />}
      {hasThemes ? <AppearanceSubmenu /> : <CanvasColorSubmenu />}
    </>
  )
}

/**
 * One command serves both directions, so isHidden only picks the label. It comes from the parent,
 * which already needs it to decide whether to draw the item.
 */
function FilmstripVisibilityItem({ isHidden }: { isHidden: boolean }) {
  const { toggleFilmstripVisibility } = usePreferenceActions()
  return (
    <ContextMenuItem onClick={() => toggleFilmstripVisibility('context_menu')}>
      <Message id={isHidden ? 'images.contextMenu.showFilmstrip' : 'images.contextMenu.hideFilmstrip'} />
      <MenuShortcutHint shortcut="filmstrip-visibility" />
    </ContextMenuItem>
  )
}
