import { flushSync } from 'react-dom'
import { isUserActive } from '../../core/heldKey.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { isMenuOpen } from '../keys/focusReturn.ts'
import { arePhotographsCovered } from '../layout/covering.ts'
import type { ModalRequest } from './requests.ts'
import { hideModal, selectActiveModal, showModal } from './state.ts'

// This file opens dialogs that the photographer has not asked for.

export interface Offer {
  /** Returns the dialog to open now, or nothing if it is no longer due. */
  take: () => ModalRequest | undefined
  /** Called when nobody has read the dialog, so that it is due again. */
  putBack?: (request: ModalRequest) => void
  /** Whether it waits until nothing covers the photographs, such as the progress of handing them over. */
  isAboutPhotographs?: boolean
}

const AGAIN_MS = 1000
/** Nobody reads and answers a dialog faster than this. */
const UNREAD_MS = 700

const offers = new Set<Offer>()
let later: ReturnType<typeof setTimeout> | undefined
let hasSteppedBack = false
const unasked = new WeakSet<ModalRequest>()

/** Whether this dialog opened by itself. The first click on it was then meant for what was there before. */
export const isUnasked = (request: ModalRequest): boolean => unasked.has(request)

/** Opens a dialog as soon as no other dialog or menu is open and the photographer pauses. */
export function showModalWhenIdle(store: AppStore, offer: Offer): void {
  offers.add(offer)
  openNext(store)
}

function openNext(store: AppStore): void {
  clearTimeout(later)
  while (offers.size) {
    const offer = [...offers].find(({ isAboutPhotographs }) => !isAboutPhotographs || !arePhotographsCovered())
    if (!offer || isBusy(store.getState())) {
      later = setTimeout(openNext, AGAIN_MS, store)
      return
    }
    offers.delete(offer)
    const request = offer.take()
    if (!request) continue
    hasSteppedBack = false
    showModalAtOnce(store, request, () => {
      hasSteppedBack = true
      offer.putBack?.(request)
      showModalWhenIdle(store, offer)
    })
  }
}

function isBusy(state: RootState): boolean {
  const isPauseNeeded = hasSteppedBack || isProjectViewRoute(selectRoute(state))
  return !!selectActiveModal(state) || isMenuOpen() || (isPauseNeeded && isUserActive())
}

/**
 * Opens a dialog at once. A key pressed just then was meant for the photographs, so the dialog closes again before the
 * key arrives. Escape closes it as usual.
 */
export function showModalAtOnce(store: AppStore, request: ModalRequest, stepsBack?: () => void): void {
  unasked.add(request)
  store.dispatch(showModal(request))
  const hear = ({ key }: KeyboardEvent) => {
    stopListening()
    if (key === 'Escape' || selectActiveModal(store.getState()) !== request) return
    stepsBack?.()
    flushSync(() => store.dispatch(hideModal())) // so that the key reaches the photographs, not a listener in the dialog
  }
  const stopListening = () => globalThis.removeEventListener?.('keydown', hear, true)
  globalThis.addEventListener?.('keydown', hear, true)
  setTimeout(stopListening, UNREAD_MS)
}
