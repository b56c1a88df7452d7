import { CirclePlus } from 'lucide-react'
import { type ReactNode, type Ref, type RefObject, useCallback, useEffect, useId, useRef } from 'react'
import { track } from '../../../analytics/events/track.ts'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import type { Profile } from '../../profiles.ts'
import { startStyleCreation, useTraining } from '../../training.ts'
import { NewProfileBannerSmall, useShouldShowNewProfileBanner } from '../banners.tsx'
import { ProfilesSectionHeader } from '../ProfilesSectionHeader.tsx'
import { ShipPresetCardWithCover } from '../ShipPresetRows.tsx'

interface ProfilesPreviewListProps {
  profiles: readonly Profile[]
  selectedProfileId: string
  onProfileChange: (profile: Profile) => void
  selectedProfileRef: RefObject<HTMLDivElement | null>
}

export function ProfilesPreviewList({ profiles, selectedProfileRef, ...list }: ProfilesPreviewListProps) {
  const { t } = useTranslation()
  const { selectedProfileId } = list
  const scroller = useRef<HTMLElement>(null)
  const isFirst = profiles[0]?.id === selectedProfileId
  useEffect(() => {
    const card = selectedProfileRef.current
    if (!selectedProfileId || !card) return
    if (isFirst)
      scroller.current!.scrollTo({ top: 0, behavior: 'smooth' }) // shows the heading above it, too
    else card.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [selectedProfileId, selectedProfileRef, isFirst])

  const group = (author: Profile['author']) => ({
    ...list,
    profiles: profiles.filter(profile => profile.author === author),
    selectedProfileRef,
  })
  return (
    <nav
      ref={scroller}
      aria-label={t('profiles.presetsList.ariaLabel')}
      className="show-scrollbar-on-hover min-h-0 grow overflow-y-auto border-cinderBlock border-r bg-arcticFox dark:border-stealthBomber dark:bg-kahu"
    >
      <ProfileGroupSection {...group('user')} section="userStyles" footer={<CreationOffer />} />
      <ProfileGroupSection {...group('orvelle')} section="coreStyles" />
      <ProfileGroupSection {...group('artist')} section="artistStyles" />
    </nav>
  )
}

interface ProfileGroupSectionProps extends Omit<ProfilesPreviewListProps, 'selectedProfileRef'> {
  section: 'userStyles' | 'coreStyles' | 'artistStyles'
  footer?: ReactNode
  selectedProfileRef: Ref<HTMLDivElement>
}

function ProfileGroupSection({
  profiles,
  selectedProfileId,
  onProfileChange,
  section,
  footer,
  selectedProfileRef,
}: ProfileGroupSectionProps) {
  const headingId = useId()
  if (!profiles.length && !footer) return null
  return (
    <section className="flex flex-col gap-2 border-cinderBlock border-b p-5 last:border-0 dark:border-white/10">
      <div className="mb-2">
        <ProfilesSectionHeader id={headingId} section={section} />
      </div>
      {profiles.length > 0 && (
        <div role="listbox" aria-labelledby={headingId} className="flex flex-col gap-2">
          {profiles.map(profile => {
            const isSelected = profile.id === selectedProfileId
            return (
              <ShipPresetCardWithCover
                key={profile.id}
                ref={isSelected ? selectedProfileRef : undefined}
                profile={profile}
                name="edit-form"
                checked={isSelected}
                onChange={() => onProfileChange(profile)}
                offlineSelectable
                tooltipOrientation="right"
              />
            )
          })}
        </div>
      )}
      {footer}
    </section>
  )
}

/** Offers to make a new preset. */
function CreationOffer() {
  const hasBanner = useShouldShowNewProfileBanner()
  const hideModal = useHideModal()
  const tellDisplay = useCallback(() => track('new_profile_banner_display', { variant: 'heavy_small' }), [])
  if (!useTraining()) return null
  if (!hasBanner) return <NewProfileButton />
  return (
    <NewProfileBannerSmall
      onMount={tellDisplay}
      onClickCreatePreset={variant => {
        track('new_profile_banner_create_clicked', { variant })
        startStyleCreation({ trigger: 'profile_preview_cta' })
        hideModal()
      }}
    />
  )
}

function NewProfileButton() {
  const { t } = useTranslation()
  const isOffline = useIsOffline()
  return (
    <Tooltip
      text={t(`profiles.previewList.newProfileButton.${isOffline ? 'offlineTooltip' : 'tooltip'}`)}
      orientation="right"
    >
      <button
        type="button"
        disabled={isOffline}
        onClick={() => {
          startStyleCreation({ trigger: 'ship_modal_cta' })
          track('preview_create_new_style', { button_highlight: false })
        }}
        className="flex h-12 w-full items-center justify-center gap-2 rounded-3 border border-cinderBlock font-semibold text-12 hover:border-robotFriend disabled:opacity-10 dark:border-white/10 dark:hover:border-tyranus"
      >
        <CirclePlus size={19} strokeWidth={1.25} aria-hidden />
        {t('ship.shipModal.edit.form.createProfileLink')}
      </button>
    </Tooltip>
  )
}
