/** Options for the draft of a new preset. */
export const draftProfileOpened = {
  /** The photographer knows that there are few images and wants the builder anyway. */
  skipInsufficientImagesCheck: false,
}
