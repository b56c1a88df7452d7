/*
 * Covers the window with a welcome screen in prototype builds until the user dismisses it. The
 * gate decides whether the screen is mounted and remembers the dismissal; the screen itself
 * reports being shown and dismissed and calls back to the gate. Nothing is saved, so the next
 * start shows it again.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { isAppRoute } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { useCoversPhotographs } from '../../ui/layout/covering.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import { isPrototypeBuild, openPrototypeChangelog } from './prototype.ts'

/** Shows the splash screen each time a prototype starts, after signing in. */
export function PrototypeSplashGate() {
  const [isDismissed, setDismissed] = useState(false)
  const isInApp = isAppRoute(useSelector(selectRoute))
  // Comes after the hooks, which have to run in every render. Outside the application's routes the
  // screen is not mounted, so it is not counted as shown while the user signs in.
  if (!isPrototypeBuild() || isDismissed || !isInApp) return null
  return <PrototypeSplash onDismiss={() => setDismissed(true)} />
}

function PrototypeSplash({ onDismiss }: { onDismiss: () => void }) {
  const { t } = useTranslation()
  useCoversPhotographs()
  // Belongs here and not in the gate, which also renders when there is nothing to show.
  useRunOnce(() => track('prototype_splash_shown', {}))
  // Shared by the button and the Enter key, so both report the dismissal. The event goes first,
  // because the callback unmounts this screen.
  const dismiss = () => {
    track('prototype_splash_dismissed', {})
    onDismiss()
  }
  useEnterKey(dismiss)
  return (
    <section
      role="dialog"
      aria-modal="true"
      aria-label={t('prototypes.splash.title')}
      className="fixed inset-x-0 top-(--title-bar-height) bottom-0 z-[950] flex flex-col items-center overflow-y-auto bg-white px-8 dark:bg-tui"
    >
      <div className="my-auto flex max-w-[680px] flex-col items-center gap-6 py-8 text-center text-16 leading-relaxed">
        <h1 className="text-balance font-light text-38 leading-tight">{t('prototypes.splash.title')}</h1>
        <p>
          <Message
            id="prototypes.splash.description"
            values={{
              // Opens the news without calling dismiss, so no dismissal is reported for it.
              link: text => (
                <LinkButton data-closes-dialog onClick={() => openPrototypeChangelog('splash')}>
                  {text}
                </LinkButton>
              ),
            }}
          />
        </p>
        <p>
          <Message id="prototypes.splash.feedbackPrompt" />
        </p>
        <Button autoFocus onClick={dismiss}>
          <Message id="prototypes.splash.button" />
        </Button>
      </div>
    </section>
  )
}
