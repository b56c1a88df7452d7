import picture from './missing-image.svg?inline'

/**
 * A picture that stands in for a missing image. It is part of the code, so that it is there even when files are not.
 */
export const missingImagePicture = picture
