/*
 * Turns the rating fields of one image into a row of five stars on a bar in the label's colour,
 * followed by a badge for each tag. It keeps no state, so it follows whatever image the parent
 * passes. The same values are also put into words for assistive technology.
 */
import { Check, X } from 'lucide-react'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { StarIcon } from '../../ui/ratings/StarIcon.tsx'
import { demoColourLabelStyles } from './demoColourLabelStyles.ts'
import type { DemoImage } from './photographs.ts'

/** Shows the rating, colour and tag of a photograph. */
export function DemoImageMetadataBar({ image: { rating, color, tagged } }: { image: DemoImage }) {
  const { t } = useTranslation()
  // An image without a colour label uses the default look.
  const look = demoColourLabelStyles[color ?? 'default']
  // Fields that are not set leave undefined or false here, which is filtered out before joining.
  // With three stars, a red label and no tag, two parts remain. A tag of false is still described,
  // as rejected.
  const description = [
    rating && t({ id: 'onboarding.cullingDemo.metadata.stars', values: { rating } }),
    color && t({ id: 'onboarding.cullingDemo.metadata.color', values: { color } }),
    tagged !== undefined && t(`onboarding.cullingDemo.metadata.${tagged ? 'accepted' : 'rejected'}`),
  ]
  // A rating of 3 draws stars at positions 1 to 3 and dots at 4 and 5; no rating draws five dots.
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form
    <div
      role="group"
      aria-label={t('onboarding.cullingDemo.metadata.ariaLabel')}
      aria-description={description.filter(Boolean).join(', ')}
      className="flex items-center justify-center gap-2 py-2"
    >
      <div className={cn('flex h-7 w-32 items-center justify-evenly rounded-full px-2', look.background)}>
        {[1, 2, 3, 4, 5].map(star => (
          <span key={star} className="flex size-4 items-center justify-center">
            {star <= (rating ?? 0) ? (
              <StarIcon light={look.star === 'light'} size={14} />
            ) : (
              <span className={cn('size-1 rounded-full', look.dot)} />
            )}
          </span>
        ))}
      </div>
      <DemoTagBadge kind="rejected" isOn={tagged === false} />
      <DemoTagBadge kind="accepted" isOn={tagged === true} />
    </div>
  )
}

/**
 * The caller compares the tag strictly with true and false, so an untagged image leaves both
 * badges dim.
 */
function DemoTagBadge({ kind, isOn }: { kind: 'accepted' | 'rejected'; isOn: boolean }) {
  const Glyph = kind === 'accepted' ? Check : X
  const filled = kind === 'accepted' ? 'bg-tagged' : 'bg-rejected'
  return (
    <span
      className={cn(
        'flex size-7 items-center justify-center rounded-sm text-arcticFox',
        isOn ? filled : 'bg-white/10 text-robotFriend',
      )}
    >
      <Glyph size={16} strokeWidth={2.5} aria-hidden />
    </span>
  )
}
