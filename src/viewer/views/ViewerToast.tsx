import { useEffect } from 'react'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { type SingleToast, useSingleToast, useSingleToastState } from '../../ui/toasts/singleToast.tsx'
import { type ToastText, viewerToastHandle } from '../viewerToast.ts'

interface Toast extends SingleToast {
  text: ToastText
}

/** Near the lower edge of the picture, one at a time. */
export function ViewerToast() {
  const { t } = useTranslation()
  const { showToast, clearToast } = useSingleToast()
  const toast = useSingleToastState() as Toast | null
  useEffect(() => {
    viewerToastHandle.showTextToast = (text, duration) => showToast({ text, duration } as Toast)
    viewerToastHandle.clearToast = clearToast
    return clearToast
  }, [showToast, clearToast])
  if (!toast) return null
  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-6 flex justify-center">
      <p
        role="status"
        data-testid="viewer-toast"
        className="rounded-[6px] bg-stealthBomber px-4 py-2 font-medium text-14 text-arcticFox shadow-tooltip transition-all duration-150 starting:translate-y-2 starting:opacity-20 dark:bg-kahu"
      >
        {t(toast.text as never)}
      </p>
    </div>
  )
}
