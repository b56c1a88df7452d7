/** All guidance prompts, in the order in which the debug tools step through them. */
export const ALL_PROMPT_TYPES = [
  'assessments',
  'closeups-panel',
  'traverse-zoomed-faces',
  'zoom-to-face',
  'scene-navigation-shortcuts',
  'background-faces',
  'trying-to-untag',
  'individual-file-selected',
  'select-destination',
  'scenic-tour',
  'profile-builder-tour',
  'create-style-or-use-ours',
  'click-here-to-apply-a-style',
  'new-profile-tour',
  'shoot-type-tailor',
] as const
export type PromptType = (typeof ALL_PROMPT_TYPES)[number]

/**
 * Prompts that teach a key. Their help button leads to the list of shortcuts; that of the others leads to the guide.
 */
export const SHORTCUT_PROMPT_TYPES: readonly PromptType[] = [
  'closeups-panel',
  'traverse-zoomed-faces',
  'zoom-to-face',
  'scene-navigation-shortcuts',
  'trying-to-untag',
]

/** How long a prompt is shown. A ring around its tick shows the time. */
export const PROMPT_DISPLAY_MS = 20_000
export const PROMPT_TIMER_RADIUS = 11
export const PROMPT_TIMER_CIRCUMFERENCE = 2 * Math.PI * PROMPT_TIMER_RADIUS
