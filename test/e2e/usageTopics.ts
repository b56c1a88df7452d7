/**
 * Three tables state which fields each usage event carries, and each end-to-end test waits for the
 * topics of one table. The constants before them hold groups of field names that several events
 * share, and templates join them into one string per topic. expectTold splits that string at
 * spaces and reports required names that are missing as well as names that are not listed. A
 * change to a shared group therefore changes the check of each event that uses it. The topics are
 * written without the tessary_ prefix, which is cut off before the comparison.
 */
const project = 'project_id project_image_count project_scene_count image_id? scene_id?'
/**
 * Kept apart from the group above because the topics for changing and refreshing the source folder
 * use these names with project_id alone. All three are optional, so an event without them passes.
 */
const created = 'project_creation_year? project_creation_month? project_creation_number?'
/**
 * The space between the two groups is essential: without it, scene_id? and project_creation_year?
 * would merge into one unknown name. The result has eight names, of which the first three are
 * required.
 */
const inProject = `${project} ${created}`
/**
 * Describes the photographs that a change of capture times applies to. Both the opening and the
 * closing of that modal must carry all four names.
 */
const selection = 'image_ids scene_ids image_count camera_count'
/**
 * All seven names are required, but only their presence is compared. A rotation of null passes,
 * while an event without the key rotation is reported.
 */
const crop = 'crop_left crop_right crop_top crop_bottom rotation image_height image_width'
/**
 * Shared by the results of rating, copying, deleting and similar actions. Since error is required
 * as well as success, a successful action must also send the key error. These events carry only
 * project_id, so other data about the shoot would count as unexpected.
 */
const outcome = 'success error attempted_count success_count project_id'
/**
 * All six units are required, even if only one was changed. The test shifts the times by one hour
 * and still expects the other five names in the event.
 */
const offsets = 'offset_years offset_months offset_days offset_hours offset_minutes offset_seconds'
/**
 * Stands alone for the simple clicks in the quick dialog and starts the longer lists of the
 * others. The closing event does not use it, because it has modal_id but no card_name.
 */
const card = 'modal_id card_name'
/**
 * Optional throughout, so a finished copy passes with or without these names. Both ways of copying
 * from a card add them to their final event.
 */
const backups = 'backup_configured? backup_destination_count? backup_destination_drive_types? ingest_size_bytes?'
/**
 * Opening and closing add the data of the shoot to these names. A change of view does not, so a
 * project_image_count there would be reported as unexpected.
 */
const survey = 'modal_id trigger view'
/**
 * Appears in all three tables, because the prompt about the shoot type ends differently in each
 * test: it is accepted in the first, refused in the second and left to expire in the third.
 */
const detected = 'project_id detected_type confidence'
/**
 * The closing event adds choice to these names, so opening and closing must agree in everything
 * else.
 */
const formula = 'dialog_id dialog_type trigger rename_pattern'
/**
 * The second part begins with a space, which keeps the last name of the first part separate. Only
 * ship_to_version? may be missing. The closing event adds the choice and the data of the shoot.
 */
const shipped =
  'modal_id selected_ship_to selected_ratings_to_be_shipped selected_images_to_be_shipped selected_ship_image_count' +
  ' already_imported_image_count ship_to_version?'
/**
 * With choice in front, the closing event passes with or without the count, but never without
 * choice.
 */
const update = 'modal_shown_count?'

/**
 * One required name per program, 25 in all: eight written out and 17 built from the version
 * numbers, so 26 gives capture_one_26. The numbers 13 to 19 are left out, and an event with such a
 * name would fail. The space after imagenAI separates the two parts.
 */
const photoApps =
  'photo_mechanic photo_mechanic_plus photoshop lightroom_classic lightroom_cc aftershoot orvelle_daskel imagenAI ' +
  [26, 25, 24, 23, 22, 21, 20, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3].map(version => `capture_one_${version}`).join(' ')

/**
 * The data that the statistics expect in each event, keyed by topic, without those that all events have. Names with a
 * question mark are optional.
 */

/** Events about copying from memory cards. */
export const cardTopics = {
  ingest_card_added_modal_opened: '',
  ingest_card_added_modal_closed: 'ingest_outcome',
  ingest_welcome_modal_opened: `modal_id project_creation_id ${inProject}`,
  ingest_welcome_modal_closed: `choice modal_id project_creation_id ${inProject}`,
  ingest_destination_browse_clicked: '',
  ingest_destination_selected: 'destination_drive_type',
  ingest_destination_unselected: 'destination_drive_type',
  ingest_backup_browse_clicked: '',
  ingest_backup_destination_selected: 'backup_destination_count_after destination_drive_type',
  ingest_backup_destination_unselected: 'backup_destination_count_after destination_drive_type',
  ingest_user_selection:
    'all_images dont_include_duplicates file_count include_subfolders maintain_folder_structure origin_count' +
    ' project_creation_id project_image_count rename_files destination_drive_type',
  ingestion_started: 'project_creation_id project_image_count trigger',
  ingestion_finished: `duration_ms image_count project_creation_id project_id trigger ${backups}`,
  ingest_backup_finished: 'status assets_backed_up failed_files failed_destination_count total_backups project_id',
  ingest_backups_skipped: 'skipped_destination_count project_id',
  ingest_more: 'project_id',
  quick_ingest_modal_shown: `${card} entrypoint ui_state sessions_shown sessions_count_total photos_count_total`,
  quick_ingest_session_toggled:
    `${card} session_id toggled_to_selected session_photo_count_total selected_session_count selected_photo_count` +
    ' cta_enabled destination_set',
  quick_ingest_destination_browse_clicked: card,
  quick_ingest_destination_selected: `${card} destination_drive_type`,
  quick_ingest_destination_unselected: `${card} destination_drive_type`,
  quick_ingest_backup_browse_clicked: card,
  quick_ingest_backup_destination_selected: `${card} backup_destination_count_after destination_drive_type`,
  quick_ingest_backup_destination_unselected: `${card} backup_destination_count_after destination_drive_type`,
  quick_ingest_settings_menu_opened: `${card} settings_current`,
  quick_ingest_setting_toggled: `${card} setting_key setting_value settings_current`,
  quick_ingest_rename_modal_shown: card,
  ingest_rename_formula_saved: 'formula_version',
  quick_ingest_rename_modal_closed: card,
  quick_ingest_copy_create_started: `${card} sessions_selected selected_photo_count destination_drive_type settings`,
  quick_ingest_copy_create_finished: `${card} result duration_ms project_id? photos_copied_count? error_code? error_stage? ${backups}`,
  quick_ingest_advanced_selection_clicked: `${card} destination_set selected_session_count selected_photo_count sessions_selected`,
  quick_ingest_modal_closed: 'modal_id time_in_modal_ms',
  quick_ingest_modal_not_opened: 'reason number_of_cards_mounted?',
  project_creation_ingest_instead: 'project_creation_id',
  project_creation_ingest_instead_choice: 'choice project_creation_id',
  shoot_type_closed: 'variant dialog_id project_id type other_type',
  quorrin_brainfail: 'success error project_id retry_count',
  show_scenes_view_dot: 'project_id',
  shoot_type_confirmed: detected,
}

/** Events about an open shoot. */
export const shootTopics = {
  image_viewed:
    `${inProject} trigger navigation_type metadata_complete_for_image metadata_complete ml_complete_for_image` +
    ' ml_complete ml_processed image_types preview_width preview_height face_count background_face_count has_elements' +
    ' elements image_load_interval_1 image_load_interval_2 image_data_source style_id image_focus_score? camera_model?' +
    ' camera_serial? capture_datetime? image_rating image_color image_flag has_duplicates is_duplicate_primary' +
    ' duplicate_group_size duplicate_position_in_group',
  rate_images: `${inProject} rating image_ids image_count scene_ids first_pass_plus_labels trigger method`,
  color_images_outcome: outcome,
  rate_images_outcome: outcome,
  tag_images_outcome: outcome,
  image_rotated_outcome: outcome,
  clear_star_and_image_outcome: outcome,
  copy_files_outcome: outcome,
  move_files_outcome: outcome,
  delete_files_outcome: outcome,
  crop_applied_outcome: outcome,
  set_close_ups_panel_mode: 'trigger mode',
  initial_sort_key: 'sort_key capture_time_sort_progress project_id',
  metadata_reading_completed:
    'project_id duration_ms? images_read heuristic_matched_capture_times? pre_existing_rating_counts' +
    ' pre_existing_color_counts pre_existing_flag_counts',
  first_pass_plus_statistics:
    'project_id strength_preset_id total_images keeper_count alternative_keeper_count average_count' +
    ' below_average_count undesirable_count unable_to_assess_count none_count',
  duplicate_modal_outcome:
    `${inProject} modal_id group_id group_size action success error` +
    ' previous_primary_asset_id? new_primary_asset_id?',
  survey_mode_opened: `${survey} ${inProject}`,
  survey_mode_closed: `${survey} ${inProject}`,
  survey_mode_view_changed: survey,
  zen_mode_opened: inProject,
  zen_mode_closed: `trigger ${inProject}`,
  crop_panel_opened: `${inProject} ${crop}`,
  crop_panel_image_changed: `${inProject} ${crop}`,
  crop_applied: `${inProject} ${crop}`,
  crop_panel_reset: `${inProject} ${crop}`,
  crop_panel_closed: `${inProject} ${crop} trigger`,
  batch_crop_modal_opened: `${inProject} ${crop} default_scope selected_image_count`,
  batch_crop_modal_closed: `${inProject} ${crop}`,
  batch_crop_applied: `${inProject} ${crop} scope image_count`,
  change_capture_times_modal_opened: `modal_id trigger ${selection} ${inProject}`,
  change_capture_times_modal_closed: `modal_id trigger choice ${offsets} ${selection} ${inProject}`,
  capture_times_modal_outcome: 'success error project_id modal_id',
  rename_images_dialog_opened: formula,
  rename_images_dialog_closed: `${formula} choice`,
  ship_modal_opened:
    `modal_id default_ship_to default_images_to_be_shipped default_ratings_to_be_shipped default_ship_image_count` +
    ` trigger? use_this_style_button_style_id? ${inProject}`,
  ship_modal_closed: `${shipped} other_editing_program? choice ${inProject}`,
  shoot_type_prompt_shown: detected,
  shoot_type_rejected: detected,
  shoot_type_prompt_correction_opened: detected,
  shoot_type_corrected: 'project_id corrected_type source other_type',
  shoot_type_tailor_prompt_shown: 'project_id source',
  change_source_folder: `project_id ${created}`,
  refresh_source_folder: `project_id ${created}`,
  project_drive_info:
    'project_id? project_creation_id? drive_is_internal? drive_protocol? drive_vendor? drive_model? drive_capacity?' +
    ' drive_media_uuid? drive_volume_uuid? drive_type? mount_point? mount_name?',
  clear_app_cache: '',
}

/** Events about the program itself. */
export const programTopics = {
  forgot_your_password_dialog_opened: '',
  forgot_your_password_dialog_closed: 'choice',
  startup_spinner_shown: '',
  startup_spinner_progress: 'action_completed ms_since_shown',
  startup_spinner_completed: 'ms_since_shown',
  startup_error: 'error',
  installed_apps: photoApps,
  opening_tessary_quickstart_guide: 'trigger',
  opening_edit_quickstart_guide: 'trigger',
  opening_changelog: 'trigger',
  toggle_developer_tools: 'visible',
  new_version_available_dialog_opened: update,
  new_version_available_dialog_closed: `choice ${update}`,
  auto_update_install_timed_out: update,
  auto_update_restart_click_ignored: update,
  shoot_type_prompt_dismissed_timeout: detected,
  clear_database: '',
  shoot_type_prompt_suppressed: detected,
}
