/** The data of events about presets, keyed by topic. */
export interface PresetEvents {
  /**
   * Both ids of the place are required, but style_id may be null and direction may be left out.
   */
  pre_edit_active_preset_changed: {
    style_id: string | null
    trigger: 'click' | 'key_press'
    direction?: 'forward' | 'back'
    project_id: string
    image_id: string
    target_count: number
  }
  pre_edit_preset_added: { style_id: string; method: 'plus_button' | 'drag' }
  pre_edit_preset_removed: { style_id: string; method: 'minus_button' | 'drag' }
  pre_edit_preset_hovered: { style_id: string | null; section: string }
  pre_edit_preset_applied_to_all: {
    style_id: string | null
    image_count: number
    trigger: 'button'
    scope: 'selection' | 'all'
  }
  pre_edit_train_preset_cta_clicked: {}

  /**
   * These two topics share one shape, so a field added to StyleCreationStart must be supplied for
   * both.
   */
  apc_started_from_ui: StyleCreationStart
  apc_start_clicked_while_apc_in_progress: StyleCreationStart
  new_profile_banner_display: { variant: string }
  new_profile_banner_create_clicked: { variant: string }
  new_profile_banner_create_manually_clicked: { variant: string }
  style_grid_new_profile_banner_create_clicked: {}
  style_grid_new_profile_banner_video_clicked: {}

  preview_select_style: {}
  preview_create_new_style: { button_highlight: boolean }
  /**
   * Spelled styleId here and style_id in other topics. Keys are reported as written, so renaming
   * one changes the reported data.
   */
  style_preview_use_style_clicked: { styleId: string }
  /**
   * The Record makes the four keys required; a value that is not known is passed as null.
   */
  style_preview_page_shown: Record<'preset_slug' | 'preset_artist' | 'preset_author' | 'preset_name', string | null>
  style_project_modal_open_project: { styleId: string; projectId: string }
  style_project_modal_create_project: { styleId: string }
  /**
   * The key has to be written even when its value is undefined, because it is not marked optional.
   */
  create_new_project_from_profile_preview: { style_id: string | undefined }
  view_existing_projects_from_profile_preview: { style_id: string | undefined }

  new_style_tour_start: StyleTour
  new_style_tour_step: StyleTour
  new_style_tour_finished: StyleTour
  new_style_tour_canceled: StyleTour
}

/**
 * Callers must name all four fields, and the last two may be undefined.
 */
interface StyleCreationStart {
  trigger: string
  asc_status: string
  style_creation_id: string | null | undefined
  total_available_images: number | undefined
}
/**
 * Shared by the four tour topics, so finishing and cancelling also tell the step.
 */
interface StyleTour {
  tour_step: number
  style_id: string
}
