import { useEffect, useRef } from 'react'
import { getPromptManager } from './promptManager.ts'
import { ingestDestinationSelectedOnce } from './promptTracking.ts'

/** Shows photographers who have never chosen a folder for photographs from a card where to do it. */
export function useSelectDestinationPrompt(shouldShow: boolean): void {
  const isRequested = useRef(false)
  // This runs whenever the view is rendered, as it is after a folder was chosen.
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
