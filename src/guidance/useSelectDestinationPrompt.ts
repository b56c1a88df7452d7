import { useEffect, useRef } from 'react'
import { getPromptManager } from './promptManager.ts'
import { ingestDestinationSelectedOnce } from './promptTracking.ts'

/** Points out where the folder for photographs from a card is chosen, to whoever has never chosen one. */
export function useSelectDestinationPrompt(shouldShow: boolean): void {
  const isRequested = useRef(false)
  // Whenever its view is drawn: a chosen folder draws it anew.
  useEffect(() => {
    const { requestPrompt, hidePrompt } = getPromptManager()
    const isKnown = ingestDestinationSelectedOnce.get()
    if (isRequested.current) {
      if (isKnown) hidePrompt('select-destination', 'user-other-action')
    } else if (shouldShow && !isKnown) {
      isRequested.current = true
      requestPrompt('select-destination', { ignoreCooldown: true, allowMultiple: true })
    }
  })
}
