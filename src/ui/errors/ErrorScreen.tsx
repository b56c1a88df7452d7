/*
 * Fills the window with a title, an explanation and two buttons when the page cannot go on. Each
 * text and action can be replaced by a prop; without one, the translations and the host's actions
 * for contacting support and restarting are used. Showing the screen also sends one analytics
 * event through the host, except in development.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import type { AnalyticsTopic } from '../../core/analyticsTopics.ts'
import { Button } from '../buttons/Button.tsx'
import { useUiHost } from '../host.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import handPhoto from '../pictures/hand-photo.svg'

interface ErrorScreenProps {
  /**
   * Goes into the default explanation and the default event, where false or an empty code is sent
   * as null. A caller that passes its own `explainer` and `analyticsEvent` must include the code
   * itself.
   */
  errorCode?: string | false
  title?: ReactNode
  explainer?: ReactNode
  primaryActionMessage?: ReactNode
  primaryAction?: () => void
  secondaryActionMessage?: ReactNode
  secondaryAction?: () => void
  /** An event that is sent once. */
  analyticsEvent?: { topic: AnalyticsTopic; data: object }
  /**
   * Also moves the upper edge of the screen from 35 pixels down to the top of the window.
   */
  skipImage?: boolean
  /** Places the primary button on the left. */
  primaryFirst?: boolean
  testId?: string
}

/** Covers the window when the page cannot go on. */
export function ErrorScreen({
  errorCode = false,
  title,
  explainer,
  primaryActionMessage,
  primaryAction,
  secondaryActionMessage,
  secondaryAction,
  analyticsEvent = { topic: 'error_page_shown', data: { error_code: errorCode || null } },
  skipImage = false,
  primaryFirst,
  testId = 'error-page',
}: ErrorScreenProps) {
  const { t } = useTranslation()
  const { contactSupport, restartApp, trackEvent } = useUiHost()
  // The default event is a new object on each render. As a dependency of the effect it would be
  // sent again each time, so the effect reads it through an effect event instead.
  const report = useEffectEvent(() => trackEvent(analyticsEvent.topic, analyticsEvent.data))
  useEffect(() => {
    if (!import.meta.env.DEV) report()
  }, [])

  // Built once and placed before or after the secondary button, so `primaryFirst` changes the
  // order and nothing else.
  const primary = (
    <Button autoFocus onClick={primaryAction ?? contactSupport} disablePadding>
      {primaryActionMessage ?? t('errors.errorPage.contactSupport')}
    </Button>
  )
  return (
    <div
      data-testid={testId}
      className="fixed inset-x-0 bottom-0 overflow-y-auto bg-white text-gumboot dark:bg-tui dark:text-arcticFox"
      style={{ top: skipImage ? 0 : 35 }}
    >
      <div className="flex min-h-full flex-col items-center justify-center px-8 py-12">
        <h1 className="font-light text-38">{title ?? t('errors.errorPage.title')}</h1>
        <div className="mt-4 max-w-[650px] text-center font-medium text-14 leading-5">
          {explainer ?? t({ id: 'errors.errorPage.body', values: { errorCode } })}
        </div>
        <div className="mt-7 flex w-full justify-center gap-5 *:w-full *:max-w-64">
          {primaryFirst && primary}
          <Button variant="secondary" onClick={secondaryAction ?? restartApp} disablePadding>
            {secondaryActionMessage ?? t('errors.errorPage.refreshTessary')}
          </Button>
          {!primaryFirst && primary}
        </div>
        {!skipImage && <img src={handPhoto} alt="" className="pointer-events-none mt-14" />}
      </div>
    </div>
  )
}
