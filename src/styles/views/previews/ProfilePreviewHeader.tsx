/*
 * Renders the head of a preset's preview page: title, details, the button that uses the preset and
 * the arrows to its neighbours. The author decides the layout. The user's own preset gets a title
 * that can be edited and, where training is available, a bar of tabs; any other gets a picture, a
 * description and social links. Using a preset and stepping to another are left to the parent's
 * callbacks, while renaming, opening a tab and opening a link are started here. Being offline
 * disables the tabs that lead away and changes what the use button says.
 */
import { ChevronLeft, ChevronRight, Eye } from 'lucide-react'
import type { ReactNode } from 'react'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import { Button, type ButtonVariant } from '../../../ui/buttons/Button.tsx'
import { useUiHost } from '../../../ui/host.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { authorPictureUrl } from '../../covers.ts'
import { openProfileModification } from '../../previews.ts'
import { type Profile, styleQueries } from '../../profiles.ts'
import { useTraining } from '../../training.ts'
import {
  AddImagesIcon,
  ContextBarTab,
  ContextBarTabs,
  EditableStyleName,
  ReviewImagesIcon,
  TabIconLabel,
} from '../contextBar.tsx'
import { ProfileMetaRow } from '../ProfileMeta.tsx'
import { NewStyleTourStepFour, NewStyleTourStepThree, NewStyleTourStepTwo } from './newStyleTour.tsx'

interface ProfilePreviewHeaderProps {
  profile: Profile
  onPrevProfileClick: () => void
  onNextProfileClick: () => void
  /**
   * A plain value despite its prefix, not a hook. It becomes the variant of the use button.
   */
  useStyleButtonTheme: ButtonVariant
  onUseProfileClick: (profile: Profile) => void
}

/** Shows who made a preset and offers its actions. */
export function ProfilePreviewHeader({
  profile,
  onPrevProfileClick,
  onNextProfileClick,
  useStyleButtonTheme,
  onUseProfileClick,
}: ProfilePreviewHeaderProps) {
  const { t } = useTranslation()
  // The default replaces only undefined, so that the title's message gets a string for an artist
  // without a name.
  const { author, name, artistName = '', description } = profile
  // The single test on which the differences in layout below depend.
  const isPersonal = author === 'user'
  // The trigger of an RTK Query mutation settles with a result object even on failure, so the
  // title's handler can drop the promise without an unhandled rejection.
  const [rename] = styleQueries.endpoints.updateProfile.useMutation()
  // The arrows are placed absolutely in the top right corner and take no room in the row. The
  // right padding of the title keeps a long name from running under them.
  return (
    <header>
      {isPersonal && <PersonalContextBar profile={profile} />}
      <div className="relative flex gap-10 px-10 pt-10 pb-6">
        {!isPersonal && (
          <div
            className="hidden size-[225px] shrink-0 rounded-full bg-ballBearing bg-center bg-cover lg:block dark:bg-kahu"
            style={{ backgroundImage: `url("${authorPictureUrl(profile.id)}")` }}
          />
        )}
        <div className="flex min-w-0 grow flex-col items-start gap-4">
          <h1 className="w-full min-w-0 pr-24 font-light text-38 leading-tight">
            {isPersonal ? (
              <EditableStyleName
                value={name}
                onChange={changed => void rename({ id: profile.id, name: changed })}
                offlineTooltipText={t('profiles.previewHeader.rename.offline.tooltip')}
              />
            ) : (
              <Message id="profiles.previewHeader.author.artist" values={{ profileName: name, artistName }} />
            )}
          </h1>
          <ProfileMetaRow profile={profile} />
          {profile.keepsWhiteBalance && (
            <p className="max-w-[640px] text-12 leading-5">
              <Message id="profiles.previewHeader.keepsWhiteBalance" />
            </p>
          )}
          {!isPersonal && description && <p className="max-w-[640px] text-12 leading-5">{description}</p>}
          <div className="mt-2 flex flex-wrap items-center gap-6">
            <UseProfileButton profile={profile} variant={useStyleButtonTheme} onClick={onUseProfileClick} />
            {!isPersonal && <StyleSocialLinks profile={profile} />}
          </div>
        </div>
        <div className="absolute top-10 right-10 flex gap-2">
          <PreviewNavButton direction="left" onClick={onPrevProfileClick} />
          <PreviewNavButton direction="right" onClick={onNextProfileClick} />
        </div>
      </div>
    </header>
  )
}

/**
 * Shows where the user can go from the preview of their own preset. It renders nothing when
 * useTraining gives a falsy value.
 */
function PersonalContextBar({ profile }: { profile: Profile }) {
  const { t } = useTranslation()
  const isOffline = useIsOffline()
  // One name drives the label, the tooltip, the test id and the page that opens. A new tab
  // therefore needs its messages under the same name. The cast on the tooltip's id silences the
  // compiler, so a missing message would not be noticed here.
  const tab = (name: 'add' | 'review' | 'preview', icon: ReactNode) => {
    // The preview tab stands for the page already shown: it is active, has no click handler and
    // stays enabled offline.
    const isHere = name === 'preview'
    // Offline, 'add' gets the id ending in `add.tooltip.offline`, while 'preview' keeps
    // `preview.tooltip` because it still works.
    const tooltip = isHere || !isOffline ? 'tooltip' : 'tooltip.offline'
    return (
      <ContextBarTab
        label={<TabIconLabel icon={icon} label={t(`profiles.preview.contextBar.tabs.${name}`)} />}
        isActive={isHere}
        disabled={!isHere && isOffline}
        onClick={isHere ? undefined : () => openProfileModification(profile, `style_preview_${name}`, name)}
        tooltipProps={{
          text: t(`profiles.preview.contextBar.tabs.${name}.${tooltip}` as PlainMessageId),
          orientation: 'right',
        }}
        buttonTestId={`style-preview-tab-${name}`}
      />
    )
  }
  // The exit comes after the other hooks, so each render calls the same hooks in the same order.
  // Moving it above them would break that.
  if (!useTraining()) return null
  return (
    <div className="flex h-[78px] border-cinderBlock border-b px-10 dark:border-white/10">
      <ContextBarTabs>
        <div className="relative">
          {tab('add', <AddImagesIcon />)}
          <NewStyleTourStepFour />
        </div>
        <div className="relative">
          {tab('review', <ReviewImagesIcon />)}
          <NewStyleTourStepThree />
        </div>
        {tab('preview', <Eye size={20} strokeWidth={1.25} aria-hidden />)}
      </ContextBarTabs>
    </div>
  )
}

interface UseProfileButtonProps {
  profile: Profile
  variant: ButtonVariant
  onClick: (profile: Profile) => void
}

/**
 * There are three cases. A downloaded preset gives an enabled button that says 'use', online or
 * not. One that is not downloaded disables the button: online it says 'downloading', offline it
 * says 'use' again and the tooltip gives the explanation, since no download can be going on.
 */
function UseProfileButton({ profile, variant, onClick }: UseProfileButtonProps) {
  const isOffline = useIsOffline()
  // A missing flag counts as not downloaded.
  const isReady = !!profile.modelIsDownloaded
  return (
    <div className="relative">
      <Tooltip
        text={<Message id="profiles.previewHeader.button.use.offlineTooltip" />}
        disabled={!isOffline || isReady}
        orientation="left"
        transitionDelayClass="delay-0"
      >
        <Button
          variant={variant}
          minWidth="250px"
          disabled={!isReady}
          data-testid="use-this-preset"
          onClick={() => onClick(profile)}
        >
          <Message id={`profiles.previewHeader.button.${isReady || isOffline ? 'use' : 'downloading'}`} />
        </Button>
      </Tooltip>
      <NewStyleTourStepTwo />
    </div>
  )
}

/**
 * The keys are the fields read from `socialLinks`, and their order is the order of the links on
 * the page. The names are shown as they are, without translation.
 */
const socialSites = { facebook: 'Facebook', tiktok: 'TikTok', instagram: 'Instagram', youtube: 'YouTube', web: 'Web' }

/** Links to the artist's web pages. */
function StyleSocialLinks({ profile: { socialLinks } }: { profile: Profile }) {
  const { openLink } = useUiHost()
  // A site without an address yields a falsy value, for which React draws no link.
  return (
    <div className="flex gap-4">
      {Object.entries(socialSites).map(([site, name]) => {
        // Object.entries widens the keys to string, so the cast restores them for the lookup.
        const href = socialLinks[site as keyof typeof socialLinks]
        return (
          href && (
            <a
              key={site}
              href={href}
              onClick={event => {
                // Without this, the browser would also follow the address itself, in the window
                // that shows the app.
                event.preventDefault()
                openLink(href)
              }}
              className="cursor-default font-semibold text-12 underline hover:opacity-60"
            >
              {name}
            </a>
          )
        )
      })}
    </div>
  )
}

interface PreviewNavButtonProps {
  direction: 'left' | 'right'
  onClick: () => void
}

/**
 * The direction picks only the icon, the label and the test id. Which preset comes next is up to
 * the handler, so the two must be passed in matching pairs.
 */
function PreviewNavButton({ direction, onClick }: PreviewNavButtonProps) {
  const { t } = useTranslation()
  const Icon = direction === 'left' ? ChevronLeft : ChevronRight
  return (
    <button
      type="button"
      data-testid={`preview-nav-${direction}`}
      aria-label={t(direction === 'left' ? 'profiles.previews.previous' : 'profiles.previews.next')}
      onClick={onClick}
      className="flex size-8 items-center justify-center rounded-sm border border-cinderBlock hover:border-robotFriend dark:border-white/20 dark:hover:border-arcticFox"
    >
      <Icon size={16} strokeWidth={1.5} aria-hidden />
    </button>
  )
}
