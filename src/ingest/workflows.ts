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

/** Places of cards that nobody has been asked about yet: a reader with two slots brings two at once. */
const waiting = new Set<string>()

export function cardCame(mountPoint: string): void {
  if (cardOf(selectActiveModal(appStore.getState())) === mountPoint) return
  const { pathname } = appHistory.getSnapshot()
  const isCopying = pathname.startsWith('/ingestions')
  if (takesCards(pathname) || !(isCopying || /^\/project|profiles/.test(pathname))) return
  waiting.add(mountPoint)
  if (isCopying || !selectShowPromptToStartIngestWhenCardMounted(appStore.getState())) return
  tessaryApi.messages.send('window/bring-to-front')
  offerNext()
}
/** It has gone, or lies before the photographer. */
export const forgetCard = (mountPoint: string) => void waiting.delete(mountPoint)

/** About which somebody is asked. */
const cardOf = (modal?: ModalRequest) => (modal && 'mountPoint' in modal ? modal.mountPoint : undefined)

/** The page of cards, by itself. */
const takesCards = (route: string) => route === routes.newIngestion || route === routes.projectIngest

/** One after another. */
const offerNext = () => waiting.size && showModalWhenIdle(appStore, offer)
const offer: Offer = {
  take() {
    const { pathname } = appHistory.getSnapshot()
    const [mountPoint] = waiting
    if (mountPoint === undefined || takesCards(pathname) || deferringRoute(pathname)) return
    waiting.delete(mountPoint)
    if (!selectShowPromptToStartIngestWhenCardMounted(appStore.getState())) return
    const type = isFeatureEnabled('quickIngest') ? 'quick-ingest-prompt' : 'ingest-prompt'
    return { type, mountPoint, entrypoint: 'card_insert' }
  },
  putBack: request => waiting.add(cardOf(request)!),
}

export function cardOffersWorkflow(store: AppStore): void {
  const offerSoon = () => void setTimeout(offerNext) // one dialog may open the next as it closes
  observe(store, selectActiveModal, (now, before) => {
    const [card, former] = [now, before].map(cardOf)
    if (!now) offerSoon()
    else if (former !== undefined && !takesCards(appHistory.getSnapshot().pathname)) waiting.add(former) // another dialog has taken its place, before anybody has answered
    if (card !== undefined) forgetCard(card)
  })
  appHistory.subscribe(offerSoon)
}
