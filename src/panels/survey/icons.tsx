/*
 * Draws the two icons for the view types, four landscape frames and two portraits, on a shared
 * canvas.
 */
import type { ReactNode } from 'react'

export const ImagesIcon = () => (
  <Icon>
    <rect x=".5" y=".5" width="8.500" height="6.500" rx="1" />
    <rect x="11" y=".5" width="8.500" height="6.500" rx="1" />
    <rect x=".5" y="9" width="8.500" height="6.500" rx="1" />
    <rect x="11" y="9" width="8.500" height="6.500" rx="1" />
  </Icon>
)

export const FacesIcon = () => (
  <Icon>
    <rect x=".5" y=".5" width="8.500" height="15" rx="1" />
    <rect x="11" y=".5" width="8.500" height="15" rx="1" />
    <circle cx="4.750" cy="6" r="2" />
    <circle cx="15.250" cy="6" r="2" />
    <path d="M1.500 13.500q0-3.500 3.250-3.500T8 13.500M12 13.500q0-3.500 3.250-3.500t3.250 3.500" />
  </Icon>
)

/**
 * Takes its colour from the surrounding text. The frames start at half units, so that their lines,
 * one unit wide, fall on whole pixels at this size.
 */
const Icon = ({ children }: { children: ReactNode }) => (
  <svg width="20" height="16" viewBox="0 0 20 16" fill="none" stroke="currentColor" aria-hidden="true">
    {children}
  </svg>
)
