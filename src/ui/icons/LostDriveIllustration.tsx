/*
 * Draws one fixed picture of 220 by 160 px, whose outlines take the surrounding text colour while
 * the filled areas switch with the theme.
 */
import { Illustration } from './Illustration.tsx'

/** A hand that holds out a drive with a loose cable. */
export function LostDriveIllustration() {
  // Shapes inside the inner group are filled. The cable stays outside it, because a fill would
  // close its open curve into a solid patch.
  return (
    <Illustration width={220} height={160}>
      <path
        fill="currentColor"
        opacity="0.06"
        d="M18 92C4 56 36 16 84 22c28 3 42-16 74-10 40 8 58 44 44 82-8 22-30 28-50 38-28 14-62 14-90 6-22-6-36-24-44-46Z"
      />
      <g stroke="currentColor">
        <path d="M150 44c22-2 30 10 22 20s-22 2-14-8 30-8 38 4" />
        <path d="m194 56 8 4-4 9-8-4z" />
        <g className="fill-white dark:fill-kahu">
          <rect x="70" y="26" width="80" height="56" rx="7" />
          <path d="M70 66h80v9a7 7 0 0 1-7 7H77a7 7 0 0 1-7-7z" />
          <path d="M22 118c12-14 24-24 40-24h34c7 0 11 4 11 8s-4 8-11 8H78h30l32-16c7-3 13-1 15 4s0 9-6 12l-44 24c-5 3-10 4-16 4H58l-14 10z" />
        </g>
        <path d="M100 74h22M132 74h8" />
        <circle cx="81" cy="74" r="2" className="fill-pukeko" />
        <path d="m22 118 24 32" />
      </g>
    </Illustration>
  )
}
