/*
 * Lets the photographer see and correct the type of shoot of the active project. The stored type
 * comes from the store, and a choice goes through `correct`, which reports it and then stores it.
 * If the type is other, a second field takes a description in free text, which is kept outside the
 * store in `descriptions`. An answer also dismisses the prompt that was requested when the section
 * appeared.
 */
import { useDispatch, useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import { persistedJson } from '../../core/persistedValue.ts'
import type { RootState } from '../../core/store.ts'
import { dismissTailorPrompt, requestTailorPrompt } from '../../guidance/shootTypePrompts.ts'
import { shootTypeCategoryOf, shootTypes } from '../../projects/model/shootTypes.ts'
import { selectActiveProjectId, selectProjectShootType } from '../../projects/select.ts'
import { setProjectShootType } from '../../projects/state.ts'
import { ShootTypePicker } from '../../projects/views/ShootTypePicker.tsx'
import { localizedShootTypes, shootTypeIconOf, TruncatedIconLabel } from '../../projects/views/shootTypes.tsx'
import { PanelSectionHeader } from '../../ui/layout/SidePanelFrame.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Select } from '../../ui/menus/Select.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'

/** The photographers' own descriptions of shoots without a fitting type, keyed by project id. */
const descriptions = persistedJson<Record<string, string>>('shoot-type-descriptions', {})

/** Asks for the type of shoot if the engine has not recognised it. */
export function ShootTypeSection() {
  const { enabled } = useFeatureFlag('shootTypeDetection')
  const projectId = useSelector(selectActiveProjectId)
  // The key remounts the section when the project changes. Without it, the text field would keep
  // its content from the previous project, because `initialInputValue` is just a starting value.
  return enabled && projectId && <ShootTypeChoice key={projectId} projectId={projectId} />
}

function ShootTypeChoice({ projectId }: { projectId: string }) {
  const { t, locale } = useTranslation()
  const dispatch = useDispatch()
  useRunOnce(() => requestTailorPrompt('panel_opened'))
  const stored = useSelector((state: RootState) => selectProjectShootType(state, projectId))
  // An unknown type appears as other, so that the field for a description is open at once. A type
  // that is not stored yet stays as it is and is not turned into other.
  const current = stored === 'unknown' ? 'other' : stored

  // Gets the type in the spelling of `quorrin`, which the store uses, while the report needs
  // `value`. Other is not a listed choice, so it is reported as `Other` when the search finds
  // nothing.
  const correct = (shootType: string, other_type: string | null = null) => {
    const corrected_type = shootTypes.find(type => type.quorrin === shootType)?.value ?? 'Other'
    track('shoot_type_corrected', { project_id: projectId, corrected_type, source: 'info_panel', other_type })
    // Compares with `stored` and not with `current`. If the stored type is `unknown`, a
    // description turns it into `other`; if it is `other` already, a new description is reported
    // but nothing is dispatched.
    if (shootType !== stored) dispatch(setProjectShootType({ projectId, shootType }))
  }
  const options = localizedShootTypes(t, locale).map(({ quorrin, label }) => optionOf(quorrin, label))
  return (
    <section>
      <PanelSectionHeader borderTop headerText={<Message id="infoPanel.shootType.heading" />} />
      <div className="flex flex-col gap-3 p-3 [anchor-name:--shoot-type]">
        <Select
          bordered
          denseItems
          testId="shoot-type-select"
          label={t('infoPanel.shootType.heading')}
          placeholder={<Message id="infoPanel.shootType.placeholder" />}
          popupMaxHeight={320}
          options={[...options, { type: 'divider' }, optionOf('other', t('common.shootType.other'))]}
          value={current}
          onChange={chosen => {
            // Other alone is no full answer, so the prompt stays until a description is given. Any
            // listed type dismisses it, even the one that is already selected.
            if (chosen !== 'other') dismissTailorPrompt()
            // Choosing the present type again is not a correction and is not reported.
            if (chosen !== current) correct(chosen)
          }}
        />
        {current === 'other' && (
          <ShootTypePicker
            variant="plain"
            autoFocus={false}
            initialInputValue={descriptions.get()[projectId]}
            onChange={({ label }) => {
              dismissTailorPrompt()
              // The update spreads the earlier entries, because one record holds the descriptions
              // of all projects.
              descriptions.set(stored => ({ ...stored, [projectId]: label }))
              correct('other', label)
            }}
          />
        )}
      </div>
    </section>
  )
}

/**
 * Gives listed types and other the same look. `as const` keeps `item` a literal type, which sets
 * these options apart from the divider.
 */
function optionOf(value: string, label: string) {
  const Icon = shootTypeIconOf(shootTypeCategoryOf(value))
  return {
    type: 'item' as const,
    value,
    label: <TruncatedIconLabel icon={<Icon size={16} strokeWidth={1.5} className="shrink-0" />} label={label} />,
  }
}
