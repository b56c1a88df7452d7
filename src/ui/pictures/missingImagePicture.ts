import picture from './missing-image.svg?inline'

/** Says that an image is missing. Part of the code, so that it is there when files are not. */
export const missingImagePicture = picture
