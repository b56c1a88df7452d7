/*
 * Shows a row of tabs, the picture of the selected feature above it and its summary below. A click
 * stores the feature and reports it; the picture area then fades the old carousel out before the
 * new one fades in, while the summary changes at once. The carousel is keyed by feature, so each
 * one starts with its own first picture and its own timer.
 */
import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { useEffect, useId, useState } from 'react'
import { track } from '../../analytics/events/track.ts'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { FeaturePreviewImage, featureSummaries, PreviewPills } from './FeatureSummaryPreviews.tsx'

/** Introduces other features besides culling, with pictures. */
export function FeatureSummaryTabs({ className }: { className?: string }) {
  const { t } = useTranslation()
  const id = useId()
  // The state holds the entry itself, not its index. The assertion relies on the list of features
  // never being empty.
  const [selected, setSelected] = useState(featureSummaries[0]!)
  return (
    <div className={cn('flex flex-col items-center gap-6', className)}>
      <div className="aspect-3/2 w-full">
        <AnimatePresence mode="wait" initial={false}>
          <m.div
            key={selected.key}
            initial={{ opacity: 0 }}
            animate={{ opacity: 1 }}
            exit={{ opacity: 0 }}
            transition={{ duration: 0.2 }}
          >
            <PreviewCarousel feature={selected} />
          </m.div>
        </AnimatePresence>
      </div>
      <div role="tablist" className="flex flex-wrap justify-center gap-2">
        {featureSummaries.map(feature => {
          // Compared by key, the same value that identifies the tab and the animated picture.
          const isSelected = feature.key === selected.key
          return (
            <button
              key={feature.key}
              type="button"
              role="tab"
              aria-selected={isSelected}
              aria-controls={id}
              onClick={() => {
                setSelected(feature)
                // Sent for each click, including one on the tab that is already selected.
                track('onboarding_advanced_features_tab_clicked', { feature: feature.key })
              }}
              className={cn(
                'h-9 rounded-full border border-pukeko px-4 font-semibold text-13 transition-colors',
                isSelected
                  ? 'bg-pukeko text-white'
                  : 'text-pukeko hover:bg-puweto dark:text-piwakawaka dark:hover:bg-kahu',
              )}
            >
              {t(feature.labelId)}
            </button>
          )
        })}
      </div>
      <section
        id={id}
        aria-label={t('onboarding.advanced.featuresSummary.ariaLabel')}
        className="min-h-12 text-center text-16 leading-normal"
      >
        <Message id={selected.summaryId} />
      </section>
    </div>
  )
}

/**
 * How long a picture stays before the next one, in milliseconds.
 */
const EACH_MS = 3000

function PreviewCarousel({
  feature: { key, labelId, images, overlay },
}: {
  feature: (typeof featureSummaries)[number]
}) {
  const { t } = useTranslation()
  // Starts at 0 for each feature because the key above remounts the carousel. If the instance were
  // kept, index 2 from the three close-ups would point past the end of a list with one picture.
  const [shown, setShown] = useState(0)
  useEffect(() => {
    // A single picture needs no timer.
    if (images.length < 2) return
    // The remainder wraps round: with three pictures, index 2 is followed by (2 + 1) % 3 = 0. The
    // updater form lets the interval run on without being restarted for each picture.
    const timer = setInterval(() => setShown(index => (index + 1) % images.length), EACH_MS)
    return () => clearInterval(timer)
  }, [images])
  // The close-ups differ from each other, so their text carries a number counted from 1: index 0
  // is announced as 1. The other features use their tab label.
  const alt =
    key === 'closeUps'
      ? t({ id: 'onboarding.advanced.featuresSummary.closeUps.previewAlt', values: { number: shown + 1 } })
      : t(labelId)
  return (
    <FeaturePreviewImage
      image={images[shown]!}
      alt={alt as string}
      overlay={overlay && <PreviewPills {...overlay} />}
    />
  )
}
