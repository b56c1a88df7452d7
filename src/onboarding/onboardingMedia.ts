/** The films that introduce automatic styles, and the picture that follows the first. The page ships them in `media/`. */
export const onboardingMedia = {
  pitch: 'media/apc-opt-out-existing-user-onboarding-part-1.webm',
  actionScreen: 'media/external_disk_1680x946.jpg',
  closing: 'media/apc-opt-out-onboarding-part-2.webm',
}
