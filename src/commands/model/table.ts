/*
 * Holds the keyboard commands as one table of data and derives the types of their ids and actions
 * from it. A row ties keys and a condition on the app's state to the name of an action;
 * provideCommands registers the function for that name, and runCommand looks it up. The selectors
 * turn the rows into default combinations through defaultCombo and lay the user's own keys, stored
 * by command id, over them. Rows may share keys or an action, so conditions and row order together
 * decide what a key does. runCommand also asks zenModeStayActions whether to close the full-screen
 * view first.
 */
import type { AcceleratorString, Platform } from '../../ui/keys/accelerators.ts'
import type { WhenExpression } from './when.ts'

/** A keyboard command: which keys run which action, what handles them, and under which condition. */
export interface ShortcutDefinition {
  /**
   * One string serves all platforms, while a record must give a combination for each Platform,
   * because its keys are not optional. 'next-tab' uses a record since its keys differ in more than
   * the modifier: Cmd+Option+Right on macOS, Ctrl+Tab on Windows. Combinations need not be unique.
   * 'Right' stands in 'next-scene', 'next-face' and 'next-grid-image', and the conditions tell
   * them apart: with projectFocused and zoomActive true and isGridView false, 'next-scene' fails
   * on !zoomActive and 'next-face' holds. If isGridView is true as well, 'next-grid-image' also
   * holds, but 'next-face' comes earlier and wins.
   */
  combo: AcceleratorString | Record<Platform, AcceleratorString>
  /** "N/A": the command is only shown, or a view or the main process carries it out. */
  action: string
  /** "browser": the page's key handler runs it. "menu": a menu item uses it. "manual": a view listens itself. */
  registration: 'browser' | 'menu' | 'manual' | 'menu+browser' | 'menu+manual'
  /**
   * An empty string means that the command has no condition. evaluateWhenExpression splits the
   * text at spaces, so operators need a space on both sides: 'a&&b' would be looked up as one
   * token and count as false. There are no parentheses and no precedence: 'a || b && c' means (a
   * || b) && c, which is false for a and b true and c false. The type is a plain string, so the
   * compiler does not notice a misspelled token. Such a token reads as false, and its negation as
   * true, which would leave a command enabled where it should be blocked.
   */
  when: WhenExpression
  /** The types of key events, "keydown" by default. "capslock" stands for the events of that key on each platform. */
  trigger?: string
  /** Repeats the command while the key is held, more slowly than the keyboard does. */
  holdRepeat?: boolean
  /** Runs the command again when a long press ends, so that the other state shows only while the key is held. */
  holdPeek?: boolean
  /** Set to false to leave the command out of the keyboard preferences file. */
  persist?: boolean
}

/** For each key, the handler tries the rows in this order and runs the first whose condition holds. */
export const defaultKeyboardShortcuts = {
  'next-image': { combo: 'Down', action: 'NEXT_IMAGE', registration: 'browser', when: 'projectFocused && !isGridView' },
  'select-next-image': {
    combo: 'Shift+Down',
    action: 'SELECT_NEXT_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isGridView && !isFinElementSelected && !isZenModeOpen',
  },
  'previous-image': {
    combo: 'Up',
    action: 'PREVIOUS_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isGridView',
  },
  'select-previous-image': {
    combo: 'Shift+Up',
    action: 'SELECT_PREVIOUS_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isGridView && !isFinElementSelected && !isZenModeOpen',
  },
  'first-image': { combo: 'Home', action: 'FIRST_IMAGE', registration: 'browser', when: 'projectFocused' },
  'last-image': { combo: 'End', action: 'LAST_IMAGE', registration: 'browser', when: 'projectFocused' },
  'select-to-first-image': {
    combo: 'Shift+Home',
    action: 'SELECT_TO_FIRST_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isZenModeOpen',
  },
  'select-to-last-image': {
    combo: 'Shift+End',
    action: 'SELECT_TO_LAST_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isZenModeOpen',
  },
  'next-selected-image': {
    combo: 'OptionOrAlt+Down',
    action: 'NEXT_SELECTED_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isGridView && !isZenModeOpen',
  },
  'previous-selected-image': {
    combo: 'OptionOrAlt+Up',
    action: 'PREVIOUS_SELECTED_IMAGE',
    registration: 'browser',
    when: 'projectFocused && !isGridView && !isZenModeOpen',
  },
  'next-image-loop-in-scene': {
    combo: 'CmdOrCtrl+Down',
    action: 'NEXT_IMAGE_LOOP_IN_SCENE',
    registration: 'browser',
    when: 'projectFocused',
  },
  'previous-image-loop-in-scene': {
    combo: 'CmdOrCtrl+Up',
    action: 'PREVIOUS_IMAGE_LOOP_IN_SCENE',
    registration: 'browser',
    when: 'projectFocused',
  },
  'next-scene': {
    combo: 'Right',
    action: 'NEXT_SCENE',
    registration: 'browser',
    when: 'isSceneOrLoupeView && projectFocused && !zoomActive',
  },
  'previous-scene': {
    combo: 'Left',
    action: 'PREVIOUS_SCENE',
    registration: 'browser',
    when: 'isSceneOrLoupeView && projectFocused && !zoomActive',
  },
  'next-face': { combo: 'Right', action: 'NEXT_FACE', registration: 'browser', when: 'projectFocused && zoomActive' },
  'previous-face': {
    combo: 'Left',
    action: 'PREVIOUS_FACE',
    registration: 'browser',
    when: 'projectFocused && zoomActive',
  },
  'next-grid-image': {
    combo: 'Right',
    action: 'NEXT_IMAGE',
    registration: 'browser',
    when: 'projectFocused && isGridView',
  },
  'select-next-grid-image': {
    combo: 'Shift+Right',
    action: 'SELECT_NEXT_IMAGE',
    registration: 'browser',
    when: 'projectFocused && isGridView && !isZenModeOpen',
  },
  'previous-grid-image': {
    combo: 'Left',
    action: 'PREVIOUS_IMAGE',
    registration: 'browser',
    when: 'projectFocused && isGridView',
  },
  'select-previous-grid-image': {
    combo: 'Shift+Left',
    action: 'SELECT_PREVIOUS_IMAGE',
    registration: 'browser',
    when: 'projectFocused && isGridView && !isZenModeOpen',
  },
  'next-grid-row': {
    combo: 'Down',
    action: 'NEXT_GRID_ROW',
    registration: 'browser',
    when: 'projectFocused && isGridView',
  },
  'select-next-grid-row': {
    combo: 'Shift+Down',
    action: 'SELECT_NEXT_GRID_ROW',
    registration: 'browser',
    when: 'projectFocused && isGridView && !isZenModeOpen',
  },
  'previous-grid-row': {
    combo: 'Up',
    action: 'PREVIOUS_GRID_ROW',
    registration: 'browser',
    when: 'projectFocused && isGridView',
  },
  'select-previous-grid-row': {
    combo: 'Shift+Up',
    action: 'SELECT_PREVIOUS_GRID_ROW',
    registration: 'browser',
    when: 'projectFocused && isGridView && !isZenModeOpen',
  },
  'toggle-autoadvance': {
    combo: 'Capslock',
    action: 'TOGGLE_AUTO_ADVANCE',
    registration: 'browser',
    when: 'isAnyProjectView',
    trigger: 'capslock',
  },
  'delete-selected-files': {
    combo: 'Backspace',
    action: 'DELETE_FILES',
    registration: 'menu+browser',
    when: 'projectFocused',
  },
  'delete-selected-files-alt': {
    combo: 'Delete',
    action: 'DELETE_FILES',
    registration: 'browser',
    when: 'projectFocused',
  },
  'toggle-filmstrip-location': {
    combo: 'Y',
    action: 'TOGGLE_FILMSTRIP_LOCATION',
    registration: 'browser',
    when: 'projectShortcut',
  },
  'filmstrip-visibility': {
    combo: 'CmdOrAlt+Y',
    action: 'TOGGLE_FILMSTRIP_VISIBILITY',
    registration: 'menu+browser',
    when: 'projectFocused && !isGridView',
  },
  'reset-zoom': {
    combo: 'Escape',
    action: 'RESET_ZOOM',
    registration: 'menu+browser',
    when: '!isZoomReset && mainImageShowing',
  },
  'show-preferences': { combo: 'CmdOrCtrl+,', action: 'OPEN_PREFERENCES', registration: 'menu+browser', when: '' },
  'hide-window': { combo: 'CmdOrCtrl+H', action: 'HIDE_APP', registration: 'menu', when: '' },
  'hide-other-windows': { combo: 'CmdOrCtrl+Alt+H', action: 'HIDE_OTHER_APPS', registration: 'menu', when: '' },
  'quit-tessary': { combo: 'CmdOrCtrl+Q', action: 'QUIT', registration: 'menu', when: '' },
  'restart-app': { combo: 'CmdOrCtrl+R', action: 'RELOAD', registration: 'menu', when: '' },
  'toggle-dev-tools': { combo: 'Option+CmdOrCtrl+I', action: 'TOGGLE_DEV_TOOLS', registration: 'menu', when: '' },
  'new-project': {
    combo: 'CmdOrCtrl+N',
    action: 'NEW_PROJECT',
    registration: 'menu+browser',
    when: 'canOpenNewProject',
  },
  'close-tab': { combo: 'CmdOrCtrl+W', action: 'CLOSE_TAB', registration: 'menu+browser', when: 'hasActiveTab' },
  'next-tab': {
    combo: { macOS: 'Cmd+Option+Right', windows: 'Ctrl+Tab' },
    action: 'NEXT_TAB',
    registration: 'browser',
    when: 'canChangeTab',
  },
  'previous-tab': {
    combo: { macOS: 'Cmd+Option+Left', windows: 'Ctrl+Shift+Tab' },
    action: 'PREVIOUS_TAB',
    registration: 'browser',
    when: 'canChangeTab',
  },
  ship: { combo: 'CmdOrCtrl+E', action: 'SHIP_TO_LIGHTROOM', registration: 'menu+browser', when: 'isAnyProjectView' },
  'undo-project-action': {
    combo: 'CmdOrCtrl+Z',
    action: 'PROJECT_UNDO',
    registration: 'menu+browser',
    when: 'projectFocused || isSurveyModeOpen',
  },
  undo: {
    combo: 'CmdOrCtrl+Z',
    action: 'SYSTEM_UNDO',
    registration: 'menu',
    when: '!projectFocused && !isSurveyModeOpen',
  },
  'redo-project-action': {
    combo: { macOS: 'Cmd+Shift+Z', windows: 'Ctrl+Y' },
    action: 'PROJECT_REDO',
    registration: 'menu+browser',
    when: 'projectFocused || isSurveyModeOpen',
  },
  redo: {
    combo: { macOS: 'Cmd+Shift+Z', windows: 'Ctrl+Y' },
    action: 'SYSTEM_REDO',
    registration: 'menu',
    when: '!isAnyProjectView && !isSurveyModeOpen',
  },
  copy: { combo: 'CmdOrCtrl+C', action: 'SYSTEM_COPY', registration: 'menu', when: '!isAnyProjectView' },
  'select-all': {
    combo: 'CmdOrCtrl+A',
    action: 'SYSTEM_SELECT_ALL',
    registration: 'menu',
    when: '!projectFocused && !isSurveyModeOpen',
  },
  cut: { combo: 'CmdOrCtrl+X', action: 'SYSTEM_CUT', registration: 'menu', when: '!projectFocused' },
  paste: { combo: 'CmdOrCtrl+V', action: 'SYSTEM_PASTE', registration: 'menu', when: '' },
  'select-all-images': {
    combo: 'CmdOrCtrl+A',
    action: 'SELECT_ALL_IMAGES',
    registration: 'menu+browser',
    when: 'projectFocused',
  },
  'select-active-image': {
    combo: 'Shift+CmdOrCtrl+A',
    action: 'SELECT_ACTIVE_IMAGE_ONLY',
    registration: 'menu+browser',
    when: 'projectFocused',
  },
  'invert-selection': {
    combo: 'Shift+CmdOrCtrl+O',
    action: 'INVERT_SELECTION',
    registration: 'menu+browser',
    when: 'projectFocused && !areAllImagesSelected',
  },
  'grid-view': { combo: 'G', action: 'GRID_VIEW', registration: 'menu+browser', when: 'projectFocused' },
  'scenes-view': { combo: 'S', action: 'SCENES_VIEW', registration: 'menu+browser', when: 'projectFocused' },
  'loupe-view': { combo: 'E', action: 'LOUPE_VIEW', registration: 'menu+browser', when: 'projectFocused' },
  'toggle-zen-mode': { combo: 'F', action: 'TOGGLE_ZEN_MODE', registration: 'menu+browser', when: 'canToggleZenMode' },
  'survey-mode': {
    combo: 'N',
    action: 'SURVEY_MODE',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'survey-mode-with-faces': {
    combo: 'Shift+N',
    action: 'SURVEY_MODE_WITH_FACES',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'survey-mode-deselect': { combo: ',', action: 'N/A', registration: 'manual', when: '' },
  'toggle-zoom-mode': { combo: 'Z', action: 'TOGGLE_ZOOM', registration: 'menu+manual', when: 'mainImageShowing' },
  'toggle-zoom-to-face': {
    combo: 'Space',
    action: 'TOGGLE_ZOOM_TO_FACE',
    registration: 'menu+manual',
    when: 'mainImageShowing',
  },
  'toggle-face-panel': {
    combo: 'numdiv',
    action: 'TOGGLE_FACE_PANEL',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'toggle-face-panel-alt': {
    combo: 'numdec',
    action: 'TOGGLE_FACE_PANEL',
    registration: 'browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'toggle-pan-panel': {
    combo: 'CmdOrCtrl+numdiv',
    action: 'TOGGLE_PAN_PANEL',
    registration: 'browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'toggle-pan-panel-alt': {
    combo: 'CmdOrCtrl+numdec',
    action: 'TOGGLE_PAN_PANEL',
    registration: 'browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'toggle-shot-info-panel': {
    combo: 'i',
    action: 'TOGGLE_SHOT_INFO_PANEL',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'toggle-crop-panel': {
    combo: 'C',
    action: 'TOGGLE_CROP_PANEL',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'cycle-applied-preset-forward': {
    combo: 'B',
    action: 'CYCLE_APPLIED_PRESET_FORWARD',
    registration: 'browser',
    when: 'projectFocused',
    holdRepeat: true,
  },
  'cycle-applied-preset-back': {
    combo: 'Shift+B',
    action: 'CYCLE_APPLIED_PRESET_BACK',
    registration: 'browser',
    when: 'projectFocused',
    holdRepeat: true,
  },
  'toggle-pre-edit': {
    combo: '\\',
    action: 'TOGGLE_PRE_EDIT_NO_PRESET',
    registration: 'browser',
    when: 'projectFocused',
    holdPeek: true,
  },
  'toggle-pre-edit-panel': {
    combo: 'Shift+P',
    action: 'TOGGLE_PRE_EDIT_PANEL',
    registration: 'browser',
    when: 'projectFocused',
  },
  'zoom-in': {
    combo: 'numadd',
    action: 'INCREASE_ZOOM_PRESET',
    registration: 'menu+browser',
    when: 'mainImageShowing && !isFinElementSelected',
  },
  'zoom-in-alt': {
    combo: '=',
    action: 'INCREASE_ZOOM_PRESET',
    registration: 'browser',
    when: 'mainImageShowing && !isFinElementSelected',
  },
  'zoom-out': {
    combo: 'numsub',
    action: 'DECREASE_ZOOM_PRESET',
    registration: 'menu+browser',
    when: 'mainImageShowing && !isFinElementSelected',
  },
  'grid-view-increase-thumb-width': {
    combo: 'numadd',
    action: 'INCREASE_THUMB_WIDTH',
    registration: 'menu+browser',
    when: 'projectFocused && isGridView',
  },
  'grid-view-increase-thumb-width-alt': {
    combo: '=',
    action: 'INCREASE_THUMB_WIDTH',
    registration: 'browser',
    when: 'projectFocused && isGridView',
  },
  'grid-view-decrease-thumb-width': {
    combo: 'numsub',
    action: 'DECREASE_THUMB_WIDTH',
    registration: 'menu+browser',
    when: 'projectFocused && isGridView',
  },
  'close-ups-increase-panel-size': { combo: 'OptionOrAlt+numadd', action: 'N/A', registration: 'manual', when: '' },
  'close-ups-decrease-panel-size': { combo: 'OptionOrAlt+numsub', action: 'N/A', registration: 'manual', when: '' },
  'tag-image': { combo: 'T', action: 'TAG_IMAGE', registration: 'menu+browser', when: 'ratingEnabled' },
  'untag-image': { combo: 'U', action: 'UNTAG_IMAGE', registration: 'menu+browser', when: 'ratingEnabled' },
  'reject-image': { combo: 'X', action: 'REJECT_IMAGE', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-1-star': { combo: 'num1', action: 'RATE_IMAGE_1', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-2-star': { combo: 'num2', action: 'RATE_IMAGE_2', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-3-star': { combo: 'num3', action: 'RATE_IMAGE_3', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-4-star': { combo: 'num4', action: 'RATE_IMAGE_4', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-5-star': { combo: 'num5', action: 'RATE_IMAGE_5', registration: 'menu+browser', when: 'ratingEnabled' },
  'filter-1-star': {
    combo: 'CmdOrShift+num1',
    action: 'FILTER_BY_RATING_1',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-2-star': {
    combo: 'CmdOrShift+num2',
    action: 'FILTER_BY_RATING_2',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-3-star': {
    combo: 'CmdOrShift+num3',
    action: 'FILTER_BY_RATING_3',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-4-star': {
    combo: 'CmdOrShift+num4',
    action: 'FILTER_BY_RATING_4',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-5-star': {
    combo: 'CmdOrShift+num5',
    action: 'FILTER_BY_RATING_5',
    registration: 'browser',
    when: 'projectFocused',
  },
  'clear-star-rating': {
    combo: 'num0',
    action: 'CLEAR_STAR_RATING',
    registration: 'menu+browser',
    when: 'ratingEnabled',
  },
  'increment-star-rating': {
    combo: ']',
    action: 'INCREMENT_IMAGE_RATING',
    registration: 'menu+browser',
    when: 'ratingEnabled',
  },
  'decrement-star-rating': {
    combo: '[',
    action: 'DECREMENT_IMAGE_RATING',
    registration: 'menu+browser',
    when: 'ratingEnabled',
  },
  'rate-red': { combo: 'num6', action: 'COLOR_IMAGE_RED', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-yellow': { combo: 'num7', action: 'COLOR_IMAGE_YELLOW', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-green': { combo: 'num8', action: 'COLOR_IMAGE_GREEN', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-blue': { combo: 'num9', action: 'COLOR_IMAGE_BLUE', registration: 'menu+browser', when: 'ratingEnabled' },
  'rate-purple': { combo: 'P', action: 'COLOR_IMAGE_PURPLE', registration: 'menu+browser', when: 'ratingEnabled' },
  'filter-red': {
    combo: 'CmdOrShift+num6',
    action: 'FILTER_BY_COLOR_RED',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-yellow': {
    combo: 'CmdOrShift+num7',
    action: 'FILTER_BY_COLOR_YELLOW',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-green': {
    combo: 'CmdOrShift+num8',
    action: 'FILTER_BY_COLOR_GREEN',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-blue': {
    combo: 'CmdOrShift+num9',
    action: 'FILTER_BY_COLOR_BLUE',
    registration: 'browser',
    when: 'projectFocused',
  },
  'filter-purple': {
    combo: 'CmdOrShift+P',
    action: 'FILTER_BY_COLOR_PURPLE',
    registration: 'browser',
    when: 'projectFocused',
  },
  'clear-color-rating': {
    combo: 'CmdOrCtrl+num0',
    action: 'CLEAR_COLOR_RATING',
    registration: 'menu+browser',
    when: 'ratingEnabled',
  },
  'clear-star-and-color-ratings': {
    combo: 'CmdOrCtrl+OptionOrAlt+num0',
    action: 'CLEAR_STAR_AND_COLOR_RATINGS',
    registration: 'menu+browser',
    when: 'ratingEnabled',
  },
  'rotate-ccw': {
    combo: 'CmdOrCtrl+[',
    action: 'ROTATE_IMAGE_BACK',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'rotate-cw': {
    combo: 'CmdOrCtrl+]',
    action: 'ROTATE_IMAGE_FORWARD',
    registration: 'menu+browser',
    when: 'projectFocused && !isFinElementSelected',
  },
  'reset-loupe-view': { combo: 'Escape', action: 'N/A', registration: 'manual', when: '' },
} as const satisfies Record<string, ShortcutDefinition>

/** Returns a command's combination, unless the user has set another. */
export function defaultCombo({ combo }: Pick<ShortcutDefinition, 'combo'>, platform: Platform): AcceleratorString {
  // Picks the entry for the platform if the row has one for each, and otherwise returns the shared
  // string. For 'next-tab' this gives 'Ctrl+Tab' on windows and 'Cmd+Option+Right' on macOS; for
  // 'next-image' it gives 'Down' on both. Names such as CmdOrCtrl come back as written and are not
  // turned into the platform's own modifier here, so callers must be able to read them. The user's
  // own keys play no part: selectEffectiveShortcuts lays them over these defaults afterwards.
  return typeof combo === 'string' ? combo : combo[platform]
}

/**
 * The union of the literal row names. It stays exact because the table is declared with "as const
 * satisfies": an annotation as Record<string, ShortcutDefinition> would check the rows too, but
 * would widen this type to string. A new row therefore extends the union by itself. The ids also
 * serve as the keys under which a user's own combinations are stored. Renaming one, say
 * 'rate-red', has a cost beyond the code: a combination saved under the old name no longer
 * replaces the default of the renamed row.
 */
export type CommandId = keyof typeof defaultKeyboardShortcuts
/**
 * Joins the actions found in the rows with those that have no keys. Rows with the same action add
 * one member between them: 'delete-selected-files' and 'delete-selected-files-alt' both give
 * DELETE_FILES, so one function serves Backspace and Delete. 'N/A' belongs to the union as well,
 * because some rows carry it. The type guards the object literals passed to provideCommands, where
 * a misspelled action fails to compile. runCommand takes any string instead and returns without
 * doing anything if no function is registered for it, so a wrong name there shows up as a key
 * without effect.
 */
export type CommandAction = (typeof defaultKeyboardShortcuts)[CommandId]['action'] | MenuOnlyAction

/** Commands that have no keys. */
type MenuOnlyAction =
  | 'AUTO_RATE_VIA_FIRST_PASS'
  | 'CHANGE_CAPTURE_TIME'
  | 'CHANGE_SOURCE_FOLDER'
  | 'CLEAR_APP_DATA_CACHE'
  | 'CLEAR_DATABASE'
  | 'CLOSE_ALL_TABS'
  | 'CLOSE_OTHER_TABS'
  | 'COPY_FILES'
  | 'MOVE_FILES'
  | 'OPEN_CHANGELOG'
  | 'OPEN_EDIT_QUICKSTART'
  | 'OPEN_PACKAGE'
  | 'OPEN_SHORTCUTS'
  | 'OPEN_SOURCE_FOLDER_IN_FINDER'
  | 'OPEN_SUPPORT'
  | 'OPEN_TESSARY_QUICKSTART'
  | 'PROJECT_INGEST'
  | 'REFRESH_SOURCE_FOLDER'
  | 'RENAME_IMAGES'
  | 'RENAME_PROJECT'
  | 'SEND_LOGS_TO_SUPPORT'
  | 'TOGGLE_CLEAR_ON_DUPLICATE_RATING'
  | 'TOGGLE_FILTERS'

/** Commands for the single photograph that fills the screen. Any other command closes that view first. */
export const zenModeStayActions: ReadonlySet<string> = new Set<CommandAction | 'SYSTEM_UNDO' | 'SYSTEM_REDO'>([
  'TOGGLE_ZEN_MODE',
  'RATE_IMAGE_1',
  'RATE_IMAGE_2',
  'RATE_IMAGE_3',
  'RATE_IMAGE_4',
  'RATE_IMAGE_5',
  'INCREMENT_IMAGE_RATING',
  'DECREMENT_IMAGE_RATING',
  'CLEAR_STAR_RATING',
  'CLEAR_COLOR_RATING',
  'CLEAR_STAR_AND_COLOR_RATINGS',
  'COLOR_IMAGE_RED',
  'COLOR_IMAGE_YELLOW',
  'COLOR_IMAGE_GREEN',
  'COLOR_IMAGE_BLUE',
  'COLOR_IMAGE_PURPLE',
  'TAG_IMAGE',
  'UNTAG_IMAGE',
  'REJECT_IMAGE',
  'CYCLE_APPLIED_PRESET_FORWARD',
  'CYCLE_APPLIED_PRESET_BACK',
  'TOGGLE_PRE_EDIT_NO_PRESET',
  'NEXT_IMAGE',
  'PREVIOUS_IMAGE',
  'NEXT_SCENE',
  'PREVIOUS_SCENE',
  'NEXT_IMAGE_LOOP_IN_SCENE',
  'PREVIOUS_IMAGE_LOOP_IN_SCENE',
  'FIRST_IMAGE',
  'LAST_IMAGE',
  'NEXT_FACE',
  'PREVIOUS_FACE',
  'NEXT_GRID_ROW',
  'PREVIOUS_GRID_ROW',
  'TOGGLE_ZOOM',
  'TOGGLE_ZOOM_TO_FACE',
  'RESET_ZOOM',
  'INCREASE_ZOOM_PRESET',
  'DECREASE_ZOOM_PRESET',
  'ROTATE_IMAGE_BACK',
  'ROTATE_IMAGE_FORWARD',
  'PROJECT_UNDO',
  'PROJECT_REDO',
  'SYSTEM_UNDO',
  'SYSTEM_REDO',
  'DELETE_FILES',
])
