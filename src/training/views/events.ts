import { trackAnalyticsEvent } from '../../core/analytics.ts'

interface OfStyle {
  style_id?: string
  style_creation_id?: string
}
interface Counted extends OfStyle {
  number_available_images: number
}
interface Threshold extends Counted {
  threshold: number
}
type Mode = { mode: 'add' | 'review' }
interface OfCatalog extends OfStyle, Mode {
  catalog_name: string
  external_volume: boolean
}
interface ManyItems extends OfStyle, Mode {
  context: string
}
interface Opened extends OfStyle, Mode {
  catalog_folder_count: number
  catalog_collection_count: number
  available_image_count: number
  total_image_count: number
}
interface FolderChosen extends OfCatalog {
  catalog_folder_path?: string
  folder_available_image_count: number
  folder_total_image_count: number
}
interface CollectionChosen extends OfCatalog {
  collection_available_image_count: number
  collection_total_image_count: number
}
interface OfRun {
  style_creation_id?: string | null
}
interface CountedRun extends OfRun {
  total_available_images: number
}
interface PillAction extends CountedRun {
  asc_status: string
}
/** Usage events of the pages for making a preset. */
interface TrainingViewEvents {
  style_builder_gate_wizard_offline_error_page_shown: {}
  style_builder_offline_error_page_shown: OfRun
  style_creation_started: OfRun
  style_builder_loading: OfStyle
  style_builder_loading_intially_under_threshold: Threshold
  style_builder_loading_threshold_reached: Threshold & { step: string }
  style_builder_loading_connect_drives_next_pressed: Counted & { found_new_mounted_drives: boolean }
  style_builder_loading_scanning_all_drives: OfStyle
  style_builder_loading_scanning_all_drives_under_threshold: Threshold
  style_builder_loading_scanning_all_drives_skip_pressed: Threshold
  style_builder_loading_insufficient_images_try_again_pressed: Counted
  style_builder_loading_insufficient_images_artist_style_pressed: Counted
  style_builder_manually_add_catalogs_screen: OfStyle
  style_builder_opened: OfStyle &
    Mode & {
      ready_catalog_count: number
      known_catalog_count: number
      available_image_count: number
      total_image_count: number
    }

  style_add_button_clicked: OfStyle & { is_review_button_disabled: boolean }
  style_review_button_clicked: OfStyle & { is_review_button_disabled: boolean }
  style_preview_button_clicked: OfStyle & { is_review_button_disabled: boolean }

  style_select_folder: FolderChosen
  style_deselect_folder: FolderChosen
  style_select_collection: CollectionChosen
  style_deselect_collection: CollectionChosen
  style_select_all_folder: ManyItems
  style_deselect_all_folder: ManyItems
  style_select_all_collection: ManyItems
  style_deselect_all_collection: ManyItems
  style_set_sort_direction: ManyItems & { sort_direction: 'asc' | 'desc' }
  style_open_all_catalogs: Opened
  style_open_catalog: Opened & { catalog_name: string; external_volume: boolean }
  style_open_drive: Opened & { drive_name: string; external_volume: boolean }

  style_start_training: OfStyle & Mode & { style_image_count: number }
  style_training_failed_screen_shown: { error_code: null; style_id?: string }
  style_complete_create_new_project: OfStyle
  style_complete_view_existing_projects: OfStyle

  style_builder_tour_start: { tour_step: number }
  style_builder_tour_step: { tour_step: number }
  style_builder_tour_finished: { tour_step: number }
  style_builder_tour_canceled: { tour_step: number }
  profiles_quickstart_video_cta_clicked: {}
  profiles_quickstart_video_minimised: {}
  profiles_quickstart_video_maximised: {}

  asc_tab_insufficient_images_shown: CountedRun
  asc_tab_insufficient_images_try_again_clicked: CountedRun
  asc_tab_insufficient_images_contact_support_clicked: CountedRun
  asc_tab_connect_drives_shown: OfRun
  asc_tab_connect_drives_next_pressed: OfRun
  asc_tab_could_not_create_presets_shown: OfRun
  asc_tab_create_profile_manually_clicked: OfRun
  asc_tab_error_create_profile_manually_clicked: OfRun
  asc_tab_error_contact_support_clicked: OfRun
  asc_tab_progress_screen_shown: OfRun

  mini_apc_pill_opened: OfRun
  mini_apc_pill_closed: OfRun
  mini_asc_cancel_training_button_clicked: PillAction
  mini_asc_troubleshoot_button_clicked: PillAction
  preset_type_selection_confirmed: {
    preset_types: readonly ('colour' | 'bw')[]
    available_types: { colour: boolean; bw: boolean }
  }
}
declare module '../../core/analyticsTopics.ts' {
  interface EventDataByTopic extends TrainingViewEvents {}
}

export const trackTrainingView = <Topic extends keyof TrainingViewEvents>(
  topic: Topic,
  data: TrainingViewEvents[Topic],
): void => trackAnalyticsEvent({ topic, data: { ...data } })
