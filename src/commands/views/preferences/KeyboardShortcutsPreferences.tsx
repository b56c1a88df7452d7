/*
 * Builds the screen where key layouts are chosen and single shortcuts are listed. Arrow keys and
 * rating keys each have a radio group of ready-made layouts, drawn as pictures of key caps, and
 * the list of shortcuts follows with a link that restores the defaults. The chosen layout is read
 * from the store through selectors and written through the preference actions. A custom layout can
 * be displayed as the current state but not picked here.
 */
import { useSelector } from 'react-redux'
import type { ColorLabel } from '../../../../platform/engine/contract.ts'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { platform } from '../../../core/platform.ts'
import { arrowControlShortcutSchemes } from '../../../preferences/model/keySchemes.ts'
import { ArrowControlSetting, RatingControlType } from '../../../preferences/model/preferences.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import { KeyCap } from '../../../ui/keys/KeyCap.tsx'
import { useShortcutOverlay } from '../../../ui/keys/shortcutOverlay.tsx'
import { shortcutKeyLabel } from '../../../ui/keys/shortcuts.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { selectArrowControlSetting, selectRatingControlType } from '../../select.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { ShortcutList } from './ShortcutList.tsx'
import { PreferenceScreenColumn, PreferenceSection } from './sections.tsx'

/** Settings for the keys of all commands. */
export function KeyboardShortcutsPreferences() {
  const { t } = useTranslation()
  const { resetCustomKeyboardShortcuts } = usePreferenceActions()
  // The reset runs on the click, with no question asked first, and the analytics event is sent
  // after it.
  const restore = () => {
    resetCustomKeyboardShortcuts()
    trackAnalyticsEvent({ topic: 'custom_keyboard_shortcuts_restore_default' })
  }
  return (
    <PreferenceScreenColumn>
      <ArrowKeys />
      <RatingKeys />
      <PreferenceSection
        title={t('shortcuts.viewer.sectionHeader.shortcutPreferences')}
        aside={
          <LinkButton className="text-11" onClick={restore}>
            {t('preferences.shortcutPreferences.customShortcuts.restoreDefaultsButton')}
          </LinkButton>
        }
      >
        <ShortcutList />
      </PreferenceSection>
    </PreferenceScreenColumn>
  )
}

function ArrowKeys() {
  const { t } = useTranslation()
  const { setArrowControlSetting } = usePreferenceActions()
  // The selector may report a custom layout as well as the two presets, and that third state
  // decides whether the extra option below exists.
  const chosen = useSelector(selectArrowControlSetting)
  const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight, userCustom } = ArrowControlSetting
  const title = t('preferences.shortcutPreferences.navigation.title')
  // The custom option is listed only while it is the current state, because there is no preset to
  // apply for it. Clicking it is ignored by the guard in the click handler. Once a preset is
  // chosen, the custom option disappears and cannot be selected again from this group.
  return (
    <PreferenceSection title={title} aside={<AllShortcutsLink />}>
      <RadioGroup
        aria-label={title}
        selectedValue={chosen}
        onClick={(setting: ArrowControlSetting) => setting !== userCustom && setArrowControlSetting(setting)}
      >
        {chosen === userCustom && (
          <RadioOption
            value={userCustom}
            testId="user-custom"
            label={t('preferences.shortcutPreferences.navigation.userCustom')}
          />
        )}
        <RadioOption
          value={imageLeftRightFaceUpDown}
          testId="image-left-right"
          label={isSelected => <NavigationLayoutOption setting={imageLeftRightFaceUpDown} isSelected={isSelected} />}
        />
        <RadioOption
          value={imageUpDownFaceLeftRight}
          testId="image-up-down"
          label={isSelected => <NavigationLayoutOption setting={imageUpDownFaceLeftRight} isSelected={isSelected} />}
        />
      </RadioGroup>
    </PreferenceSection>
  )
}

function AllShortcutsLink() {
  const hideModal = useHideModal()
  const { showShortcuts } = useShortcutOverlay()
  // The preferences dialog is hidden before the overlay with all shortcuts is shown, so the
  // overlay does not open while the dialog is still up.
  const show = () => {
    hideModal()
    showShortcuts()
  }
  return (
    <LinkButton className="text-11" onClick={show}>
      <Message id="preferences.shortcutPreferences.viewAll.link" />
    </LinkButton>
  )
}

interface NavigationLayoutOptionProps {
  /**
   * Only layouts that have an entry in the scheme table are accepted, so the lookup by this key
   * needs no fallback.
   */
  setting: keyof typeof arrowControlShortcutSchemes
  isSelected: boolean
}
function NavigationLayoutOption({ setting, isSelected }: NavigationLayoutOptionProps) {
  const keys = arrowControlShortcutSchemes[setting]
  // Turns command ids into a group of key caps, looking up the key for each in the chosen scheme.
  // For example, caps('previous-image', 'next-image') draws two caps in that order, labelled with
  // the keys which this scheme gives to those commands. A change to the scheme table thus shows up
  // here by itself.
  const caps = (...ids: (keyof typeof keys)[]) => (
    <span className="mx-1 inline-block align-middle first:ml-0">
      <KeyCapGroup keys={ids.map(id => ({ label: shortcutKeyLabel(keys[id]) }))} isSelected={isSelected} />
    </span>
  )
  // The caps are passed into the translated sentence as values, so each language can place them
  // where its word order needs them.
  return (
    <span className="leading-[34px]">
      <Message
        id="preferences.shortcutPreferences.navigation.option"
        values={{
          imageArrows: caps('previous-image', 'next-image'),
          sceneArrows: caps('previous-scene', 'next-scene'),
          // The translation marks which words belong to this part, and they are set in a heavier
          // weight.
          textPart: text => <span className="font-medium">{text}</span>,
        }}
      />
    </span>
  )
}

function RatingKeys() {
  const { t } = useTranslation()
  const { setRatingControlType } = usePreferenceActions()
  const chosen = useSelector(selectRatingControlType)
  const { standard, photoMechanic, userCustom } = RatingControlType
  const title = t('preferences.shortcutPreferences.rating.title')
  // The same rule as for the arrow keys holds for the custom option, which here comes last. In the
  // second layout stars and colours share the digits 1 to 5, so a modifier has to tell them apart.
  // On macOS the stars are drawn with ctrl and the colours with no modifier; on other platforms
  // the stars are drawn with alt and the colours with ctrl, whose name is translated and put in
  // lower case.
  return (
    <PreferenceSection title={title}>
      <RadioGroup
        aria-label={title}
        selectedValue={chosen}
        onClick={(type: RatingControlType) => type !== userCustom && setRatingControlType(type)}
      >
        <RadioOption
          value={standard}
          testId="rate-without-ctrl"
          label={isSelected => <RatingLayoutOption isSelected={isSelected} colourKeys="6789P" />}
        />
        <RadioOption
          value={photoMechanic}
          testId="rate-with-ctrl"
          label={isSelected => (
            <RatingLayoutOption
              isSelected={isSelected}
              starModifier={platform === 'macOS' ? 'ctrl' : 'alt'}
              colourModifier={platform === 'macOS' ? undefined : t('shortcuts.key.ctrl').toLowerCase()}
              colourKeys="12345"
            />
          )}
        />
        {chosen === userCustom && (
          <RadioOption
            value={userCustom}
            testId="user-custom"
            label={t('preferences.shortcutPreferences.rating.userCustom')}
          />
        )}
      </RadioGroup>
    </PreferenceSection>
  )
}

interface RatingLayoutOptionProps {
  isSelected: boolean
  /**
   * Leaving out a modifier means that the keys are pressed alone, and no cap or plus sign is drawn
   * for it.
   */
  starModifier?: string
  colourModifier?: string
  /**
   * One character for each colour label, in the order of the list of colours in the component
   * below.
   */
  colourKeys: string
}
/**
 * The keys here are fixed text for display, not read from a scheme as in the arrow layouts. A
 * change to the actual rating keys has to be repeated in the props passed to this component and in
 * the digits for the stars.
 */
function RatingLayoutOption({ isSelected, starModifier, colourModifier, colourKeys }: RatingLayoutOptionProps) {
  const { t } = useTranslation()
  // The order matters, because keys and colours are matched by position. With '6789P', 6 is red, 7
  // yellow, 8 green, 9 blue and P purple; with '12345', 1 is red and 5 is purple. A sixth
  // character would get no colour.
  const colours: ColorLabel[] = ['Red', 'Yellow', 'Green', 'Blue', 'Purple']
  // Returns the cap followed by a plus sign, or the missing label itself, which React renders as
  // nothing.
  const modifier = (label: string | undefined) =>
    label && (
      <>
        <KeyCap label={label} isSelected={isSelected} />+
      </>
    )
  return (
    <span className="flex flex-wrap items-center gap-y-1 whitespace-nowrap py-1">
      <span className="flex w-[340px] items-center gap-2">
        {modifier(starModifier)}
        <KeyCapGroup keys={[...'12345'].map(label => ({ label }))} isSelected={isSelected} />
        {t('preferences.shortcutPreferences.rating.forStars')}
      </span>
      <span className="flex items-center gap-2">
        {modifier(colourModifier)}
        <KeyCapGroup
          keys={[...colourKeys].map((label, at) => ({ label, color: colours[at] }))}
          isSelected={isSelected}
        />
        {t('preferences.shortcutPreferences.rating.forColors')}
      </span>
    </span>
  )
}

/**
 * The label doubles as the React key, so labels must differ within one group. The colour is
 * optional and reaches the cap through the spread; arrow and star keys come without one.
 */
function KeyCapGroup({ keys, isSelected }: { keys: { label: string; color?: ColorLabel }[]; isSelected: boolean }) {
  return (
    <span className="inline-flex gap-1">
      {keys.map(key => (
        <KeyCap key={key.label} {...key} isSelected={isSelected} />
      ))}
    </span>
  )
}
