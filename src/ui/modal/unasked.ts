import { flushSync } from 'react-dom'
import { isInRhythm } from '../../core/heldKey.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { isMenuOpen } from '../keys/nextKey.ts'
import type { ModalRequest } from './requests.ts'
import { hideModal, selectActiveModal, showModal } from './state.ts'

// Dialogs that open without being asked.

export interface Offer {
  /** What opens now: nothing, if it is no longer due. */
  take: () => ModalRequest | undefined
  /** Nobody has read it: it is due again. */
  putBack?: (request: ModalRequest) => void
}

const AGAIN_MS = 1000
/** Nobody reads and answers so quickly. */
const UNREAD_MS = 700

const offers = new Set<Offer>()
let later: ReturnType<typeof setTimeout> | undefined
let hasSteppedBack = false

/** Opens a dialog once no other one and no menu is open, and nobody goes through photographs. */
export function offerModal(store: AppStore, offer: Offer): void {
  offers.add(offer)
  openNext(store)
}

function openNext(store: AppStore): void {
  clearTimeout(later)
  while (offers.size) {
    if (isBusy(store.getState())) {
      later = setTimeout(openNext, AGAIN_MS, store)
      return
    }
    const [offer] = offers
    offers.delete(offer!)
    const request = offer!.take()
    if (!request) continue
    hasSteppedBack = false
    openUnasked(store, request, () => {
      hasSteppedBack = true
      offer!.putBack?.(request)
      offerModal(store, offer!)
    })
  }
}

function isBusy(state: RootState): boolean {
  const isPauseNeeded = hasSteppedBack || isProjectViewRoute(selectRoute(state))
  return !!selectActiveModal(state) || isMenuOpen() || (isPauseNeeded && isInRhythm())
}

/**
 * Opens a dialog at once. A key that was on its way by then is for the photographs: the dialog steps back before it.
 * Escape closes it as ever.
 */
export function openUnasked(store: AppStore, request: ModalRequest, stepsBack?: () => void): void {
  store.dispatch(showModal(request))
  const hear = ({ key }: KeyboardEvent) => {
    stopListening()
    if (key === 'Escape' || selectActiveModal(store.getState()) !== request) return
    stepsBack?.()
    flushSync(() => store.dispatch(hideModal())) // the key finds the photographs, and not what listens in the dialog
  }
  const stopListening = () => globalThis.removeEventListener?.('keydown', hear, true)
  globalThis.addEventListener?.('keydown', hear, true)
  setTimeout(stopListening, UNREAD_MS)
}
