/*
 * Lets the photographer turn editing on and pick styles, and writes those choices to the 'edit'
 * part of the shared form. useEditEffects corrects that state beside the rendering: it switches
 * editing off while the section is collapsed and drops selected styles that no longer exist. For
 * plug-in programs several styles can be selected and one of them leads; for other programs a pick
 * replaces the selection. Opening a preview first saves the scroll position in listPosition, which
 * the list reads back when it mounts again.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import type { RootState } from '../../../core/store.ts'
import { usePrompt } from '../../../guidance/usePrompt.ts'
import { type Profile, styleQueries } from '../../../styles/profiles.ts'
import { profilesActions } from '../../../styles/profilesState.ts'
import { startStyleCreation } from '../../../styles/training.ts'
import {
  NewProfileBannerLarge,
  NewProfileBannerSmall,
  useShouldShowNewProfileBanner,
} from '../../../styles/views/banners.tsx'
import { usePreviewableProfiles } from '../../../styles/views/previews/ProfilesPreviewsPage.tsx'
import { ShipPresetCardWithCover, ShipPresetListItemWithCover } from '../../../styles/views/ShipPresetRows.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import {
  AiIcon,
  FormRowLabel,
  FormSection,
  SectionChevronDivider,
  SelectionSummaryBar,
  ToggleSwitch,
} from '../../../ui/forms/formParts.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MoreMenuButton } from '../../../ui/menus/MoreMenuButton.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { Notice } from '../../../ui/notices/Notice.tsx'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { InfoTooltipIcon } from '../../../ui/tooltips/InfoTooltipIcon.tsx'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { isPluginShipProgram } from '../../model/programs.ts'
import { chooseForAll, chooseStyle, keepsOwnPresets, leadWithStyle, mainPresetId } from '../../model/styleChoice.ts'
import { hasShippedWithEdit } from '../../remembered.ts'
import { useShipForm } from './useShipForm.ts'

/**
 * Analytics events carry ids rather than whole profiles.
 */
const idsOf = (profiles: readonly Profile[]) => profiles.map(({ id }) => id)

/** The previewed style and the scroll position of the list, to return to. */
export interface ListPosition {
  styleId: string
  scrollTop: number
}

interface EditSectionProps {
  onPreview: (styleId: string) => void
  listPosition: { current: ListPosition | null }
}

/** Chooses the styles that the photographs are edited with. */
export function ShipEditSection(props: EditSectionProps) {
  const { t } = useTranslation()
  const { values, change, data, modalId } = useShipForm()
  const { edit, program } = values
  const presets = usePreviewableProfiles()
  const isBannerShown = useShouldShowNewProfileBanner()
  const [isExpanded, setExpanded] = useState(false)
  // One reason is enough to show the full section: no banner to offer, a click on the expand link,
  // a seeded pre-edit, or an earlier shipment with editing. The click is held in local state, so a
  // fresh mount starts from the other three.
  const isCollapsed = isBannerShown && !isExpanded && !data.preEditSeedApplied && !hasShippedWithEdit.get()
  const showPreEditBanner = edit.toggledOn && keepsOwnPresets(edit)
  useEditEffects(presets, isCollapsed)

  function toggle(toggledOn: boolean) {
    // Slicing instead of indexing gives an empty selection, not one that holds undefined, when
    // there are no styles yet.
    const usual = data.defaultProfile ? [data.defaultProfile] : presets.slice(0, 1)
    // The fallback fills an empty selection only while switching on. With styles A and B selected,
    // switching off keeps both in the form, and switching on again brings both back instead of the
    // default.
    const selectedProfiles = toggledOn && !edit.selectedProfiles.length ? usual : edit.selectedProfiles
    change('edit', { toggledOn, selectedProfiles })
    track(toggledOn ? 'ship_enable_edit' : 'ship_disable_edit', {
      modal_id: modalId,
      style_ids: idsOf(selectedProfiles),
    })
  }
  return (
    <FormSection bottomPadding="pb-0">
      <FormRowLabel className="mb-3 h-5 shrink-0">
        <span id="apply-a-style-label">{t('ship.shipModal.edit.label')}</span>
        <InfoTooltipIcon text={t('ship.shipModal.edit.label.tooltip')} contentContainerClassName="max-w-[240px]!" />
        {!isCollapsed && (
          <span className="ml-auto flex items-center gap-3">
            <EditPreferencesMenu />
            <ToggleSwitch
              id="apply-a-style"
              testId="apply-style-toggle"
              aria-labelledby="apply-a-style-label"
              checked={edit.toggledOn}
              onChange={toggle}
            />
          </span>
        )}
      </FormRowLabel>
      {showPreEditBanner && (
        <Notice
          level="info"
          data-testid="pre-edit-ship-banner"
          message={t('ship.shipModal.edit.preEditBanner.body')}
          className="mb-4"
        />
      )}
      {isCollapsed ? (
        <Collapsed
          onExpand={() => {
            // Has to happen together with toggle(true): while the section still counts as
            // collapsed, useEditEffects would turn editing off again.
            setExpanded(true)
            toggle(true)
            track('ship_edit_section_expansion_button_clicked', {})
          }}
        />
      ) : (
        <>
          {isPluginShipProgram(program.shipTo) && (
            <>
              <PresetsSelectedBar />
              <div className="-mx-6 mt-5">
                <SectionChevronDivider />
              </div>
            </>
          )}
          <PresetList presets={presets} hasBanner={isBannerShown} {...props} />
        </>
      )}
    </FormSection>
  )
}

const PROMPT_DELAY_MS = 350

/**
 * Holds the side effects of the section. Those wrapped in useEffectEvent read the latest form
 * values without listing them as dependencies, so that they run for the listed triggers and not
 * after each edit of the form.
 */
function useEditEffects(presets: readonly Profile[], isCollapsed: boolean): void {
  const dispatch = useDispatch()
  const { values, change, data, modalId } = useShipForm()
  const { requestPrompt, hidePrompt } = usePrompt()
  const { toggledOn, selectedProfiles } = values.edit
  const overrideId = useSelector(({ profiles }: RootState) => profiles.overrideNextShipEditWithProfile?.id)
  const projectId = useSelector(({ projects }: RootState) => projects.activeProjectId)
  // The length check matters because every() is true for an empty array, which would request the
  // prompt before there are any styles.
  const areAllCore = presets.length > 0 && presets.every(({ author }) => author === 'orvelle')

  const switchOff = useEffectEvent(() => change('edit', { toggledOn: false }))
  // A collapsed section shows neither the switch nor the list, so editing must not stay on where
  // the photographer cannot see it.
  useEffect(() => {
    if (isCollapsed && toggledOn) switchOff()
  }, [isCollapsed, toggledOn])

  const keep = useEffectEvent((kept: Profile[]) => change('edit', { selectedProfiles: kept }))
  // Reduces the selection to styles that still exist. An empty style list is ignored, since
  // comparing with it would wipe the whole selection. With A and B selected and only A and C left,
  // the form is changed to A; the next run finds nothing to drop and stops, so the effect does not
  // loop.
  useEffect(() => {
    if (!presets.length) return
    const kept = selectedProfiles.filter(({ id }) => presets.some(preset => preset.id === id))
    if (kept.length < selectedProfiles.length) keep(kept) // the others were deleted
  }, [presets, selectedProfiles])

  // Waits until the style that overrides the next edit is really part of the selection, then
  // reports it. Setting the override to null afterwards keeps later selection changes from
  // reporting the same style again.
  useEffect(() => {
    if (!overrideId || !selectedProfiles.some(({ id }) => id === overrideId)) return
    track('enable_edit_with_downloaded_preset_ship_modal_set', {
      preset_id: overrideId,
      modal_id: modalId,
      project_id: projectId ?? '',
    })
    dispatch(profilesActions.setOverrideNextShipEditWithProfile(null))
  }, [overrideId, selectedProfiles, modalId, projectId, dispatch])

  const tellOfBanner = useEffectEvent(() =>
    track('ship_pre_edit_banner_display', { modal_id: modalId, style_ids: idsOf(selectedProfiles) }),
  )
  // Depends on the seed flag alone, so picking other styles afterwards does not send the event
  // again.
  useEffect(() => {
    if (data.preEditSeedApplied) tellOfBanner()
  }, [data.preEditSeedApplied])

  const isBusy = data.preEditSeedApplied || values.copyMove.toggledOn // the prompt would cover the destination
  // Being busy wins over requesting, so switching on copy or move while the prompt is open takes
  // it away. If the list contains a style by another author, nothing is requested.
  useEffect(() => {
    if (isBusy) hidePrompt('create-style-or-use-ours', 'user-other-action')
    else if (areAllCore) requestPrompt('create-style-or-use-ours', { delay: PROMPT_DELAY_MS })
    // Runs before each rerun and on unmount, so the prompt does not outlive the section that it
    // points at.
    return () => hidePrompt('create-style-or-use-ours', 'user-other-action')
  }, [isBusy, areAllCore, hidePrompt, requestPrompt])
}

function Collapsed({ onExpand }: { onExpand: () => void }) {
  const { t } = useTranslation()
  return (
    <div className="flex flex-col items-center gap-4 pb-6">
      <NewProfileBannerLarge {...useBanner('heavy_large')} />
      <LinkButton className="text-12" onClick={onExpand}>
        {t('ship.shipModal.edit.expandButton.text')}
      </LinkButton>
    </div>
  )
}

/**
 * Shared by the large banner of the collapsed section and the small one above the list; the
 * variant tells their events apart. The memo keeps the same callbacks between renders as long as
 * the variant and hideModal stay the same.
 */
function useBanner(variant: 'heavy_large' | 'heavy_small') {
  const hideModal = useHideModal()
  return useMemo(
    () => ({
      onMount: () => track('new_profile_banner_display', { variant }),
      onClickCreatePreset() {
        track('new_profile_banner_create_clicked', { variant })
        // Closes the shipping modal before style creation starts, so creating a style means
        // leaving this form.
        hideModal()
        startStyleCreation({ trigger: 'profile_preview_cta' })
      },
    }),
    [variant, hideModal],
  )
}

function EditPreferencesMenu() {
  const { t } = useTranslation()
  const { values, change, modalId } = useShipForm()
  const { preferences } = values.edit
  return (
    <MoreMenuButton
      testId="ship-modal-edit-preferences-button"
      popupClassName="w-60"
      options={[
        {
          type: 'checkbox',
          testId: 'ship-modal-edit-preferences-autolevel-checkbox',
          isSelected: preferences.autoLevel,
          tooltipText: t('ship.shipModal.editPreferences.autoLevel.tooltip'),
          content: t('ship.shipModal.editPreferences.autoLevel'),
          onClick: () => {
            // The patch replaces the whole preferences object, so the other preferences have to be
            // spread into it.
            change('edit', { preferences: { ...preferences, autoLevel: !preferences.autoLevel } })
            // `preferences` still holds the value from before the click, which is why true leads
            // to the disable event.
            track(preferences.autoLevel ? 'ship_disable_edit_auto_level' : 'ship_enable_edit_auto_level', {
              modal_id: modalId,
            })
          },
        },
      ]}
    />
  )
}

function PresetsSelectedBar() {
  const { t } = useTranslation()
  const { values, change, modalId } = useShipForm()
  // Styles stay in the form while editing is off, but they would not be applied, so the bar counts
  // none. Two selected styles with the switch off show as 0, and the clear button is disabled.
  const selected = values.edit.toggledOn ? values.edit.selectedProfiles : []
  return (
    <SelectionSummaryBar
      data-testid="presets-selected-bar"
      icon={<AiIcon />}
      label={t({ id: 'ship.shipModal.edit.presetsSelected', values: { count: selected.length } })}
      clearLabel={t('ship.shipModal.edit.clearPresets.button')}
      clearButtonTestId="clear-presets-button"
      disabled={!selected.length}
      onClear={() => {
        change('edit', chooseForAll([]))
        // `selected` was captured by this render, so it still names the styles that have just been
        // cleared.
        track('ship_clear_all_presets', { modal_id: modalId, cleared_style_ids: idsOf(selected) })
      }}
    />
  )
}

/** The number of styles that are visible without scrolling. */
const VISIBLE_PRESETS = 3

function PresetList({ presets, hasBanner, onPreview, listPosition }: EditSectionProps & PresetListProps) {
  const { t } = useTranslation()
  const { values, change, modalId } = useShipForm()
  // Reads the state of the query without starting a request. Together with the empty check below,
  // it keeps the spinner away while styles that are already listed are being refreshed.
  const { isLoading } = styleQueries.endpoints.getProfiles.useQueryState()
  const isOffline = useIsOffline()
  const list = useRef<HTMLDivElement>(null)
  const { toggledOn, selectedProfiles } = values.edit
  const isMultiple = isPluginShipProgram(values.program.shipTo)
  const primary = selectedProfiles[0]
  const mainId = mainPresetId(values.edit)
  // Nothing is marked while editing is off, even if the form still holds styles. Programs with a
  // plug-in mark each selected style; the others mark just the main one, although more may be left
  // over from a previous program.
  const isSelected = ({ id }: Profile) =>
    toggledOn && (isMultiple ? selectedProfiles.some(profile => profile.id === id) : id === mainId)

  const banner = useBanner('heavy_small')
  // Leaves the list alone if the leading style is among the first three: index 2 does not scroll,
  // index 3 does. Without a leading style findIndex gives -1, which does not scroll either.
  const showFirst = useEffectEvent((behavior: ScrollBehavior) => {
    if (presets.findIndex(({ id }) => id === primary?.id) >= VISIBLE_PRESETS)
      [...list.current!.querySelectorAll('[aria-selected=true]')].at(-1)?.scrollIntoView({ behavior, block: 'nearest' })
  })
  // Returns to the row whose preview was opened. Focusing it must not scroll, or the browser could
  // move the list away from the offset just set. Clearing the position makes it count for one
  // return.
  const restore = useEffectEvent(() => {
    if (!listPosition.current) return showFirst('instant')
    list.current!.scrollTop = listPosition.current.scrollTop
    document.getElementById(listPosition.current.styleId)?.focus({ preventScroll: true })
    listPosition.current = null
  })
  // A layout effect runs before the browser paints, so the list does not first appear at the top
  // and then jump.
  useLayoutEffect(() => restore(), [])
  useEffect(() => {
    if (toggledOn) showFirst('smooth')
  }, [toggledOn])

  function select(profile: Profile) {
    const chosen = isMultiple ? chooseStyle(values.edit, profile) : chooseForAll([profile])
    // Picking a style also switches editing on, so the photographer need not use the switch first.
    change('edit', { toggledOn: true, ...chosen })
    const eventData = { modal_id: modalId, style_id: profile.id }
    if (!isMultiple) return track('ship_select_style', eventData)
    // isSelected still sees the selection from before this change. A style that was marked is
    // therefore reported as unselected, and an unmarked one as selected.
    track(isSelected(profile) ? 'ship_unselect_style_multiple' : 'ship_select_style_multiple', {
      ...eventData,
      all_selected_style_ids: idsOf(chosen.selectedProfiles!),
    })
  }
  // Reached from the primary selector, which is shown for a checked row when more than one style
  // is selected. That is why a previous primary style can be assumed here.
  function lead(profile: Profile) {
    const ordered = leadWithStyle(values.edit, profile)
    change('edit', ordered)
    track('ship_switch_primary_style', {
      modal_id: modalId,
      new_primary_style_id: profile.id,
      previous_primary_style_id: primary!.id,
      all_selected_style_ids: idsOf(ordered.selectedProfiles!),
    })
  }
  const rowOf = (profile: Profile): ReactNode => {
    const row = {
      profile,
      name: 'edit-form',
      checked: isSelected(profile),
      onChange: () => select(profile),
      withPreviewLink: true,
      onPreviewClick() {
        // Has to come before onPreview, while the list is still mounted and its scroll offset can
        // be read.
        listPosition.current = { styleId: profile.id, scrollTop: list.current!.scrollTop }
        onPreview(profile.id)
      },
    }
    // The two kinds of row share their props; the list item adds the control for choosing the
    // leading style, which makes no sense with a single selection.
    return isMultiple ? (
      <ShipPresetListItemWithCover
        {...row}
        showPrimarySelector={row.checked && selectedProfiles.length > 1}
        isPrimary={profile.id === mainId}
        onPrimaryClick={() => lead(profile)}
      />
    ) : (
      <ShipPresetCardWithCover {...row} className="ml-6" />
    )
  }
  // The tooltip on a row is enabled only when the computer is offline and the model of that style
  // has not been downloaded.
  return (
    <div ref={list} className="-mr-3 -ml-6 max-h-[min(408px,100vh-240px)] min-h-36 overflow-y-auto pt-5 pr-3 pb-6">
      {hasBanner && (
        <div className="mb-3 ml-6">
          <NewProfileBannerSmall {...banner} />
        </div>
      )}
      {isLoading && !presets.length ? (
        <Spinner variant="loading" className="mx-auto" />
      ) : (
        <div
          role="listbox"
          aria-multiselectable={isMultiple}
          aria-label={t('profiles.presetsList.ariaLabel')}
          className="flex flex-col gap-2"
        >
          {presets.map(profile => (
            <Tooltip
              key={profile.id}
              text={t('ship.shipModal.editSection.profile.offlineTooltip')}
              orientation="left"
              disabled={!isOffline || profile.modelIsDownloaded}
              className="block w-full"
            >
              {rowOf(profile)}
            </Tooltip>
          ))}
        </div>
      )}
    </div>
  )
}

interface PresetListProps {
  /**
   * The order counts: the first style is the fallback when editing is switched on without a
   * default, and the position of the leading style decides whether the list scrolls to it.
   */
  presets: readonly Profile[]
  /** Whether to offer a first style of their own to photographers without one. */
  hasBanner: boolean
}
