/*
 * Renders the choice of ranking strictness as a list of radio options, or nothing at all while the
 * feature is switched off. The store supplies both the offered preset ids and the one in effect,
 * and a click sends the clicked id to the preference action, so no choice is held in the
 * component. When no presets are offered, a sentence naming the balanced strength takes the place
 * of the list.
 */
import { useSelector } from 'react-redux'
import { strengthPresetLabelIds, strengthPresetTooltipIds } from '../../../assessments/model/settings.ts'
import { selectEffectiveStrengthPresetId, selectOfferedStrengthPresetIds } from '../../../assessments/select/ranking.ts'
import { selectFirstPassPlusEnabled } from '../../../preferences/select.ts'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import { BetaBadge } from '../../../ui/layout/sections.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { InfoTooltip } from '../../../ui/tooltips/InfoTooltipIcon.tsx'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { PreferenceSection } from './sections.tsx'

/** Sets how strict the ranking is. */
export function FirstPassPlusPreferences() {
  const { t } = useTranslation()
  const { setFirstPassPlusStrengthPreset } = usePreferenceActions()
  const presetIds = useSelector(selectOfferedStrengthPresetIds)
  const chosen = useSelector(selectEffectiveStrengthPresetId)
  // This selector runs on every render, and the other hooks stand above the return, so React sees
  // the same hooks in the same order whether or not the section shows. A hook added below this
  // line would break that as soon as the preference is switched.
  if (!useSelector(selectFirstPassPlusEnabled)) return null
  const title = t('preferences.firstPassPlus.settings.title')
  // A preset whose label lookup gives null or undefined shows its raw id instead, and one without
  // a tooltip entry gets no info icon.
  return (
    <PreferenceSection title={title} badge={<BetaBadge />}>
      <p className="mb-2">{t('preferences.firstPassPlus.settings.description')}</p>
      {presetIds.length ? (
        <RadioGroup aria-label={title} selectedValue={chosen} onClick={setFirstPassPlusStrengthPreset}>
          {presetIds.map(id => (
            <div key={id} className="flex items-center gap-2">
              <RadioOption value={id} label={t(strengthPresetLabelIds[id]) ?? id} />
              {strengthPresetTooltipIds[id] && <InfoTooltip tooltipId={strengthPresetTooltipIds[id]} />}
            </div>
          ))}
        </RadioGroup>
      ) : (
        <p>
          {t({
            id: 'preferences.firstPassPlus.settings.usingDefaultOnly',
            values: { name: t('preferences.firstPassPlus.strength.balanced') },
          })}
        </p>
      )}
    </PreferenceSection>
  )
}
