/*
 * Lays out a preset's sample photographs as rows of sliders that compare before and after. The
 * addresses become pairs, each pair is measured by decoding an image, and the rows are computed
 * once all pairs are measured. Until then a spinner is shown. The section also reports once that
 * the page was shown.
 */
import { useEffect, useMemo, useState } from 'react'
import { track } from '../../../analytics/events/track.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { LateSpinner } from '../../../ui/progress/LateSpinner.tsx'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { usePreviewUrls } from '../../covers.ts'
import { type MeasuredPair, type PreviewPair, pairsOf, previewRows, rowLayout } from '../../model/previewRows.ts'
import type { Profile } from '../../profiles.ts'
import { BeforeAfterSlider } from '../BeforeAfterSlider.tsx'

/** Shows sample photographs before and after a preset. */
export function ProfilePreviewImagesSection({ profile }: { profile: Profile }) {
  const urls = usePreviewUrls(profile)
  // The memo keeps the same array between renders. A new one each time would make the effect in
  // ProfilePreviewImages measure everything again.
  const pairs = useMemo(() => urls && pairsOf(urls), [urls])
  useRunOnce(() => {
    const { slug = null, artistName = null, author, name } = profile
    track('style_preview_page_shown', {
      preset_slug: slug,
      preset_artist: artistName,
      preset_author: author,
      preset_name: name,
    })
  })
  // Undefined pairs are still awaited and go on to the spinner; an empty list means that there are
  // none.
  if (pairs && !pairs.length)
    return profile.author === 'user' ? (
      <h2 className="px-10 text-19 italic">
        <Message id="profiles.preview.personalStyles.noPreviewsMessage" />
      </h2>
    ) : null
  return <ProfilePreviewImages pairs={pairs ?? []} />
}

function ProfilePreviewImages({ pairs }: { pairs: readonly PreviewPair[] }) {
  const { t } = useTranslation()
  // Empty also means not measured yet. When the pairs change, the former rows stay until the new
  // measurements arrive.
  const [measured, setMeasured] = useState<MeasuredPair[]>([])
  useEffect(() => {
    // Cleared when the pairs change or the component goes away, so that a slow measurement cannot
    // overwrite a newer one.
    let isShown = true
    void Promise.all(pairs.map(measure)).then(all => isShown && setMeasured(all))
    return () => {
      isShown = false
    }
  }, [pairs])
  if (!measured.length)
    return (
      <div data-testid="profile-preview-images-loading" className="h-60">
        <LateSpinner />
      </div>
    )
  return (
    <div className="mx-auto max-w-[1500px] px-[31px] pb-[31px]">
      {previewRows(measured).map(row => {
        // Both results are relative to the row's width. A height of 0.5 gives an aspect ratio of
        // 2, and a width of 0.6 becomes 60%, so the row has its size before the sliders load their
        // images.
        const { height, widths } = rowLayout(row.map(({ ratio }) => ratio))
        return (
          <div key={row[0]!.before} className="flex" style={{ aspectRatio: 1 / height }}>
            {row.map(({ before, after, ratio }, at) => (
              <div key={before} data-ratio={ratio} className="p-[9px]" style={{ width: `${widths[at]! * 100}%` }}>
                <BeforeAfterSlider
                  beforeImageUrl={before}
                  afterImageUrl={after ?? before}
                  label={t('newProfileBanner.heavyLarge.versionLabel.original')}
                />
              </div>
            ))}
          </div>
        )
      })}
    </div>
  )
}

/**
 * Never rejects on a failed decode, so one unreadable image cannot hold up the whole Promise.all.
 */
async function measure(pair: PreviewPair): Promise<MeasuredPair> {
  const image = Object.assign(new Image(), { src: pair.after ?? '' })
  const isRead = await image.decode().then(
    () => true,
    () => false,
  )
  // A square counts as portrait: 1000 by 1000 and 800 by 1200 both do, 1200 by 800 does not. An
  // image that cannot be decoded counts as landscape.
  return { ...pair, ratio: isRead && image.naturalWidth <= image.naturalHeight ? 'portrait' : 'landscape' }
}
