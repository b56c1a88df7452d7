/*
 * Offers photographers their first preset, in a large banner with a sample comparison or a small
 * one with text alone. A separate hook decides from the training state and the store whether the
 * offer fits; the banners do not check it themselves. Both share a card and a button, and the
 * button hands its variant back to the caller's callback.
 */
import { type ReactNode, useEffect } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import rainbow from '../../ui/pictures/rainbow-bg.webp'
import { useCoverUrls } from '../covers.ts'
import { selectCachedProfiles } from '../profiles.ts'
import { useApcStatus, useTraining } from '../training.ts'
import { BeforeAfterSlider } from './BeforeAfterSlider.tsx'

/** Whether to offer a first preset: the photographer has never made one, and has Lightroom Classic to learn from. */
export function useShouldShowNewProfileBanner(): boolean {
  const canTrain = !!useTraining()
  // A preset that is being made right now hides the offer, even while the store still says that
  // none was ever created.
  const isMaking = useApcStatus() === 'progress'
  // Compares with 'no' exactly, so any other value keeps the banner hidden.
  const isNew = useSelector(({ profiles }: RootState) => profiles.hasEverCreatedPersonalProfile === 'no')
  // An entry without a version does not count as installed.
  const hasCatalogs = useSelector(
    ({ thirdParty }: RootState) => !!thirdParty.installedPhotoApplicationsAndVersions.lightroomClassic?.version,
  )
  return canTrain && !isMaking && isNew && hasCatalogs
}

interface NewProfileBannerProps {
  /**
   * Receives "heavy_large" or "heavy_small", which tells the caller the banner that was clicked.
   */
  onClickCreatePreset: (variant: string) => void
  onMount?: () => void
}

/** Shows a sample photograph that was developed with a preset. */
export function NewProfileBannerLarge({ onClickCreatePreset, onMount }: NewProfileBannerProps) {
  // Runs after mounting and again whenever the callback's identity changes. Pass a stable function
  // if it must run once.
  useEffect(() => onMount?.(), [onMount])
  return (
    <BannerCard>
      <SamplePhotograph />
      <div className="flex flex-col gap-5 p-6">
        <h3 className="text-center font-light text-22">
          <Message id="newProfileBanner.heavyLarge.title" />
        </h3>
        <CreatePresetButton variant="heavy_large" isLarge onClickCreatePreset={onClickCreatePreset} />
      </div>
    </BannerCard>
  )
}

export function NewProfileBannerSmall({ onClickCreatePreset, onMount }: NewProfileBannerProps) {
  useEffect(() => onMount?.(), [onMount])
  return (
    <BannerCard>
      <div className="flex flex-col gap-3 p-4">
        <h3 className="text-center font-semibold text-14">
          <Message id="newProfileBanner.heavySmall.title" />
        </h3>
        <CreatePresetButton variant="heavy_small" onClickCreatePreset={onClickCreatePreset} />
      </div>
    </BannerCard>
  )
}

/**
 * The first background layer is painted on top, so the half-transparent gradient darkens the
 * picture behind the light text.
 */
const BannerCard = ({ children }: { children: ReactNode }) => (
  <section
    className="overflow-hidden rounded-3 bg-center bg-cover bg-tui text-arcticFox"
    style={{ backgroundImage: `linear-gradient(rgb(29 22 36 / 55%), rgb(29 22 36 / 55%)), url("${rainbow}")` }}
  >
    {children}
  </section>
)

interface CreatePresetButtonProps {
  variant: string
  isLarge?: boolean
  onClickCreatePreset: (variant: string) => void
}

export const CreatePresetButton = ({ variant, isLarge = false, onClickCreatePreset }: CreatePresetButtonProps) => (
  <Button
    variant="edit-primary"
    disablePadding
    uppercase={false}
    onClick={() => onClickCreatePreset(variant)}
    className={cn('w-full tracking-[1px]', isLarge ? 'h-12 text-14' : 'h-9')}
  >
    <Message id="newProfileBanner.createButton" />
  </Button>
)

/** Shows the sample of the first preset that is not the photographer's own, or nothing without one. */
function SamplePhotograph() {
  const sample = useSelector((state: RootState) => selectCachedProfiles(state).find(({ author }) => author !== 'user'))
  // Hooks must run on each render, so the call is made without a sample too, with false as its
  // second argument. An undefined result becomes an empty list, which leaves both names undefined.
  const [before, after] = useCoverUrls(sample ?? { id: '' }, !!sample) ?? []
  // A comparison needs both pictures. With a single URL, "after" is undefined and the banner shows
  // just its title and button.
  if (!before || !after) return null
  return (
    <div className="relative h-[166px]">
      <BeforeAfterSlider beforeImageUrl={before} afterImageUrl={after} startOffset={37} />
      <VersionLabel variant="original" />
      <VersionLabel variant="edited" />
    </div>
  )
}

/**
 * Ignores the pointer, so the slider beneath can still be dragged where a label covers it.
 */
const VersionLabel = ({ variant }: { variant: 'original' | 'edited' }) => (
  <span
    className={cn(
      'pointer-events-none absolute bottom-2 rounded-[1px] px-1 py-px font-semibold text-9 text-white',
      variant === 'original' ? 'left-2 bg-black/50' : 'right-2 bg-takahe',
    )}
  >
    <Message id={`newProfileBanner.heavyLarge.versionLabel.${variant}`} />
  </span>
)
