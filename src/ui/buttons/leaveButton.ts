import type { MouseEvent } from 'react'

/**
 * Around photographs, `onClickCapture={leaveButton}`: a click on a button leaves the keys to them. Else the next key would frame the
 * button for as long as the photographer goes on.
 */
export function leaveButton({ currentTarget, detail }: MouseEvent): void {
  const button = document.activeElement
  if (detail && button instanceof HTMLButtonElement && currentTarget.contains(button)) button.blur()
}
