/*
 * Declares the application's menu as data and turns it into the items to draw for one moment's
 * state. An item either names a command, whose action and condition then come from the table, or
 * states its own. Rendering walks the tree from the top: the platform, the visibility condition or
 * a command that nobody provides removes an item, while a false "when" only disables it. Empty
 * submenus and spare separators go after that. The collection of keys walks the same tree but
 * ignores the current state. The rendered menu is a snapshot, so changed values need a new build.
 */
import type { Asset } from '../../images/model/image.ts'
import type { Preferences } from '../../preferences/model/preferences.ts'
import { type MenuItem, mainMenuActions } from '../../shell/channels.ts'
import { isTyped, type Platform, toPlatformAccelerator } from '../../ui/keys/accelerators.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'
import type { MessageValues } from '../../ui/locales/values.ts'
import { type CommandAction, type CommandId, defaultKeyboardShortcuts, type ShortcutDefinition } from './table.ts'
import { evaluateWhenExpression, type WhenExpression, type WhenTokens } from './when.ts'

type FilmstripPosition = Preferences['filmstrip']['filmstripPosition']

/** The values that labels and ticks of the menu depend on. */
export interface MenuValues {
  /**
   * Conditions are evaluated against these, and some ticks and labels read them directly. There, a
   * token that is absent counts as false.
   */
  tokens: WhenTokens
  selectedImageCount: number
  filtersOpen: boolean
  isFilmstripVisible: boolean
  filmstripPosition: FilmstripPosition
  /** The value that all selected images share; absent when they differ. */
  soleTagTypeAmongstSelectedImages?: Asset['tag']
  /**
   * Null and undefined are treated alike: no star item becomes a radio item, and none is ticked.
   */
  soleRatingAmongstSelectedImages?: Asset['rating']
  soleColorRatingAmongstSelectedImages?: Asset['color']
}

/**
 * Narrows the messages that take values to those of this menu.
 */
type ValuesMessageId = keyof MessageValues & `systemMenu.${string}`
/**
 * Builds one pair of id and values per message and then joins the pairs into a union. An id can
 * therefore not be combined with the values of another message, which a plain object with two
 * union fields would allow.
 */
type Message = { [Id in ValuesMessageId]: { id: Id; values: MessageValues[Id] } }[ValuesMessageId]
type TickKind = 'normal' | 'checkbox' | 'radio'

interface Labelled {
  /** Limits the item to one platform. */
  os?: Platform
  /**
   * A function is for a text that depends on the state. It is called again at each build, so it
   * must not keep values from an earlier one.
   */
  labelId: PlainMessageId | ((values: MenuValues) => Message)
  visible?: WhenExpression
}
/** An item that takes its keys, its action and its condition from the table of commands. */
interface ShortcutItem extends Labelled {
  /**
   * The item is disabled by the condition in the table. It has no "when" of its own; only
   * "visible" and "os" can be set here.
   */
  shortcut: CommandId
  /** The system handles these keys itself in every text field. */
  role?: 'undo' | 'redo' | 'copy' | 'cut' | 'paste' | 'selectAll' | 'hide' | 'hideOthers'
  /**
   * A function, unlike the fixed type of an action item, because the same item can be a radio item
   * for one selection and a normal one for the next.
   */
  type?: (values: MenuValues) => TickKind
  checked?: (values: MenuValues) => boolean
}
interface ActionItem extends Labelled {
  /**
   * Either a command that the page must provide, or an action of the main menu, which is accepted
   * without asking the page.
   */
  action: CommandAction | (typeof mainMenuActions)[number]
  /** The value that is passed to the command. */
  payload?: string
  /**
   * Greys the item out when false. Use "visible" to remove it instead.
   */
  when?: WhenExpression
  type?: TickKind
  checked?: (values: MenuValues) => boolean
}
/**
 * Has no condition for being empty: it disappears by itself once none of its items is left.
 */
interface Submenu extends Labelled {
  submenu: readonly MenuDefinitionItem[]
}
/**
 * The kinds are told apart by which property is present: "submenu", "shortcut", "action", or no
 * "labelId" for a separator. A new kind needs a property of its own, or it will be taken for one
 * of these.
 */
export type MenuDefinitionItem = ShortcutItem | ActionItem | Submenu | { type: 'separator' }

/**
 * Rendering passes this one object through uncopied, so it occurs many times in the finished menu.
 * Changing it in one place would change every separator.
 */
const separator = { type: 'separator' } as const

/**
 * Outside a project the item is a normal one, whatever the token says. With isAnyProjectView and
 * isGridView both true, the grid item is a ticked checkbox and the loupe item an unticked one if
 * isLoupeView is false.
 */
const viewTick = (token: string) => ({
  type: ({ tokens }: MenuValues): TickKind => (tokens.isAnyProjectView ? 'checkbox' : 'normal'),
  checked: ({ tokens }: MenuValues) => !!tokens[token],
})

/** Ticks the item when all selected images have this value. */
const sole = <Field extends keyof MenuValues & `sole${string}`>(field: Field, value: MenuValues[Field]) => ({
  // The loose comparison catches null as well as undefined. If the selected images share 3 stars,
  // all five star items become radio items and only the third is ticked; if their ratings differ,
  // all five are normal items.
  type: (values: MenuValues): TickKind => (values[field] == null ? 'normal' : 'radio'),
  checked: (values: MenuValues) => values[field] === value,
})

/**
 * The literal type of the number lets the compiler check the built id against the table: 3 gives
 * "rate-3-star", and 6 would not compile.
 */
const starRating = (rating: 1 | 2 | 3 | 4 | 5): ShortcutItem => ({
  labelId: () => ({ id: 'systemMenu.photo.starRating', values: { rating } }),
  shortcut: `rate-${rating}-star`,
  ...sole('soleRatingAmongstSelectedImages', rating),
})

/**
 * Takes the colour twice because the command and the message use lower case, while images store it
 * capitalised. The two must name the same colour, which the compiler does not check: "red" with
 * "Blue" would tick the wrong item.
 */
const colorRating = (rating: 'red' | 'yellow' | 'green' | 'blue' | 'purple', color: Asset['color']): ShortcutItem => ({
  labelId: () => ({ id: 'systemMenu.photo.colorRating', values: { rating } }),
  shortcut: `rate-${rating}`,
  ...sole('soleColorRatingAmongstSelectedImages', color),
})

/** Makes an item for one side. The key with the same command switches between both sides instead. */
const filmstripOn = (side: FilmstripPosition, labelId: PlainMessageId): ActionItem => ({
  labelId,
  action: 'TOGGLE_FILMSTRIP_LOCATION',
  payload: side,
  when: 'projectFocused && !isGridView',
  type: 'radio',
  // Compares with the same side that is sent as payload, so choosing an item and ticking it cannot
  // drift apart.
  checked: values => values.filmstripPosition === side,
})

/** The application's menu. Items for commands that don't exist yet are left out. */
export const systemMenuDefinitions: readonly { labelId: PlainMessageId; submenu: readonly MenuDefinitionItem[] }[] = [
  {
    labelId: 'systemMenu.file.label',
    submenu: [
      { labelId: 'systemMenu.file.newProject', shortcut: 'new-project' },
      { labelId: 'systemMenu.file.openPackage', action: 'OPEN_PACKAGE', visible: 'isNonProdBuild' },
      { labelId: 'systemMenu.file.renameProject', action: 'RENAME_PROJECT', when: 'isAnyProjectView' },
      { labelId: 'systemMenu.file.closeTab', shortcut: 'close-tab' },
      { labelId: 'systemMenu.file.closeOtherTabs', action: 'CLOSE_OTHER_TABS', when: 'hasOtherTabs' },
      { labelId: 'systemMenu.file.closeAllTabs', action: 'CLOSE_ALL_TABS', when: 'hasTabs' },
      separator,
      { labelId: 'systemMenu.file.openSource', action: 'OPEN_SOURCE_FOLDER_IN_FINDER', when: 'isAnyProjectView' },
      { labelId: 'systemMenu.file.changeSource', action: 'CHANGE_SOURCE_FOLDER', when: 'isAnyProjectView' },
      { labelId: 'systemMenu.file.refreshSource', action: 'REFRESH_SOURCE_FOLDER', when: 'isAnyProjectView' },
      { labelId: 'systemMenu.file.ingestMore', action: 'PROJECT_INGEST', when: 'isAnyProjectView' },
      separator,
      { labelId: 'systemMenu.file.shipAndEdit', shortcut: 'ship' },
      separator,
      { labelId: counted('systemMenu.file.copyFiles'), action: 'COPY_FILES', when: 'projectShortcut' },
      { labelId: counted('systemMenu.file.moveFiles'), action: 'MOVE_FILES', when: 'projectShortcut' },
      { labelId: counted('systemMenu.file.deleteFiles'), shortcut: 'delete-selected-files' },
    ],
  },
  {
    labelId: 'systemMenu.edit.label',
    submenu: [
      { labelId: 'systemMenu.edit.undo', shortcut: 'undo-project-action', visible: 'projectFocused' },
      { labelId: 'systemMenu.edit.undo', shortcut: 'undo', role: 'undo', visible: '!projectFocused' },
      { labelId: 'systemMenu.edit.redo', shortcut: 'redo-project-action', visible: 'projectFocused' },
      { labelId: 'systemMenu.edit.redo', shortcut: 'redo', role: 'redo', visible: '!projectFocused' },
      separator,
      { labelId: 'systemMenu.edit.systemCopy', shortcut: 'copy', role: 'copy' },
      {
        labelId: 'systemMenu.edit.selectAll',
        shortcut: 'select-all',
        role: 'selectAll',
        visible: '!projectFocused && !isSurveyModeOpen',
      },
      { labelId: 'systemMenu.edit.systemCut', shortcut: 'cut', role: 'cut', visible: '!projectFocused' },
      { labelId: 'systemMenu.edit.systemPaste', shortcut: 'paste', role: 'paste' },
      separator,
      { labelId: 'systemMenu.edit.selectAllImages', shortcut: 'select-all-images', visible: 'projectFocused' },
      { labelId: 'systemMenu.edit.selectActiveImage', shortcut: 'select-active-image', visible: 'projectFocused' },
      { labelId: 'systemMenu.edit.invertSelection', shortcut: 'invert-selection', visible: 'projectFocused' },
    ],
  },
  {
    labelId: 'systemMenu.view.label',
    submenu: [
      { labelId: 'systemMenu.view.grid', shortcut: 'grid-view', ...viewTick('isGridView') },
      { labelId: 'systemMenu.view.scenes', shortcut: 'scenes-view', ...viewTick('isScenesView') },
      { labelId: 'systemMenu.view.loupe', shortcut: 'loupe-view', ...viewTick('isLoupeView') },
      separator,
      { labelId: 'systemMenu.view.zenMode', shortcut: 'toggle-zen-mode', ...viewTick('isZenModeOpen') },
      { labelId: 'systemMenu.view.surveyModeImage', shortcut: 'survey-mode' },
      { labelId: 'systemMenu.view.surveyModeFace', shortcut: 'survey-mode-with-faces' },
      separator,
      {
        labelId: opened('systemMenu.view.closeUpsPanelFaceMode', 'closeupsPanelVisible'),
        shortcut: 'toggle-face-panel',
      },
      {
        labelId: opened('systemMenu.view.closeUpsPanelShotInfo', 'shotInfoPanelVisible'),
        shortcut: 'toggle-shot-info-panel',
      },
      { labelId: opened('systemMenu.view.closeUpsPanelCrop', 'cropPanelVisible'), shortcut: 'toggle-crop-panel' },
      separator,
      {
        // The state goes into the message as a value, so one message covers both wordings and the
        // item needs no second definition.
        labelId: ({ filtersOpen }) => ({ id: 'systemMenu.view.toggleFilters', values: { isOpen: filtersOpen } }),
        action: 'TOGGLE_FILTERS',
        when: 'projectFocused',
      },
      separator,
      {
        labelId: ({ isFilmstripVisible }) => ({
          id: 'systemMenu.view.toggleFilmstrip',
          values: { isVisible: isFilmstripVisible },
        }),
        shortcut: 'filmstrip-visibility',
      },
      {
        labelId: 'systemMenu.view.filmstripLocation',
        submenu: [
          filmstripOn('leftSide', 'systemMenu.view.filmstripVertical'),
          filmstripOn('bottom', 'systemMenu.view.filmstripHorizontal'),
        ],
      },
      separator,
      {
        labelId: 'systemMenu.view.zoomThumbsIncrease',
        shortcut: 'grid-view-increase-thumb-width',
        visible: 'isGridView',
      },
      {
        labelId: 'systemMenu.view.zoomThumbsDecrease',
        shortcut: 'grid-view-decrease-thumb-width',
        visible: 'isGridView',
      },
      { labelId: 'systemMenu.view.zoomIn', shortcut: 'zoom-in', visible: '!isGridView && !isCropping' },
      { labelId: 'systemMenu.view.zoomOut', shortcut: 'zoom-out', visible: '!isGridView && !isCropping' },
      { labelId: 'systemMenu.view.toggleZoomToFace', shortcut: 'toggle-zoom-to-face' },
      { labelId: 'systemMenu.view.toggleZoom', shortcut: 'toggle-zoom-mode' },
      { labelId: 'systemMenu.view.resetZoom', shortcut: 'reset-zoom' },
      { labelId: 'systemMenu.view.toggleFullScreen', action: 'TOGGLE_FULLSCREEN' },
    ],
  },
  {
    labelId: 'systemMenu.photo.label',
    submenu: [
      {
        labelId: 'systemMenu.photo.setTag',
        submenu: [
          {
            labelId: counted('systemMenu.photo.tag'),
            shortcut: 'tag-image',
            ...sole('soleTagTypeAmongstSelectedImages', 'tagged'),
          },
          {
            labelId: counted('systemMenu.photo.untag'),
            shortcut: 'untag-image',
            ...sole('soleTagTypeAmongstSelectedImages', 'untagged'),
          },
          {
            labelId: counted('systemMenu.photo.reject'),
            shortcut: 'reject-image',
            ...sole('soleTagTypeAmongstSelectedImages', 'rejected'),
          },
        ],
      },
      {
        labelId: 'systemMenu.photo.setStarRating',
        submenu: [
          starRating(1),
          starRating(2),
          starRating(3),
          starRating(4),
          starRating(5),
          { labelId: 'systemMenu.photo.clearStarRating', shortcut: 'clear-star-rating' },
          { labelId: 'systemMenu.photo.increaseStarRating', shortcut: 'increment-star-rating' },
          { labelId: 'systemMenu.photo.decreaseStarRating', shortcut: 'decrement-star-rating' },
        ],
      },
      {
        labelId: 'systemMenu.photo.setColorRating',
        submenu: [
          colorRating('red', 'Red'),
          colorRating('yellow', 'Yellow'),
          colorRating('green', 'Green'),
          colorRating('blue', 'Blue'),
          colorRating('purple', 'Purple'),
          { labelId: 'systemMenu.photo.clearColorRating', shortcut: 'clear-color-rating' },
        ],
      },
      {
        labelId: 'systemMenu.photo.autoRateViaFirstPass',
        action: 'AUTO_RATE_VIA_FIRST_PASS',
        when: 'projectFocused',
      },
      { labelId: 'systemMenu.photo.clearStarAndColorRatings', shortcut: 'clear-star-and-color-ratings' },
      separator,
      {
        labelId: 'systemMenu.photo.autoAdvance',
        action: 'TOGGLE_AUTO_ADVANCE',
        when: 'isAnyProjectView',
        type: 'checkbox',
        // The type of this item is fixed, so it stays a checkbox even while it is disabled outside
        // a project.
        checked: ({ tokens }) => !!tokens.autoAdvanceOn,
      },
      {
        labelId: 'systemMenu.photo.clearRatingsOnDuplicate',
        action: 'TOGGLE_CLEAR_ON_DUPLICATE_RATING',
        when: 'isAnyProjectView',
        type: 'checkbox',
        checked: ({ tokens }) => !!tokens.clearOnReRateOn,
      },
      separator,
      { labelId: 'systemMenu.photo.rotateCCW', shortcut: 'rotate-ccw' },
      { labelId: 'systemMenu.photo.rotateCW', shortcut: 'rotate-cw' },
      { labelId: 'systemMenu.photo.crop', shortcut: 'toggle-crop-panel' },
      separator,
      { labelId: 'systemMenu.photo.renameImages', action: 'RENAME_IMAGES', when: 'projectFocused' },
      { labelId: 'systemMenu.photo.changeCaptureTime', action: 'CHANGE_CAPTURE_TIME', when: 'projectFocused' },
    ],
  },
  {
    labelId: 'systemMenu.window.label',
    submenu: [
      { labelId: 'systemMenu.window.minimize', action: 'MINIMIZE_WINDOW' },
      { labelId: 'systemMenu.window.close', action: 'QUIT' },
      { labelId: 'systemMenu.window.bringAllToFront', action: 'BRING_ALL_TO_FRONT', os: 'macOS' },
    ],
  },
  {
    labelId: 'systemMenu.help.label',
    submenu: [
      { labelId: 'systemMenu.help.support', action: 'OPEN_SUPPORT' },
      separator,
      { labelId: 'systemMenu.help.tessaryQuickstart', action: 'OPEN_TESSARY_QUICKSTART' },
      { labelId: 'systemMenu.help.editQuickstart', action: 'OPEN_EDIT_QUICKSTART' },
      { labelId: 'toolbar.menu.help.keyboardShortcuts', action: 'OPEN_SHORTCUTS' },
      { labelId: 'systemMenu.help.changelog', action: 'OPEN_CHANGELOG' },
      separator,
      {
        labelId: 'systemMenu.help.troubleshooting',
        submenu: [
          { labelId: 'systemMenu.help.reload', shortcut: 'restart-app' },
          { labelId: 'systemMenu.help.sendSupportPack', action: 'SEND_LOGS_TO_SUPPORT' },
          { labelId: 'systemMenu.help.downloadSupportPack', action: 'DOWNLOAD_SUPPORT_PACK' },
          { labelId: 'systemMenu.help.deleteAppCache', action: 'CLEAR_APP_DATA_CACHE' },
          { labelId: 'systemMenu.help.clearDatabase', action: 'CLEAR_DATABASE' },
        ],
      },
      separator,
      {
        labelId: 'systemMenu.help.debug',
        submenu: [{ labelId: 'systemMenu.help.toggleDevTools', shortcut: 'toggle-dev-tools' }],
      },
    ],
  },
  {
    labelId: 'systemMenu.app.label',
    submenu: [
      { labelId: 'systemMenu.app.about', action: 'OPEN_ABOUT' },
      separator,
      { labelId: 'systemMenu.app.preferences', shortcut: 'show-preferences' },
      separator,
      { labelId: 'systemMenu.app.checkForUpdates', action: 'CHECK_FOR_UPDATES' },
      { labelId: 'systemMenu.app.signOut', action: 'SIGN_OUT' },
      separator,
      { labelId: 'systemMenu.app.hide', shortcut: 'hide-window', role: 'hide', os: 'macOS' },
      { labelId: 'systemMenu.app.hideOthers', shortcut: 'hide-other-windows', role: 'hideOthers', os: 'macOS' },
      { labelId: 'systemMenu.app.showAll', action: 'SHOW_ALL_APPS', os: 'macOS' },
      separator,
      { labelId: 'systemMenu.app.quit', shortcut: 'quit-tessary' },
    ],
  },
]

/**
 * Selects the messages that take an image count. An id whose message has no such value is rejected
 * at compile time.
 */
type CountedId = Extract<Message, { values: { imageCount: unknown } }>['id']
/**
 * Must stay a function declaration. The definitions above call it while the module loads, which
 * works only because declarations are hoisted; a const arrow function at this place would throw.
 * The count itself is read later, when the returned function runs.
 */
function counted(id: CountedId) {
  return ({ selectedImageCount }: MenuValues): Message => ({ id, values: { imageCount: selectedImageCount } })
}
type OpenedId = Extract<Message, { values: { isOpen: unknown } }>['id']
/**
 * Hoisted for the same reason as the function for counted labels. A panel whose token is missing
 * is labelled as closed.
 */
function opened(id: OpenedId, token: string) {
  return ({ tokens }: MenuValues): Message => ({ id, values: { isOpen: !!tokens[token] } })
}

/** A menu item as it is drawn. */
export interface ShownMenuItem extends Omit<MenuItem, 'accelerator' | 'submenu'> {
  /** The command whose keys are shown beside the item. */
  shortcut?: CommandId
  /**
   * Declared anew because the inherited submenu would hold items with accelerators. Nested items
   * also name their command instead.
   */
  submenu?: ShownMenuItem[]
}

/**
 * Handed down unchanged through all levels, so nested items are judged by the same state as the
 * outermost ones.
 */
export interface MenuSurroundings {
  platform: Platform
  values: MenuValues
  t: Translate
  /** Whether the page has a command for an action. */
  isProvided: (action: CommandAction) => boolean
}

/**
 * Returns the keys that neither the page nor a text field handles. The main process handles them, wherever the keyboard
 * is.
 */
export function menuKeys(userShortcuts: Readonly<Record<string, string>>, platform: Platform): MenuItem[] {
  // Flattens the tree at any depth. It looks at neither "visible" nor "os" nor whether the page
  // provides the command, so a key is returned even while its item is hidden.
  const keysOf = (items: readonly MenuDefinitionItem[]): MenuItem[] =>
    items.flatMap(item => {
      if ('submenu' in item) return keysOf(item.submenu)
      // Leaves out separators and plain actions, which have no keys in the table, and items with a
      // role, whose keys the system already handles.
      if (!('shortcut' in item) || item.role) return []
      const { action, registration } = defaultKeyboardShortcuts[item.shortcut]
      // Expects the full set of combinations, defaults included, and not just the ones that the
      // user changed. The exclamation mark only satisfies the compiler; nothing is checked when
      // the code runs.
      const accelerator = userShortcuts[item.shortcut]!
      // The main process handles its keys even while someone writes in a text field. A typed key
      // such as Shift+T would then run the command instead of producing a letter, so such a
      // command gets no key from the menu.
      if (registration !== 'menu' || isTyped(accelerator, platform)) return [] // people edit the file of keys by hand
      return { action, accelerator: toPlatformAccelerator(accelerator, platform) }
    })
  // The keys come in the order of the definitions, so those of Help precede those of App.
  return systemMenuDefinitions.flatMap(({ submenu }) => keysOf(submenu))
}

/** Returns the menu in its current state. */
export function buildSystemMenuTemplate(given: MenuSurroundings): ShownMenuItem[] {
  // Unlike a nested submenu, a top-level menu stays even if nothing is left in it.
  return systemMenuDefinitions.map(({ labelId, submenu }) => ({
    label: given.t(labelId) as string,
    submenu: renderItems(submenu, given),
  }))
}

/**
 * Works in two steps, because only after hidden items are gone can it be seen which separators
 * still divide something. Each submenu goes through the same steps for itself.
 */
function renderItems(definitions: readonly MenuDefinitionItem[], given: MenuSurroundings): ShownMenuItem[] {
  // The empty array makes flatMap drop an item that was rendered as undefined.
  const items = definitions.flatMap(definition => renderMenuItem(definition, given) ?? [])
  // A missing neighbour counts as a separator. The first item has none before it, so a separator
  // at the very top is dropped too.
  const isSeparator = (item: ShownMenuItem | undefined) => !item || item.type === 'separator'
  // Keeps a separator only if a real item stands directly before it and another one follows
  // somewhere. For About, –, –, Check for Updates, the first separator stays and the second goes,
  // as its neighbour is a separator. For Rename Project, –, –, –, all three go because nothing
  // real follows.
  return items.filter(
    (item, at) =>
      !isSeparator(item) || (!isSeparator(items[at - 1]) && items.slice(at).some(next => !isSeparator(next))),
  )
}

/**
 * Returns undefined for an item that should not appear. The checks that remove it come before its
 * label is translated, except for those on its action or its submenu.
 */
function renderMenuItem(definition: MenuDefinitionItem, given: MenuSurroundings): ShownMenuItem | undefined {
  if (!('labelId' in definition)) return definition
  const { values, t, platform } = given
  if (definition.os && definition.os !== platform) return
  const isTrue = (expression: WhenExpression | undefined) => evaluateWhenExpression(values.tokens, expression)
  // Pairs of items with opposite conditions rely on this. While projectFocused is true, only the
  // project's own undo is left; otherwise only the one for text.
  if (!isTrue(definition.visible)) return
  const { labelId } = definition
  // A label function yields an object with an id and values, a fixed label just an id. The cast
  // lets both forms through one call.
  const label = t((typeof labelId === 'function' ? labelId(values) : labelId) as PlainMessageId) as string
  if ('submenu' in definition) {
    const submenu = renderItems(definition.submenu, given)
    // With no item left inside, the label would open an empty list, so the whole submenu goes.
    // This also removes a submenu whose commands are all missing.
    return submenu.length ? { label, submenu } : undefined
  }
  // Stays undefined for an item without a tick, which is different from false, an item that could
  // be ticked but is not.
  const checked = definition.checked?.(values)
  if ('action' in definition) {
    const { action, payload, when, type } = definition
    // No command is named in the result, so an item of this kind shows no keys, even if some
    // command in the table has the same action.
    return canRun(action, given) ? { label, action, payload, enabled: isTrue(when), type, checked } : undefined
  }
  const { action, when }: ShortcutDefinition = defaultKeyboardShortcuts[definition.shortcut]
  if (!canRun(action, given)) return
  // Passes on the id of the command and not its keys, so the result does not depend on what the
  // user has assigned.
  return {
    label,
    action,
    enabled: isTrue(when),
    type: definition.type?.(values),
    checked,
    shortcut: definition.shortcut,
  }
}

/**
 * Decides whether an item has anything to run. Quit survives in the test although isProvided
 * refuses it, because it is one of the main menu's actions.
 */
function canRun(action: string, { isProvided }: MenuSurroundings): boolean {
  // The list is widened to strings since includes would otherwise accept only its own members as
  // an argument.
  return (mainMenuActions as readonly string[]).includes(action) || isProvided(action as CommandAction)
}
