/** How the draft of a new preset was opened. */
export const draftProfileOpened = {
  /** The photographer knows that there are few images, and wants the builder all the same. */
  skipInsufficientImagesCheck: false,
}
