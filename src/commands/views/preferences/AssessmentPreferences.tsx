/*
 * Builds the settings screen for assessments: the controls on the left scroll by themselves, and
 * an example picture fills the right half. The controls show values selected from the store and
 * hand choices directly to the preference actions, so no draft is kept and nothing has to be
 * confirmed. The one local state is the measured width of the picture's panel. The tables of
 * message ids tie each option to its label.
 */
import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { assessmentColorSchemes } from '../../../assessments/model/colorSchemes.ts'
import { AssessmentColorBar } from '../../../assessments/views/AssessmentColorBar.tsx'
import { FaceAssessmentPreviewIllustration } from '../../../assessments/views/FaceAssessmentPreviewIllustration.tsx'
import {
  AssessmentColorType,
  CloseUpsAssessmentViewType,
  MainPanelAssessmentViewType,
} from '../../../preferences/model/preferences.ts'
import {
  selectAssessmentColorType,
  selectAssessmentsOnZoomedFaces,
  selectCloseUpsAssessmentViewType,
  selectMainPanelAssessmentViewType,
} from '../../../preferences/select.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { FirstPassPlusPreferences } from './FirstPassPlusPreferences.tsx'
import { PreferenceScreenColumn, PreferenceSection, PreferenceSubheading } from './sections.tsx'

/** Settings for the assessments of eyes and focus on faces, with an example picture. */
export function PreferencesAssessmentsScreen() {
  return (
    <div className="grid h-full grid-cols-2">
      <div className="overflow-y-auto">
        <PreferenceScreenColumn>
          <Colours />
          <Display />
          <FirstPassPlusPreferences />
        </PreferenceScreenColumn>
      </div>
      <Illustration />
    </div>
  )
}

/**
 * The options come from the table of colour schemes, in its order, so a scheme added there appears
 * here without a change to this component. Its name must then be added to the table below.
 */
function Colours() {
  const { t } = useTranslation()
  const { setAssessmentColorType } = usePreferenceActions()
  const title = t('preferences.assessmentPreferences.colorTitle')
  return (
    <PreferenceSection title={title}>
      <RadioGroup
        aria-label={title}
        className="w-full gap-3"
        selectedValue={useSelector(selectAssessmentColorType)}
        onClick={setAssessmentColorType}
      >
        {Object.values(assessmentColorSchemes).map(({ type, indicators }) => (
          <RadioOption
            key={type}
            value={type}
            testId={`assessment-colors-${type}`}
            classes="w-full"
            label={<AssessmentColorBar indicators={indicators} name={t(colorNames[type])} />}
          />
        ))}
      </RadioGroup>
    </PreferenceSection>
  )
}

/**
 * The satisfies clause demands a message for each colour type, and as const keeps the exact ids,
 * so that a missing or misspelt one fails to compile.
 */
const colorNames = {
  [AssessmentColorType.redYellowClear]: 'preferences.assessmentPreferences.colors.redYellowClear',
  [AssessmentColorType.redYellowGreen]: 'preferences.assessmentPreferences.colors.redYellowGreen',
  [AssessmentColorType.redOrangeYellowClear]: 'preferences.assessmentPreferences.colors.redOrangeYellowClear',
  [AssessmentColorType.redOrangeYellowLightGreenGreen]:
    'preferences.assessmentPreferences.colors.redOrangeYellowLightGreenGreen',
  [AssessmentColorType.totalGradient]: 'preferences.assessmentPreferences.colors.totalGradient',
} as const satisfies Record<AssessmentColorType, PlainMessageId>

function Display() {
  const { t } = useTranslation()
  const actions = usePreferenceActions()
  const mainPanel = useSelector(selectMainPanelAssessmentViewType)
  const onZoomedFaces = useSelector(selectAssessmentsOnZoomedFaces)
  const { none } = MainPanelAssessmentViewType
  const mainImage = t('preferences.assessmentPreferences.mainImage')
  const closeUps = t('preferences.assessmentPreferences.closeUpsPanel')

  // Assessments that the large picture never shows are not shown in zoom mode either.
  useEffect(() => {
    if (mainPanel === none) actions.setAssessmentOnZoomedFaces(false)
  }, [mainPanel, actions])

  return (
    <PreferenceSection title={t('preferences.assessmentPreferences.displayTitle')}>
      <PreferenceSubheading>{mainImage}</PreferenceSubheading>
      <Select
        bordered
        testId="main-panel-assessment-view-type"
        label={mainImage}
        rootClassName="w-full"
        value={mainPanel}
        onChange={actions.setMainPanelAssessmentViewType}
        options={optionsOf(MainPanelAssessmentViewType, type => t(mainPanelLabels[type]))}
      />
      {mainPanel !== none && (
        <Checkbox
          className="mt-1 ml-4"
          testId="show-icons-on-zoom-mode"
          isSelected={onZoomedFaces}
          onChange={actions.setAssessmentOnZoomedFaces}
        >
          {t('preferences.assessmentPreferences.showIconsInZoomMode')}
        </Checkbox>
      )}
      <PreferenceSubheading>{closeUps}</PreferenceSubheading>
      <Select
        bordered
        testId="close-ups-assessment-view-type"
        label={closeUps}
        rootClassName="w-full"
        value={useSelector(selectCloseUpsAssessmentViewType)}
        onChange={actions.setCloseupsAssessmentViewType}
        options={optionsOf(CloseUpsAssessmentViewType, type => t(closeUpsLabels[type]))}
      />
    </PreferenceSection>
  )
}

const mainPanelLabels = {
  [MainPanelAssessmentViewType.eyesFocus]: 'preferences.assessmentPreferences.mainPanel.eyesFocus',
  [MainPanelAssessmentViewType.eyesOnly]: 'preferences.assessmentPreferences.mainPanel.eyesOnly',
  [MainPanelAssessmentViewType.focusOnly]: 'preferences.assessmentPreferences.mainPanel.focusOnly',
  [MainPanelAssessmentViewType.none]: 'preferences.assessmentPreferences.mainPanel.none',
} as const satisfies Record<MainPanelAssessmentViewType, PlainMessageId>

const closeUpsLabels = {
  [CloseUpsAssessmentViewType.eyesFocusSimple]: 'preferences.assessmentPreferences.closeUps.eyesFocusSimple',
  [CloseUpsAssessmentViewType.eyesFocusDetailed]: 'preferences.assessmentPreferences.closeUps.eyesFocusDetailed',
  [CloseUpsAssessmentViewType.eyesOnlyDetailed]: 'preferences.assessmentPreferences.closeUps.eyesOnlyDetailed',
  [CloseUpsAssessmentViewType.focusOnlyDetailed]: 'preferences.assessmentPreferences.closeUps.focusOnlyDetailed',
  [CloseUpsAssessmentViewType.none]: 'preferences.assessmentPreferences.closeUps.none',
} as const satisfies Record<CloseUpsAssessmentViewType, PlainMessageId>

/**
 * Makes one entry for each value, in the order of the table. The table must lead from names to
 * numbers only, because Object.values would also turn the names of a reverse mapping into options.
 */
const optionsOf = <Value extends number>(types: Record<string, Value>, labelOf: (type: Value) => string) =>
  Object.values(types).map(value => ({ type: 'item' as const, value, label: labelOf(value) }))

function Illustration() {
  // Zero means not measured yet, and the picture is left out until a real width is known.
  const [width, setWidth] = useState(0)
  return (
    <div
      className="overflow-hidden bg-ballBearing"
      ref={panel => {
        // An observer reports once when it starts, which gives the first width without a resize.
        // This ref function is new in each render, so React disconnects the old observer and
        // starts another. That comes to rest by itself: a first report of 480 renders the picture,
        // the new observer reports 480 again, and React ignores an equal state.
        const observer = new ResizeObserver(() => setWidth(panel!.clientWidth))
        observer.observe(panel!)
        // React calls this returned function when the panel goes away or the ref function is
        // replaced, and does not call the ref with null in that case, so the panel is present
        // whenever it is used above.
        return () => observer.disconnect()
      }}
    >
      {width > 0 && <FaceAssessmentPreviewIllustration width={width} />}
    </div>
  )
}
