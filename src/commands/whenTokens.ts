/*
 * Derives the flags that the conditions of commands test. The open modal, the route and the focus
 * are first reduced to a few facts, such as whether the photographs are in sight, and the returned
 * flags combine these. Whether the photographs are covered is asked at the moment of the call and
 * not read from the given state, so the same state can give different flags.
 */
import { isInHouseBuild } from '../core/platform.ts'
import { isAppRoute, routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { selectActiveImageIndex } from '../filters/select.ts'
import { selectAreAllImagesSelected } from '../filters/selection.ts'
import { selectClearOnReRate, selectRatingsAutoAdvance } from '../preferences/select.ts'
import { selectIsActiveProjectLost } from '../projects/select.ts'
import { tabManager } from '../projects/tabManager.ts'
import { arePhotographsCovered } from '../ui/layout/covering.ts'
import type { WhenTokens } from './model/when.ts'

/** Returns the current values for the conditions of commands. `focused` is the element that keys go to. */
export function whenExpressionTokenValues(state: RootState, focused: Element | null) {
  const { modals, projects, surroundings, tabBar, viewer, zoom } = state
  const modal = modals.activeModal?.type
  // Without an active project the route doesn't count, so none of the project views is on.
  const view = projects.activeProjectId ? surroundings.route : ''
  const isZenModeOpen = modal === 'zen-mode'
  // a photograph that fills the screen works like the loupe, even over the grid: keys lead to the next photograph and
  // don't skip a row unseen
  const isOverGrid = view === routes.projectOpenGridView
  // On the grid's route with zen mode open, `isGridView` is false and `isLoupeView` is true; once
  // zen mode closes, they swap.
  const isGridView = isOverGrid && !isZenModeOpen
  const isScenesView = view === routes.projectOpenScenesView
  const isLoupeView = view === routes.projectOpenLoupeView || (isOverGrid && isZenModeOpen)
  const isAnyProjectView = isGridView || isScenesView || isLoupeView
  const isSurveyModeOpen = modal === 'survey-mode'
  const isFinElementSelected = viewer.finElementSelected
  // The flags that count tabs use this list, while the active tab is taken from the store as it
  // is.
  const tabs = tabManager.sanitizeByEntityExistence(tabBar.tabs)
  const isTyping = !!focused?.matches('input, textarea')
  const isCovered = arePhotographsCovered()
  // Zen mode is a modal too, but it shows a photograph, so it doesn't block commands as a dialog
  // does.
  const isBehindDialog = !!modal && !isZenModeOpen
  // nobody may rate what they cannot see; a screen that covers one shoot still lets keys lead to others
  const isInSight = !isBehindDialog && !isCovered && (isZenModeOpen || !selectIsActiveProjectLost(state))
  // Survey mode counts as a dialog here and makes this false, which is why `ratingEnabled` below
  // admits it separately.
  const projectFocused = isAnyProjectView && isInSight && !isTyping
  const hasActiveImage = viewer.activeImageId !== null
  // `projectShortcut` differs from `projectFocused` in both directions: it holds while the user
  // types or the project is lost, but any modal turns it off, even zen mode. `satisfies` checks
  // the flags against `WhenTokens` but keeps their inferred types.
  return {
    isGridView,
    isScenesView,
    isLoupeView,
    isAnyProjectView,
    isSceneOrLoupeView: isLoupeView || isScenesView,
    projectFocused,
    projectShortcut: isAnyProjectView && !modal && !isCovered,
    mainImageShowing: projectFocused && !isGridView && selectActiveImageIndex(state) !== null,
    ratingEnabled: (projectFocused || (isSurveyModeOpen && !isCovered)) && !isFinElementSelected,
    canToggleZenMode: (projectFocused && hasActiveImage) || isZenModeOpen,
    canOpenNewProject: !isBehindDialog,
    isNonProdBuild: isInHouseBuild(),
    hasTabs: tabs.length > 0,
    hasActiveTab: tabBar.activeTabId !== null && !isBehindDialog,
    canChangeTab: tabs.length > 0 && isAppRoute(surroundings.route) && !isBehindDialog,
    hasOtherTabs: tabBar.activeTabId !== null && tabs.length > 1,
    isSurveyModeOpen,
    isZenModeOpen,
    isFinElementSelected,
    hasActiveImage,
    areAllImagesSelected: selectAreAllImagesSelected(state),
    closeupsPanelVisible: viewer.closeUpsPanelOpen,
    shotInfoPanelVisible: viewer.infoPanelOpen,
    cropPanelVisible: viewer.cropPanelOpen,
    isCropping: viewer.cropPanelOpen,
    zoomActive: zoom.zoomActive,
    isZoomReset: !viewer.closeUpsPanelOpen && zoom.zoomPreset === 1 && !zoom.zoomActive,
    autoAdvanceOn: selectRatingsAutoAdvance(state),
    clearOnReRateOn: selectClearOnReRate(state),
  } satisfies WhenTokens
}
