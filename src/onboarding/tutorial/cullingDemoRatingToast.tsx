/*
 * Builds the confirmation shown after a rating in the demo, choosing the message by which field
 * was set and adding the shortcut that undoes it. The key caps are also used by the hints of the
 * exercises.
 */
import { platform } from '../../core/platform.ts'
import { ShortcutKeyCaps } from '../../ui/keys/ShortcutKeyCaps.tsx'
import { formatShortcutForDisplay } from '../../ui/keys/shortcuts.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import type { DemoRating } from './keys.ts'

/** Returns a message that describes the rating, and names the key that removes it. */
export function cullingDemoRatingToast({ rating, color, tagged }: DemoRating) {
  // Gives the message a function that renders the caps, not a finished element.
  const keys = (shortcut: string) => () => <TutorialKeyCaps shortcut={shortcut} />
  if (rating !== undefined)
    return <Message id="onboarding.culling.ratePhotos.starRatingToast" values={{ rating, keys: keys('0') }} />
  if (color)
    return <Message id="onboarding.culling.ratePhotos.colorRatingToast" values={{ color, keys: keys('CmdOrCtrl+0') }} />
  // Reached when neither a rating nor a colour was set. The caller handles removals itself, so
  // tagged is true or false here.
  const action = tagged ? 'accepted' : 'rejected'
  return <Message id="onboarding.culling.ratePhotos.taggedOrRejectedToast" values={{ action, keys: keys('U') }} />
}

/** Shows a shortcut inside a message. */
export function TutorialKeyCaps({ shortcut }: { shortcut: string }) {
  const { t } = useTranslation()
  return (
    <ShortcutKeyCaps
      shortcuts={[formatShortcutForDisplay(shortcut, t, platform)]}
      className="size-7 w-auto min-w-7 border-0 bg-white/15 text-white dark:text-white"
    />
  )
}
