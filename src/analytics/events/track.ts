/*
 * Sends the events whose data needs no building, and defines which data each topic takes. The
 * topics fall into two interfaces that decide the route: those of InProject go through
 * trackInProject, which adds the project context from the state, and those of Plain go through
 * track, which sends the caller's data alone. Both interfaces are merged into the core's topics,
 * and they take in the preset and ship form topics from the neighbouring modules. To add a topic,
 * choose the interface by whether the context is wanted, then describe its data there.
 */
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'
import type { PresetEvents } from './presets.ts'
import type { ShipFormEvents, ShipFormEventsInProject } from './shipping.ts'

/**
 * Events that are reported with their data as they are, keyed by topic. Events that take more to build have functions.
 */

/** What caused a zoom. */
export type ZoomTrigger = 'key_press' | 'menu_click' | 'click' | 'adhoc' | 'image_navigation' | 'toolbar'

/** These events also say where the photographer was. */
interface InProject extends ShipFormEventsInProject {
  /**
   * The data repeats the topic's name as a field: true or false is the mode itself, and the
   * trigger says what caused it.
   */
  zoom_mode: { zoom_mode: boolean; trigger: ZoomTrigger }
  set_zoomed_face: { face_id: string; trigger: ZoomTrigger }
  set_zoomed_hot_point: { trigger: ZoomTrigger }
  next_active_face: { face_id: string; direction: 'next' | 'previous'; trigger: ZoomTrigger }
  /**
   * Takes 'toolbar' as its only trigger, while the two step events below accept any ZoomTrigger.
   */
  set_zoom_preset: { old_preset: number; new_preset: number; trigger: 'toolbar' }
  increase_zoom_preset: { old_preset: number; new_preset: number; trigger: ZoomTrigger }
  decrease_zoom_preset: { old_preset: number; new_preset: number; trigger: ZoomTrigger }
  /**
   * Opening and closing use one shape, whose modal_id lets the two be paired. The change of view
   * between them is in Plain and so comes without the project context.
   */
  survey_mode_opened: SurveyMode
  survey_mode_closed: SurveyMode
  zen_mode_opened: {}
  zen_mode_closed: { trigger: string }

  set_assessment_colors: { assessment_color_setting: string; trigger: 'menu_click' }
  set_main_panel_assessment_view: { main_panel_assessment_view_setting: string; trigger: 'menu_click' }
  set_close_ups_assessment_view: { close_ups_assessment_view_setting: string; trigger: 'menu_click' }
  filmstrip_position: { filmstrip_position: string; trigger: string }
  /**
   * The type of the value depends on the preference, so it is left unknown and the compiler
   * accepts anything here.
   */
  thumbnail_display_preference_changed: { preference: string; value: unknown; trigger: string }

  drag_images_out: { image_ids: readonly string[]; image_count: number }
  face_assessments: { assessments_visible: boolean; trigger: string }
  shoot_highlights_mode_changed: { enabled: boolean }
  shoot_highlights_filter_applied: { source: 'filter_menu' | 'explainer' }
  duplicate_detection_toggled: { enabled: boolean; source: 'preferences_import' }
  duplicate_modal_opened: {
    modal_id: string
    trigger: string
    group_id: string
    group_size: number
    position_in_group: number
  }
  /**
   * Its outcome, duplicate_stack_modal_outcome, is in Plain and carries no project context. The
   * shared modal_id is what connects the two.
   */
  duplicate_stack_modal_opened: { modal_id: string; duplicate_photos_count: number }
  /**
   * success and error are separate required fields, so a successful outcome has to pass an
   * explicit null as its error. The two asset ids may be left out, for instance when the primary
   * did not change.
   */
  duplicate_modal_outcome: {
    modal_id: string
    group_id: string
    group_size: number
    action: string
    success: boolean
    error: string | null
    previous_primary_asset_id?: string
    new_primary_asset_id?: string
  }
  ingest_welcome_modal_opened: { modal_id: string; project_creation_id: string }
  ingest_welcome_modal_closed: { modal_id: string; project_creation_id: string; choice: 'get_started' | 'close' }
  /**
   * The crop topics share the geometry in CropEventData and add to it where needed, so a change to
   * that interface reaches all of them.
   */
  crop_panel_opened: CropEventData
  crop_panel_image_changed: CropEventData
  crop_panel_closed: CropEventData & { trigger: 'done' | 'esc' | 'implicit_done' }
  crop_panel_reset: CropEventData
  /**
   * scene_id may be undefined but has to be written out, so that a caller cannot forget it
   * unnoticed.
   */
  crop_applied: CropEventData & { image_id: string; scene_id: string | undefined }
  batch_crop_applied: CropEventData & { scope: string; image_count: number }
  batch_crop_modal_opened: CropEventData & { default_scope: string; selected_image_count: number }
  batch_crop_modal_closed: CropEventData
  copy_files: TransferredImages
  move_files: TransferredImages
  /**
   * Scene ids must be strings here, so a list with a null for images without a scene, as
   * sceneIdsOf returns, does not fit as it is.
   */
  delete_images: { image_count: number; image_ids: readonly string[]; scene_ids: readonly string[] }
  change_capture_times_modal_opened: SelectionEventData & { modal_id: string; trigger: string }
  change_capture_times_modal_closed: SelectionEventData & {
    modal_id: string
    trigger: string
    choice: 'change_times' | 'cancel'
    /**
     * The shift is given in six separate parts, not as one duration. The type sets no limits on
     * sign or size.
     */
    offset_years: number
    offset_months: number
    offset_days: number
    offset_hours: number
    offset_minutes: number
    offset_seconds: number
  }
  auto_rate_modal_opened: {
    trigger: string
    assessments_complete: boolean
    ml_percent_complete: number
    has_existing_ratings: boolean
    /**
     * The items are typed just as objects, here and in the other auto rate events, so their fields
     * are not checked by the compiler.
     */
    assessment_counts: readonly object[]
    total_assessable_images: number
    mappings_snapshot: readonly object[]
  }
  auto_rate_modal_closed: { trigger: string; time_in_modal_ms: number; mappings_changed: boolean }
  auto_rate_mapping_changed: {
    assessment_type: string
    previous_mapping_type: string
    /**
     * Null is allowed beside text and numbers, so a mapping without a value can be reported.
     */
    previous_mapping_value: string | number | null
    new_mapping_type: string
    new_mapping_value: string | number | null
    assessment_image_count: number
  }
  auto_rate_applied: {
    trigger: 'click'
    total_images: number
    total_assessable_images: number
    has_existing_ratings: boolean
    mappings: readonly object[]
    active_mapping_count: number
    assessment_counts: readonly object[]
    time_in_modal_ms: number
  }
  /**
   * Reports the result, while auto_rate_applied describes the mappings that were used. No id is
   * shared between the two, and nothing in the type ties error_message to a failure.
   */
  auto_rate_completed: {
    result: 'success' | 'failure'
    duration_ms: number
    images_rated_count: number
    images_cleared_count: number
    images_skipped_count: number
    error_message?: string
  }

  /** The values of types, reasons and tasks are in snake case. */
  onboarding_prompt_opened: { prompt_type: string }
  /**
   * closed_reason is typed as a plain string, so the snake case asked for above is up to the
   * caller.
   */
  onboarding_prompt_closed: { prompt_type: string; closed_reason: string; duration_ms: number }
  onboarding_checklist_shown: { remaining_task_count: number }
  onboarding_checklist_opened: { remaining_task_count: number }
  onboarding_checklist_dismissed: { remaining_task_count: number; method: string }
  onboarding_checklist_completed: {}
  onboarding_checklist_task_completed: { task_id: string }
  onboarding_checklist_video_opened: { trigger: string }
  onboarding_checklist_video_closed: { method: string }
  onboarding_checklist_video_cta_clicked: {}
  onboarding_checklist_arrow_controls_swapped: {
    arrow_controls: 'image_left_right_face_up_down' | 'image_up_down_face_left_right'
  }
  onboarding_checklist_ratings_section_toggled: { expanded: boolean; trigger: string }
}

/** The edges of a crop from 0 to 1, its level angle, and the size of its photograph. */
export interface CropEventData {
  /**
   * A value that is not known must be passed as null; none of the fields can be left out.
   */
  crop_left: number | null
  crop_right: number | null
  crop_top: number | null
  crop_bottom: number | null
  rotation: number | null
  image_width: number | null
  image_height: number | null
}
/**
 * Scenes may include a null here, unlike in TransferredImages.
 */
interface SelectionEventData {
  image_ids: readonly string[]
  scene_ids: readonly (string | null)[]
  image_count: number
  /** The number of cameras among all visible images. */
  camera_count: number
}
interface TransferredImages {
  trigger: string
  image_count: number
  image_ids: readonly string[]
  scene_ids: readonly string[]
}
/**
 * Has the same fields as the data of decisionOutcomeEvent, including the project id, which has to
 * be in the data because these topics are in Plain. With 5 files attempted and 2 failed, success
 * is false and success_count is 3.
 */
interface FilesOutcome {
  success: boolean
  error: string | null
  project_id: string
  attempted_count: number
  success_count: number
}
/**
 * `view` is a closed pair of values, so a new view must be added here before it can be reported.
 */
interface SurveyMode {
  modal_id: string
  trigger: string
  view: 'images' | 'faces'
}
/**
 * Used by all four steps of a rename, from start to failure. The new name itself is not among the
 * data; a submitted rename gives just its length.
 */
interface PersonRename {
  project_id: string
  person_id: string
  was_auto_named: boolean
  source: 'people_filter' | 'close_ups_face_menu'
}
interface RenameDialog {
  dialog_id: string
  dialog_type: 'rename' | 'edit_preset_rename_pattern'
  trigger: string
  rename_pattern: readonly string[]
}
/**
 * Nothing is added to these events. A topic that should tell its project therefore lists
 * project_id among its own fields, as many below do.
 */
interface Plain extends PresetEvents, ShipFormEvents {
  survey_mode_view_changed: SurveyMode
  fin_element_selected: { project_id: string }
  fin_element_deselected: { project_id: string }
  /**
   * The Record makes all six numbers required, so a figure that is not available cannot simply be
   * left out.
   */
  fin_view_data_received: { project_id: string } & Record<
    | 'images_count'
    | 'images_viewed_count'
    | 'images_rated_count'
    | 'scenes_count'
    | 'scenes_rated_count'
    | 'average_focus_score',
    number
  >
  show_scenes_view_dot: { project_id: string }
  scenes_tour_start: { tour_step: number }
  scenes_tour_start_step: { tour_step: number }
  scenes_tour_finished: {}
  scenes_tour_canceled: { tour_step: number }
  set_assessment_zoomed_faces: { zoom_mode: boolean }
  first_pass_plus_strength_changed: { strength_preset_id: string; threshold_change_count_this_session: number }
  data_collection_preference_changed: { opted_in: boolean }
  set_app_locale: { locale: string }
  appearance_changed: { theme: string; trigger: string }
  set_canvas_color: { canvas_color: string }

  assessment_indicator_details: { face_id: string; trigger: 'cursor_hover' }
  info_panel_show_more: ShownImage
  info_panel_show_less: ShownImage
  /** `correction` means that the detected type was wrong. */
  shoot_type_tailor_prompt_shown: { project_id: string; source: 'panel_opened' | 'correction' }
  /**
   * other_type is required even when the photographer wrote nothing, in which case it is null.
   */
  shoot_type_corrected: {
    project_id: string
    corrected_type: string
    source: 'info_panel'
    /** The type in the photographer's own words. */
    other_type: string | null
  }
  pre_edit_styled_render_started: StyledRender
  pre_edit_styled_render_completed: StyledRender & { duration_ms: number }
  first_pass_settings_link_clicked: { source: 'filter_menu' }
  /**
   * Has three actions, so closing the dialog without a choice stays distinct from declining to
   * stack.
   */
  duplicate_stack_modal_outcome: {
    modal_id: string
    action: 'stack' | 'dont_stack' | 'dismissed'
    remembered: boolean
    dismissal_count: number
  }
  /** `trigger` is where the guide was opened. */
  opening_tessary_quickstart_guide: { trigger: string }
  opening_edit_quickstart_guide: { trigger: string }
  opening_changelog: { trigger: string }
  onboarding_started: OnboardingStep
  onboarding_step_changed: OnboardingStep
  onboarding_complete: OnboardingStep
  onboarding_data_collection_response: { opted_in: boolean }
  onboarding_advanced_features_tab_clicked: { feature: string }
  /**
   * The rating's value may be text, a number or a boolean, and both rating fields can be left out
   * for actions without a rating.
   */
  onboarding_culling_tutorial_action: { action: string; ratingType?: string; ratingValue?: string | number | boolean }
  prototype_splash_shown: {}
  prototype_splash_dismissed: {}
  prototype_menu_opened: {}
  prototype_banner_shown: { location: string }
  prototype_changelog_clicked: { location: string }
  prototype_feedback_clicked: { location: string }
  feedback_dialog_opened: { dialog_id: string; question: string }
  /**
   * The intersection adds one optional answer field to the fixed ones. Whether an answer was given
   * is told by `submitted`, not by that field.
   */
  feedback_dialog_closed: { dialog_id: string; question: string; reason?: string; submitted: boolean } & FeedbackAnswer
  people_filter_menu_opened: { project_id: string; people_available: number; scan_state: string }
  /**
   * `mode` tells whether the selection asks for all of the chosen people or any of them, which
   * matters once people_selected is above 1.
   */
  people_filter_used: {
    project_id: string
    people_selected: number
    people_available: number
    mode: 'all' | 'any'
  }
  people_filter_key_highlight_toggled: {
    project_id: string
    visible: boolean
    key_people_count: number
    people_available: number
  }
  people_filter_key_highlight_menu_opened: { project_id: string; visible: boolean; key_people_count: number }
  people_filter_ungrouped_toggled: { project_id: string; expanded: boolean; ungrouped_count: number }
  close_ups_face_menu_opened: { project_id: string; person_id: string }
  close_ups_open_people_filter: { project_id: string; person_id: string }
  person_rename_started: PersonRename
  person_rename_submitted: PersonRename & { new_name_length: number }
  person_rename_cancelled: PersonRename
  person_rename_failed: PersonRename & { error: string }

  /**
   * This key and the next are in camel case, unlike most here. They are sent as written, so
   * respelling them changes the reported data.
   */
  set_project_sort_option: { sortOption: string }
  set_visible_sort_options: { visibleSortOptions: readonly string[] }
  copy_files_outcome: FilesOutcome
  move_files_outcome: FilesOutcome
  delete_files_outcome: FilesOutcome
  capture_times_modal_outcome: { success: boolean; error: string | null; project_id: string; modal_id: string }
  rename_images_dialog_opened: RenameDialog
  rename_images_dialog_closed: RenameDialog & { choice: 'confirm' | 'cancel' }
}
/**
 * Makes the topics known to the core without an import in that direction. A topic present in both
 * interfaces would need identical data in each. For InProject the declared data is the caller's
 * part, without the context added on sending.
 */
declare module '../../core/analyticsTopics.ts' {
  interface EventDataByTopic extends InProject, Plain {}
}
interface OnboardingStep {
  currentStep: string
  data: object
}
/**
 * Both ids may be missing, so the event can be sent without a shown image. A null scene_id is
 * accepted too.
 */
interface ShownImage {
  image_id?: string
  scene_id?: string | null
}
/**
 * Here a missing id is passed as null and cannot be left out, unlike in ShownImage.
 */
interface StyledRender {
  project_id: string | null
  image_id: string | null
  style_id: string | null
}
/** The answer, whose name depends on the question. It is empty when the question was not answered. */
type FeedbackAnswer = { score?: number } | { recommend_score?: number } | { answer?: string }

/**
 * Passes a function instead of a finished event, so the context comes from the state that
 * trackAnalyticsEvent hands in and callers need no state. The data is spread last: a field with
 * the same name as one of the context replaces it. The cast comes after the signature has already
 * checked the data against the topic.
 */
export function trackInProject<Topic extends keyof InProject>(topic: Topic, data: InProject[Topic]): void {
  trackAnalyticsEvent(state => ({ topic, data: { ...selectAnalyticsProjectContext(state), ...(data as object) } }))
}
/**
 * Sends a shallow copy of the data with nothing added. Topics of InProject are refused by the
 * type, which keeps them from being sent without their context by mistake.
 */
export const track = <Topic extends keyof Plain>(topic: Topic, data: Plain[Topic]): void =>
  trackAnalyticsEvent({ topic, data: { ...data } })
