/** Events of the ship form and its screens, keyed by topic. */

interface Form {
  /**
   * Nearly every event of the form carries this id, which lets the events of one opening be
   * grouped.
   */
  modal_id: string
}
/**
 * The state of the form at the time of the event. Ratings are a list, while the destination and
 * the choice of images are single strings.
 */
interface Chosen extends Form {
  selected_ship_to: string
  selected_images_to_be_shipped: string
  selected_ratings_to_be_shipped: readonly string[]
  selected_ship_image_count: number
  already_imported_image_count: number
  ship_to_version?: string
}

/**
 * Kept apart from ShipFormEvents because track.ts sends these topics through trackInProject, which
 * adds the project context. Moving a topic between the two interfaces changes what is reported
 * with it.
 */
export interface ShipFormEventsInProject {
  ship_modal_opened: Form & {
    default_ship_to: string
    default_images_to_be_shipped: string
    default_ratings_to_be_shipped: readonly string[]
    default_ship_image_count: number
    trigger?: string
    use_this_style_button_style_id?: string
  }
  ship_modal_already_imported_message: Chosen
  ship_modal_closed: Chosen & { choice: 'ship_images' | 'cancel' | 'send_feedback'; other_editing_program?: string }
}

/**
 * These go through track, which adds nothing, so the data here is complete as it stands.
 */
export interface ShipFormEvents {
  ship_open_in_editing_program: Form
  ship_disable_open_in_editing_program: Form
  ship_enable_file_transfer: Form
  ship_disable_file_transfer: Form
  ship_transfer_type_changed: Form & { type: 'copy' | 'move' }
  ship_transfer_project_action_changed: Form & { action: 'create' | 'none' }

  ship_enable_edit: Form & { style_ids: readonly string[] }
  ship_disable_edit: Form & { style_ids: readonly string[] }
  ship_select_style: Form & { style_id: string }
  /**
   * The two multiple-selection topics give the style that was clicked as well as the list of
   * selected ones.
   */
  ship_select_style_multiple: Form & { style_id: string; all_selected_style_ids: readonly string[] }
  ship_unselect_style_multiple: Form & { style_id: string; all_selected_style_ids: readonly string[] }
  ship_switch_primary_style: Form & {
    new_primary_style_id: string
    previous_primary_style_id: string
    all_selected_style_ids: readonly string[]
  }
  ship_clear_all_presets: Form & { cleared_style_ids: readonly string[] }
  ship_enable_edit_auto_level: Form
  ship_disable_edit_auto_level: Form
  ship_edit_section_expansion_button_clicked: {}
  ship_pre_edit_banner_display: Form & { style_ids: readonly string[] }
  /**
   * Has its own project_id because no project context is added to it.
   */
  enable_edit_with_downloaded_preset_ship_modal_set: Form & { preset_id: string; project_id: string }

  /** The statistics spell this topic like this. */
  ship_submisson_button_clicked: Form & {
    edit_enabled: boolean
    ship_enabled: boolean
    move_copy_enabled: boolean
    style_ids: readonly string[]
    image_count: number
  }
  ship_initiated: Form
  /**
   * Has no modal_id, so it cannot be matched to an opening of the form by its data.
   */
  pick_editing_program_path: { editing_program: string }

  ship_progress_user_info_slide_changed: { slideIndex: number; text: string }
  insufficient_storage_try_again: {}
}
