import { useRef } from 'react'
import type { ButtonVariant } from '../../../ui/buttons/Button.tsx'
import { cn } from '../../../ui/cn.ts'
import type { Profile } from '../../profiles.ts'
import { NewStyleTourProvider, NewStyleTourStepOne } from './newStyleTour.tsx'
import { ProfilePreviewHeader } from './ProfilePreviewHeader.tsx'
import { ProfilePreviewImagesSection } from './ProfilePreviewImages.tsx'
import { ProfilesPreviewList } from './ProfilesPreviewList.tsx'

interface ProfilesPreviewLayoutProps {
  /** In the order in which the photographer browses them. */
  profiles: readonly Profile[]
  selectedProfileId: string
  onProfileChange: (profile: Profile) => void
  onUseProfileClick: (profile: Profile) => void
  useStyleButtonTheme?: ButtonVariant
  showTour?: boolean
  className?: string
}

/** Lists presets on the left and shows the chosen one on the right, before and after. */
export function ProfilesPreviewLayout({
  profiles,
  selectedProfileId,
  onProfileChange,
  onUseProfileClick,
  useStyleButtonTheme = 'primary',
  showTour = false,
  className,
}: ProfilesPreviewLayoutProps) {
  const selectedProfileRef = useRef<HTMLDivElement>(null)
  const index = profiles.findIndex(({ id }) => id === selectedProfileId)
  const selected = profiles[index]
  const goTo = (at: number) => onProfileChange(profiles.at(at % profiles.length)!)
  return (
    <NewStyleTourProvider showTour={showTour} selectedProfileId={selectedProfileId}>
      <div className={cn('relative flex h-full bg-caspar dark:bg-tui', className)}>
        <div className="relative flex w-[360px] shrink-0 flex-col">
          <ProfilesPreviewList
            profiles={profiles}
            selectedProfileId={selectedProfileId}
            onProfileChange={onProfileChange}
            selectedProfileRef={selectedProfileRef}
          />
          <PreviewListNotchIcon />
          <NewStyleTourStepOne selectedProfileRef={selectedProfileRef} />
        </div>
        {selected && (
          <main key={selected.id} className="min-w-0 grow animate-fade-in overflow-y-auto">
            <ProfilePreviewHeader
              profile={selected}
              onPrevProfileClick={() => goTo(index - 1)}
              onNextProfileClick={() => goTo(index + 1)}
              useStyleButtonTheme={useStyleButtonTheme}
              onUseProfileClick={onUseProfileClick}
            />
            <ProfilePreviewImagesSection profile={selected} />
          </main>
        )}
      </div>
    </NewStyleTourProvider>
  )
}

/** Points from the list to the chosen preset. */
const PreviewListNotchIcon = () => (
  <svg width="12" height="24" viewBox="0 0 12 24" aria-hidden="true" className="absolute top-[67px] left-[359px] z-1">
    <path d="M0 0l11 12L0 24" className="fill-arcticFox stroke-cinderBlock dark:fill-kahu dark:stroke-stealthBomber" />
  </svg>
)
