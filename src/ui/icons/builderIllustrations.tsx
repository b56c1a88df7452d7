/*
 * Draws larger pictures on top of the shared line-drawing frame, which supplies the line width,
 * the round ends and an empty default fill. The two drawings for empty places pass a fixed view
 * box and can therefore be scaled; the others have one unit per pixel. Within each drawing a soft
 * blob comes first and the details follow, since later shapes cover earlier ones.
 */
import { Illustration } from './Illustration.tsx'

/** An illustration for panels that are still empty, and for the steps of creating an AI preset. */

export function EmptyCollectionIllustration({ size = 116 }: { size?: number }) {
  // The height follows from the drawing's ratio of 116 to 115, so a size of 58 gives 57.5. The
  // dash pattern "0 4" has dashes of no length, which the frame's round line ends turn into a row
  // of dots.
  return (
    <Illustration width={size} height={(size * 115) / 116} viewBox="0 0 116 115" multiplied>
      <path
        fill="#F2F2F2"
        d="M8 66C0 44 16 22 38 22c14 0 20-14 38-12 22 3 36 24 32 46-3 18-14 22-21 34-9 15-34 19-51 11C21 94 13 81 8 66Z"
      />
      <g stroke="#BDBDBD">
        <path fill="#E0E0E0" d="M26 62h52v34H26z" />
        <path fill="#F2F2F2" d="m26 62 9-9h52l-9 9zM78 62l9-9v34l-9 9z" />
        <path fill="#F2F2F2" d="m26 62-7-14 51-8 8 13" />
        <path d="M45 74h14" />
        <path strokeDasharray="0 4" d="M56 46c-4-8 6-12 4-18-1-3-4-4-6-2" />
        <path fill="#F2F2F2" d="M70 12h28v20H84l-7 7v-7h-7z" />
        <path d="m80 18 8 8M88 18l-8 8" />
      </g>
    </Illustration>
  )
}

interface EmptyFolderIllustrationProps {
  /**
   * Has no effect on the large variant, whose measures are fixed.
   */
  size?: number
  /** Shows the large drawing for an AI preset that needs more images. */
  insufficientImagesVariant?: boolean
}

export function EmptyFolderIllustration({ size = 116, insufficientImagesVariant }: EmptyFolderIllustrationProps) {
  // The large box is not an exact multiple of the 116 by 111 view box. The browser fits the
  // drawing by the smaller ratio, 212 / 111 = 1.91 rather than 232 / 116 = 2, and centres it,
  // which leaves about 5 px free on either side.
  const [width, height] = insufficientImagesVariant ? [232, 212] : [size, (size * 111) / 116]
  return (
    <Illustration width={width} height={height} viewBox="0 0 116 111">
      <path
        fill="white"
        opacity="0.2"
        d="M9 62C2 40 19 18 41 19c14 1 21-12 38-9 21 3 34 23 29 45-4 17-14 20-20 32-8 15-33 19-50 10C23 89 14 77 9 62Z"
      />
      <g stroke="white">
        <path fill="#1D1624" d="M28 38h58v44H28z" />
        <path d="M34 44h46v32H34z" />
        <path d="m34 70 13-14 10 11 7-7 16 16" />
        <circle cx="68" cy="53" r="3.5" />
        <path strokeDasharray="0 4" d="M57 38c0-9 9-9 11-16 1-5 7-7 12-4" />
        <circle cx="86" cy="20" r="2" />
        <circle cx="18" cy="50" r="1.5" />
        <circle cx="97" cy="74" r="2.5" />
      </g>
    </Illustration>
  )
}

/**
 * Uses light greys and blends with the background, which the frame inverts in the dark theme.
 */
export function MissingImageIllustration() {
  return (
    <Illustration width={115} height={102} multiplied>
      <path
        fill="#F2F2F2"
        d="M8 56C1 35 17 14 40 16c14 1 20-11 38-8 21 3 34 22 29 43-4 16-14 19-20 31-8 14-33 17-50 9C22 83 13 71 8 56Z"
      />
      <g stroke="#BDBDBD">
        <path fill="#E0E0E0" d="M26 28h64v48H26z" />
        <path fill="#F2F2F2" d="M32 34h52v36H32z" />
        <circle cx="69" cy="45" r="5" fill="#E0E0E0" />
        <path fill="#E0E0E0" d="m32 64 15-17 14 15 8-8 15 14v2H32z" />
      </g>
    </Illustration>
  )
}

/**
 * The lines are white and the blob is almost transparent, so the picture needs a dark surface
 * behind it.
 */
export function ConnectDriveIllustration() {
  return (
    <Illustration width={254} height={206}>
      <g fill="white" opacity="0.025">
        <path d="M16 118C2 74 38 30 86 34c30 2 42-26 82-20 46 7 78 50 68 96-8 36-30 42-44 68-18 32-72 38-110 20-32-15-56-46-66-80Z" />
        <circle cx="226" cy="40" r="18" />
        <circle cx="22" cy="52" r="12" />
      </g>
      <g stroke="white">
        <path fill="#1D1624" d="M70 48h82a8 8 0 0 1 8 8v72a8 8 0 0 1-8 8H70a8 8 0 0 1-8-8V56a8 8 0 0 1 8-8Z" />
        <path fill="#29222F" d="M62 106h98v22a8 8 0 0 1-8 8H70a8 8 0 0 1-8-8z" />
        <circle cx="76" cy="121" r="2.5" />
        <path d="M86 121h28M136 121h12" />
        <path d="M111 136v14c0 22 44 26 58 12s-4-30-14-18 8 34 34 22" />
        <path fill="#29222F" d="m186 158 14-9 9 14-14 9z" />
        <path fill="#1D1624" d="m203 151 8-5 5 8-8 5z" />
      </g>
    </Illustration>
  )
}

/**
 * The lens comes after the picture and is filled at 60 % opacity, so the picture shows through it
 * dimly. The handle sets its own line width of 4 in place of the inherited 1.5.
 */
export function AnalyzingIllustration() {
  return (
    <Illustration width={173} height={144}>
      <path
        fill="white"
        opacity="0.2"
        d="M12 80C2 50 26 20 60 22c20 1 30-17 58-13 32 5 53 33 46 65-5 24-20 28-30 46-12 21-49 25-75 13-22-10-39-30-47-53Z"
      />
      <g stroke="white">
        <path fill="#1D1624" d="M36 36h84v66H36z" />
        <path d="M44 44h68v50H44z" />
        <path d="m44 84 19-21 16 17 10-10 23 24" />
        <circle cx="92" cy="57" r="5" />
        <circle cx="112" cy="84" r="23" fill="#1D1624" fillOpacity="0.6" />
        <path d="M98 82a14 14 0 0 1 9-12" />
        <path strokeWidth="4" d="m129 101 18 18" />
      </g>
    </Illustration>
  )
}
