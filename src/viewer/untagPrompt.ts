import { appStore } from '../core/store.ts'
import { getPromptManager } from '../guidance/promptManager.ts'
import { promptSessionCounters as counters, hasPromptBeenShown } from '../guidance/promptTracking.ts'
import type { ImageTag } from '../images/model/image.ts'
import { currentNavigationContext } from '../images/navigation.ts'
import { selectActiveImage } from '../images/select.ts'
import { selectClearOnReRate } from '../preferences/select.ts'

/** After this many presses of the same key on one image, the photographer probably wants to clear the tag. */
const PRESSES = 4

let lookedAtSince = 0

/** Counts how often an image gets the same tag, and finally explains the key that clears it. */
export function noteTag(tag: ImageTag): void {
  const state = appStore.getState()
  if (tag === 'untagged' || selectClearOnReRate(state) || hasPromptBeenShown('trying-to-untag')) return
  if (selectActiveImage(state)?.tag !== tag) return
  const { changedAt } = currentNavigationContext()
  const times = changedAt === lookedAtSince ? counters[tag] + 1 : 1
  lookedAtSince = changedAt
  Object.assign(counters, { tagged: 0, rejected: 0, [tag]: times })
  if (times >= PRESSES) getPromptManager().requestPrompt('trying-to-untag', { ignoreCooldown: true })
}
