/*
 * Draws what a preset's card says about it: small badges with tooltips and, in the full caption,
 * its name and author. `ProfileCardCaption` contains `ProfileMetaRow`, which in turn picks the
 * last badge by the preset's status and type. Everything is derived from the given profile, except
 * the photographer's first name, which comes from the store, and the language and time zone.
 */
import { useSelector } from 'react-redux'
import { selectUserFirstName } from '../../clients/signIn/select.ts'
import { cn } from '../../ui/cn.ts'
import { colours } from '../../ui/colours.ts'
import { contrastTextColour } from '../../ui/contrastTextColour.ts'
import { describeDate } from '../../ui/locales/dates.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'
import { profileBadges } from '../model/labels.ts'
import type { Profile } from '../profiles.ts'
import { PresetColourIcon } from './presetIcons.tsx'

interface ProfileMetaProps {
  profile: Profile
  /**
   * Passed down to the tooltip of each badge. `ProfileMetaRow` falls back to 'above' when it is
   * missing.
   */
  tooltipOrientation?: TooltipProps['orientation']
}

/**
 * Shows small badges: whether a preset can be used, colour or black and white, and its author or its training progress.
 */
export function ProfileMetaRow({
  profile,
  tooltipOrientation: orientation = 'above',
  className,
}: ProfileMetaProps & { className?: string }) {
  const { t } = useTranslation()
  // Only 'bw' gets the black and white tooltip. Any other value is described as colour.
  const { presetType } = profile
  return (
    <div className={cn('flex items-center gap-1 text-10', className)}>
      {profile.hasModel && (
        <Tooltip text={t('profiles.profileMeta.available.tooltip')} orientation={orientation}>
          <AvailabilityBadge />
        </Tooltip>
      )}
      <Tooltip
        text={t(
          presetType === 'bw' ? 'profiles.profileMeta.bwPreset.tooltip' : 'profiles.profileMeta.colourPreset.tooltip',
        )}
        orientation={orientation}
        contentContainerClassName="max-w-[20rem]"
      >
        <PresetColourIcon type={presetType} />
      </Tooltip>
      <ProfileBadge profile={profile} tooltipOrientation={orientation} />
    </div>
  )
}

/**
 * The tick is hidden from screen readers, so the meaning comes from the tooltip around it.
 */
const AvailabilityBadge = () => (
  <span className="flex size-[14px] items-center justify-center rounded-[1px] bg-connected text-white">
    <svg width="8" height="7" viewBox="0 0 8 7" fill="none" stroke="currentColor" strokeWidth="1.5" aria-hidden="true">
      <path d="m1 3.5 2 2L7 1" />
    </svg>
  </span>
)

/** Shows the author of a preset that can be used, and the progress of any other. */
function ProfileBadge({ profile, tooltipOrientation }: ProfileMetaProps) {
  const { status, type } = profile
  // `profileBadges` is keyed by statuses and types alike. A preset that is 'correcting' still
  // shows its type, like a complete one, while any other status shows itself, without a tooltip.
  if (status !== 'correcting' && status !== 'complete') return <ProfileBadgePill badge={profileBadges[status]} />
  return (
    <Tooltip
      text={<ProfileTypeBadgeTooltip profile={profile} />}
      orientation={tooltipOrientation}
      contentContainerClassName="max-w-[600px]"
    >
      <ProfileBadgePill badge={profileBadges[type]} />
    </Tooltip>
  )
}

/**
 * The type is taken from `profileBadges`, so a new entry there is accepted without a change here.
 */
function ProfileBadgePill({ badge: { label, colour } }: { badge: (typeof profileBadges)[keyof typeof profileBadges] }) {
  const { t } = useTranslation()
  // The text colour depends on this background. When `contrastTextColour` gives no name for it,
  // 'arcticFox' is used.
  const ground = colours[colour as keyof typeof colours]
  return (
    <span
      className="flex h-[14px] items-center whitespace-nowrap rounded-[1px] px-1 font-extrabold text-9 uppercase leading-none tracking-wideish"
      style={{ backgroundColor: ground, color: colours[contrastTextColour(ground) ?? 'arcticFox'] }}
    >
      {t(label as never)}
    </span>
  )
}

/** Since this date, corrections made in an editing program train a preset further. */
const CORRECTIONS_SINCE = Date.parse('2024-07-31')

function ProfileTypeBadgeTooltip({ profile }: { profile: Profile }) {
  // Stands before the early returns below, because hooks must run in the same order on every
  // render.
  const { locale, timeZone } = useTranslation()
  const { type, modelVersion, createdAt, updatedAt, imageCount, correctionCount } = profile
  // These two types have fixed texts. Only the remaining ones need the version, dates and counts.
  if (type === 'orvelle') return <Message id="profiles.profileMeta.typeBadge.core.tooltip" />
  if (type === 'artist') return <Message id="profiles.profileMeta.typeBadge.artist.tooltip" />
  // A first version doesn't count as updated even if it has a date, and the message then receives
  // the text 'null' instead of one. `pastLaunch` looks at the date alone, and an update at exactly
  // `CORRECTIONS_SINCE` still gives 'false'.
  const isUpdated = !!updatedAt && modelVersion > 1
  return (
    <Message
      id="profiles.profileMeta.typeBadge.personal.tooltip"
      values={{
        modelVersion,
        updatedAt: isUpdated ? describeDate(updatedAt, locale, timeZone) : 'null',
        createdAt: describeDate(createdAt, locale, timeZone),
        imageCount,
        correctionCount,
        pastLaunch: String(!!updatedAt && Date.parse(updatedAt) > CORRECTIONS_SINCE),
      }}
    />
  )
}

/** Returns the name of the preset's author. */
function useAuthorName({ author, artistName }: Profile): string | undefined {
  // Both hooks run even for presets by others, since a return between them would change the hook
  // order when the author changes.
  const firstName = useSelector(selectUserFirstName)
  const { t } = useTranslation()
  // May be undefined, and the caption then leaves out its whole author line.
  if (author !== 'user') return artistName
  // Capitalises the first letter and lowers all the rest, so 'ann-LEE' becomes 'Ann-lee'. A
  // missing or empty name gives the translated word for "you", which also keeps `firstName[0]`
  // from being undefined.
  return firstName ? firstName[0]!.toUpperCase() + firstName.slice(1).toLowerCase() : t('profiles.preset.you')
}

/** Shows the badges, name and author of a preset. */
export function ProfileCardCaption({ profile: preset, tooltipOrientation }: ProfileMetaProps) {
  // Only the photographer's own name is marked with `data-private` below. The name of an artist is
  // not.
  const author = useAuthorName(preset)
  return (
    <div className="flex min-w-0 flex-col gap-1 text-left">
      <ProfileMetaRow profile={preset} tooltipOrientation={tooltipOrientation} />
      <span className="truncate font-medium text-14">{preset.name}</span>
      {author && (
        <span className="truncate text-12 text-gumboot dark:text-robotFriend">
          <Message id="profiles.preset.by" />{' '}
          <span {...(preset.author === 'user' && { 'data-private': '' })}>{author}</span>
        </span>
      )}
    </div>
  )
}
