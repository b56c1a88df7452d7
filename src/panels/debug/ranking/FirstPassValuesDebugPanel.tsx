import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { classIcon, firstPassPlusLabelIds } from '../../../assessments/model/classes.ts'
import {
  firstPassPlusSource,
  hasLocalFirstPassPlusTuning,
  hasLocalZudav2OvivBucketing,
  selectFirstPassPlusConfig,
  selectFirstPassPlusFlagPresets,
  selectRankingOptions,
  selectZudav2OvivBucketing,
  selectZudav2OvivPresetKey,
  zudav2OvivPresets,
  zudav2OvivSource,
} from '../../../assessments/select/ranking.ts'
import { firstPassPlusDebugPreferences, zudav2OvivDebug } from '../../../assessments/state.ts'
import { usePreferenceActions } from '../../../commands/usePreferenceActions.ts'
import type { AppDispatch, RootState } from '../../../core/store.ts'
import { selectIsFlagEnabled } from '../../../core/surroundings.ts'
import { selectRawFirstPassPlusCounts } from '../../../filters/counts.ts'
import { selectFirstPassPlusEnabled } from '../../../preferences/select.ts'
import { cn } from '../../../ui/cn.ts'
import { DebugSectionTitle } from '../../../ui/debug/DebugSections.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { FirstPassAssessmentIcon } from '../../../ui/ratings/firstPassAssessment.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DebugPanelItem } from '../DebugPanelItem.tsx'
import { ConfigSource } from './ConfigSource.tsx'
import { isFirstPassPlusConfig, isZudav2OvivBucketing } from './configs.ts'
import { DebugSlider } from './DebugSlider.tsx'
import { firstPassPlusKnobs, type KnobSection, zudav2OvivKnobs } from './knobs.ts'
import { MidblinkPenalty } from './MidblinkPenalty.tsx'

const names = { firstPassPlus: 'Vadud Adiz Uraz Values', zudav2Oviv: 'Zudav2Oviv Values' }
type Tab = keyof typeof names

/** Edits the thresholds for ranking photographs, and shows their effect on the open shoot. */
export function FirstPassValuesDebugPanel() {
  const [tab, setTab] = useState<Tab>('firstPassPlus')
  return (
    <DebugPanelItem id="firstPassValues" name="Ranking" icon={<SlidersHorizontal size={14} />}>
      <div className="flex gap-6">
        <div className="w-72">
          <div role="tablist" data-testid="ranker-tabs" className="mb-2 flex gap-3">
            {(Object.keys(names) as Tab[]).map(name => (
              <button
                key={name}
                type="button"
                role="tab"
                aria-selected={name === tab}
                onClick={() => setTab(name)}
                className={cn(name === tab && 'font-bold underline')}
              >
                {names[name]}
              </button>
            ))}
          </div>
          <Knobs key={tab} sections={tab === 'zudav2Oviv' ? zudav2OvivKnobs : firstPassPlusKnobs} />
          {tab === 'zudav2Oviv' && <MidblinkPenalty />}
        </div>
        <div className="w-[200px]">
          <Statistics />
          <RankingToggles />
          {tab === 'zudav2Oviv' ? <Zudav2OvivConfigSource /> : <FirstPassPlusConfigSource />}
        </div>
      </div>
    </DebugPanelItem>
  )
}

function Knobs({ sections }: { sections: readonly KnobSection[] }) {
  const [isAdvancedOpen, setAdvancedOpen] = useState(false)
  const advanced = sections.filter(({ isAdvanced }) => isAdvanced)
  const shown = sections.filter(({ isAdvanced }) => !isAdvanced)
  const draw = ({ title, help, knobs }: KnobSection) => (
    <div key={title} className="mb-3">
      <Tooltip text={help} orientation="right">
        <DebugSectionTitle>{title}</DebugSectionTitle>
      </Tooltip>
      {knobs.map(knob => (
        <DebugSlider key={knob.label} knob={knob} />
      ))}
    </div>
  )
  return (
    <>
      {shown.map(draw)}
      {advanced.length > 0 && (
        <button type="button" aria-expanded={isAdvancedOpen} onClick={() => setAdvancedOpen(!isAdvancedOpen)}>
          <span className={cn('inline-block transition-transform', isAdvancedOpen && 'rotate-90')}>▶</span> Advanced
          Controls
        </button>
      )}
      {isAdvancedOpen && advanced.map(draw)}
    </>
  )
}

/** Shows the number of photographs in each class. */
function Statistics() {
  const { t } = useTranslation()
  const counts = useSelector(selectRawFirstPassPlusCounts)
  return (
    <>
      <DebugSectionTitle>Statistics</DebugSectionTitle>
      {counts.map(
        ({ value, count }) =>
          value !== 'none' && (
            <div key={value} data-testid="first-pass-values-statistic" className="mb-1 flex items-center gap-2">
              <FirstPassAssessmentIcon value={classIcon(value)} />
              <span className="grow">{t(firstPassPlusLabelIds[value])}</span>
              <b className="font-mono" data-testid="first-pass-values-statistic-count">
                {count}
              </b>
            </div>
          ),
      )}
    </>
  )
}

function RankingToggles() {
  const { t } = useTranslation()
  const dispatch = useDispatch<AppDispatch>()
  const { toggleFirstPassPlusEnabled } = usePreferenceActions()
  const isEnabled = useSelector(selectFirstPassPlusEnabled)
  const status = useSelector(rankingMode)
  return (
    <div className="my-2 flex flex-col gap-1">
      <label className="flex gap-2">
        <input type="checkbox" checked={isEnabled} onChange={() => toggleFirstPassPlusEnabled()} />
        {t('preferences.firstPassPlus.activate')}
      </label>
      <label className="flex gap-2">
        <input
          type="checkbox"
          checked={useSelector((state: RootState) => state.zudav2OvivDebug.enabled)}
          onChange={() => dispatch(zudav2OvivDebug.actions.toggleZudav2OvivEnabled())}
        />
        Zudav2Oviv ranking
      </label>
      <span className="rounded-3 bg-black/40 p-1 text-11">{status}</span>
    </div>
  )
}

function rankingMode(state: RootState): string {
  if (!selectFirstPassPlusEnabled(state)) return '⚪ No ranking — Rurev Uzuv is off'
  if (!state.zudav2OvivDebug.enabled) return '🔵 Running classic Vadud Adiz Uraz'
  if (!selectIsFlagEnabled(state, 'zudav2Oviv')) return '🔵 Running classic Vadud Adiz Uraz — zudav2Oviv flag is off'
  if (!selectRankingOptions(state).zudav2OvivEnabled)
    return '🟠 Running classic Vadud Adiz Uraz — project scanned without the ranking model'
  return '🟢 Running Zudav2Oviv on fully-scored scenes'
}

function FirstPassPlusConfigSource() {
  const dispatch = useDispatch<AppDispatch>()
  const presets = useSelector(selectFirstPassPlusFlagPresets)
  const source = useSelector(firstPassPlusSource)
  const { setEntireConfig, resetToDefaults } = firstPassPlusDebugPreferences.actions
  return (
    <ConfigSource
      testId="first-pass-plus-preset-selector"
      config={useSelector(selectFirstPassPlusConfig)}
      presets={presets}
      isComparable
      source={{ local: '🟢 Local Config', flag: '🟣 Feature flag Config', default: '⚪ Default Config' }[source]}
      hasOverrides={useSelector(hasLocalFirstPassPlusTuning)}
      resetsTo={Object.keys(presets).length ? 'feature flag' : 'default'}
      isValid={isFirstPassPlusConfig}
      onChoose={config => dispatch(setEntireConfig(config))}
      onReset={() => dispatch(resetToDefaults())}
    />
  )
}

function Zudav2OvivConfigSource() {
  const dispatch = useDispatch<AppDispatch>()
  const { presets, fromFlag } = useSelector(zudav2OvivPresets)
  const source = useSelector(zudav2OvivSource)
  const preset = useSelector(selectZudav2OvivPresetKey)
  const isLocal = useSelector(hasLocalZudav2OvivBucketing)
  const { setEntireL2RBucketing, clearL2RBucketing } = zudav2OvivDebug.actions
  const sources = {
    local: '🟢 Local Config',
    flag: `🟣 Feature flag Presets · ${preset}`,
    default: `⚪ Default Presets · ${preset}`,
  }
  return (
    <ConfigSource
      testId="learn-2-rank-preset-selector"
      config={useSelector(selectZudav2OvivBucketing)}
      presets={presets}
      isComparable={isLocal}
      source={sources[source]}
      hasOverrides={isLocal}
      resetsTo={fromFlag ? 'feature flag' : 'default'}
      isValid={isZudav2OvivBucketing}
      onChoose={config => dispatch(setEntireL2RBucketing(config))}
      onReset={() => dispatch(clearL2RBucketing())}
    />
  )
}
