import { isFeatureEnabled } from '../clients/flags/flags.ts'
import { appHistory } from '../core/appHistory.ts'
import { observe } from '../core/observe.ts'
import { routes } from '../core/routes.ts'
import { type AppStore, appStore } from '../core/store.ts'
import { selectShowPromptToStartIngestWhenCardMounted } from '../preferences/select.ts'
import { type Offer, showModalWhenIdle } from '../ui/modal/automaticDialogs.ts'
import type { ModalRequest } from '../ui/modal/requests.ts'
import { selectActiveModal } from '../ui/modal/state.ts'
import { deferringRoute } from '../ui/toasts/deferringRoute.ts'

/** The paths of cards that have not been offered yet. A reader with two slots can add two at once. */
const waiting = new Set<string>()

export function offerNewCard(mountPoint: string): void {
  if (cardOf(selectActiveModal(appStore.getState())) === mountPoint) return
  const { pathname } = appHistory.getSnapshot()
  const isCopying = pathname.startsWith('/ingestions')
  if (isCardPage(pathname) || !(isCopying || /^\/project|profiles/.test(pathname))) return
  waiting.add(mountPoint)
  if (isCopying || !selectShowPromptToStartIngestWhenCardMounted(appStore.getState())) return
  tessaryApi.messages.send('window/bring-to-front')
  offerNext()
}
/** Removes a card that is gone, or is already being offered. */
export const forgetCard = (mountPoint: string) => void waiting.delete(mountPoint)

/** Returns the path of the card that a dialog is about. */
const cardOf = (modal?: ModalRequest) => (modal && 'mountPoint' in modal ? modal.mountPoint : undefined)

/** Whether the page adds new cards by itself. */
const isCardPage = (route: string) => route === routes.newIngestion || route === routes.projectIngest

/** Offers the next card. There is only one dialog at a time. */
const offerNext = () => waiting.size && showModalWhenIdle(appStore, offer)
const offer: Offer = {
  take() {
    const { pathname } = appHistory.getSnapshot()
    const [mountPoint] = waiting
    if (mountPoint === undefined || isCardPage(pathname) || deferringRoute(pathname)) return
    waiting.delete(mountPoint)
    if (!selectShowPromptToStartIngestWhenCardMounted(appStore.getState())) return
    const type = isFeatureEnabled('quickIngest') ? 'quick-ingest-prompt' : 'ingest-prompt'
    return { type, mountPoint, entrypoint: 'card_insert' }
  },
  putBack: request => waiting.add(cardOf(request)!),
}

export function cardOffersWorkflow(store: AppStore): void {
  const offerSoon = () => void setTimeout(offerNext) // waits, because a dialog may open another one when it closes
  observe(store, selectActiveModal, (now, before) => {
    const [card, former] = [now, before].map(cardOf)
    if (!now) offerSoon()
    // another dialog replaced the question before it was answered
    else if (former !== undefined && !isCardPage(appHistory.getSnapshot().pathname)) waiting.add(former)
    if (card !== undefined) forgetCard(card)
  })
  appHistory.subscribe(offerSoon)
}
