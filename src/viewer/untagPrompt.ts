import { appStore } from '../core/store.ts'
import { getPromptManager } from '../guidance/promptManager.ts'
import { hasPromptBeenShown } from '../guidance/promptTracking.ts'
import type { ImageTag } from '../images/model/image.ts'
import { currentNavigationContext } from '../images/navigation.ts'
import { selectActiveImage } from '../images/select.ts'
import { selectClearOnReRate } from '../preferences/select.ts'

/** Who presses the same key that often on one image wants its mark to go. */
const PRESSES = 4

let repeated = { lookedAtSince: 0, tag: 'untagged' as ImageTag, times: 0 }

/** After each tag: tells the key that clears it to whoever looks for it. */
export function noteTag(tag: ImageTag): void {
  const state = appStore.getState()
  if (tag === 'untagged' || selectClearOnReRate(state) || hasPromptBeenShown('trying-to-untag')) return
  if (selectActiveImage(state)?.tag !== tag) return
  const { changedAt: lookedAtSince } = currentNavigationContext()
  const isSame = repeated.lookedAtSince === lookedAtSince && repeated.tag === tag
  repeated = { lookedAtSince, tag, times: isSame ? repeated.times + 1 : 1 }
  if (repeated.times >= PRESSES) getPromptManager().requestPrompt('trying-to-untag', { ignoreCooldown: true })
}
