import { useTranslation } from '../locales/useTranslation.ts'
import { keepInStep } from './keepInStep.ts'

/** Laid over what is busy. All on screen pulse together. */
export function ProgressLoaderBorder() {
  const { t } = useTranslation()
  return (
    <span
      role="status"
      aria-live="polite"
      aria-busy="true"
      aria-label={t('common.loading')}
      onAnimationStart={keepInStep}
      className="ProgressLoaderBorder pointer-events-none absolute inset-0 animate-pulse rounded-[inherit] border-2 border-pukeko"
    />
  )
}
