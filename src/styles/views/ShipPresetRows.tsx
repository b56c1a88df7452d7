/*
 * Draws presets as selectable rows: checkbox rows for lists with several choices and radio rows
 * for lists with one. Both kinds pass their properties to one shared row, which holds the hidden
 * input, the border and the cover, and add their own mark of selection and the caption. The
 * variants with a cover first look up the pictures and the network state with a hook, then spread
 * the result over the plain variants. The choice itself lives with the caller, so a row shows what
 * it is given and reports changes through callbacks.
 */
import { Eye } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { useIsOffline } from '../../clients/cloud/useIsOffline.ts'
import { cn } from '../../ui/cn.ts'
import { CheckboxBox } from '../../ui/forms/Checkbox.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import placeholderCover from '../../ui/pictures/profile-bg-placeholder.svg'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'
import { useCoverUrls } from '../covers.ts'
import type { Profile } from '../profiles.ts'
import { ProfileCardCaption } from './ProfileMeta.tsx'

interface PresetRowProps {
  profile: Profile
  /** The name that the inputs of one group share. */
  name: string
  /**
   * The caller's choice. A row that is offline and unavailable is drawn unchecked even when this
   * is true, so the choice shows again once the preset is available.
   */
  checked: boolean
  /**
   * Gets no event and no new value, so the caller works out the next selection itself.
   */
  onChange: () => void
  /** A picture to show in place of the preset's own cover. */
  imageUrl?: string
  /** Whether a click on the cover opens the preset's previews. */
  withPreviewLink?: boolean
  /**
   * Reaches the cover's button only if previews are asked for, the preset has a model and the row
   * is available.
   */
  onPreviewClick?: () => void
  className?: string
  ref?: Ref<HTMLDivElement>
}
interface CoverProps {
  coverImageUrl?: string
  /**
   * Separates a cover that failed from one still on its way: without a URL, false gives the
   * shimmer and true gives the placeholder.
   */
  isImageLoadError?: boolean
  /** Whether its model still has to be downloaded while there is no network. */
  offlineAndUnavailable?: boolean
}
interface WithCoverProps {
  /** Whether it can be chosen without a network and without its model, only to look at it. */
  offlineSelectable?: boolean
}

interface ShipPresetListItemProps extends PresetRowProps {
  /** Whether it can be made the first of several chosen presets. */
  showPrimarySelector?: boolean
  /**
   * Has an effect only together with showPrimarySelector, as the selector is not drawn otherwise.
   */
  isPrimary?: boolean
  onPrimaryClick?: () => void
}

/** A preset in a list where several can be chosen. */
export function ShipPresetListItem({
  showPrimarySelector = false,
  isPrimary = false,
  onPrimaryClick,
  ...row
}: ShipPresetListItemProps & CoverProps) {
  const { offlineAndUnavailable = false } = row
  // Follows the same rule as the input in PresetRow. If the two differed, the drawn box and the
  // real checkbox would disagree.
  const isSelected = row.checked && !offlineAndUnavailable
  return (
    <PresetRow
      {...row}
      type="checkbox"
      before={
        showPrimarySelector ? (
          <PrimarySelector isPrimary={isPrimary} onClick={onPrimaryClick} />
        ) : (
          <div className="w-6 shrink-0" />
        )
      }
    >
      <CheckboxBox isSelected={isSelected} isDisabled={offlineAndUnavailable} />
      <ProfileCardCaption profile={row.profile} />
    </PresetRow>
  )
}

interface ShipPresetCardProps extends PresetRowProps {
  /**
   * Goes to the caption's tooltip, not to the row.
   */
  tooltipOrientation?: TooltipProps['orientation']
}

/** A preset in a list where only one can be chosen. */
export function ShipPresetCard({ tooltipOrientation, ...row }: ShipPresetCardProps & CoverProps) {
  // Moves the coloured bar at the left edge into view; unselected, the bar is shifted out by its
  // own width and clipped by the label.
  const isSelected = row.checked && !row.offlineAndUnavailable
  return (
    <PresetRow {...row} type="radio">
      <span
        className={cn(
          'absolute inset-y-0 left-0 w-[3px] bg-pukeko transition-transform dark:bg-piwakawaka',
          !isSelected && '-translate-x-full',
        )}
      />
      <ProfileCardCaption profile={row.profile} tooltipOrientation={tooltipOrientation} />
    </PresetRow>
  )
}

/**
 * The hook's result is spread last, so its cover values win. offlineSelectable is taken out first
 * because the plain row does not know it.
 */
export const ShipPresetListItemWithCover = ({
  offlineSelectable,
  ...row
}: ShipPresetListItemProps & WithCoverProps) => <ShipPresetListItem {...row} {...useCover(row, offlineSelectable)} />

export const ShipPresetCardWithCover = ({ offlineSelectable, ...row }: ShipPresetCardProps & WithCoverProps) => (
  <ShipPresetCard {...row} {...useCover(row, offlineSelectable)} />
)

/**
 * With two URLs the second is shown, with one URL that one. An empty list counts as a load error,
 * while undefined means that there is no answer yet. Offline, a preset without a downloaded model
 * is unavailable unless offlineSelectable is set.
 */
function useCover({ profile, imageUrl }: PresetRowProps, offlineSelectable = false): CoverProps {
  const isOffline = useIsOffline()
  // The second argument is false when the caller brings its own picture, which takes precedence
  // over the cover anyway.
  const urls = useCoverUrls(profile, !imageUrl)
  return {
    coverImageUrl: urls?.[1] ?? urls?.[0],
    isImageLoadError: urls?.length === 0,
    offlineAndUnavailable: isOffline && !profile.modelIsDownloaded && !offlineSelectable,
  }
}

// ------------------------------------------------------------------------------------------- shared parts

interface RowProps extends PresetRowProps, CoverProps {
  type: 'checkbox' | 'radio'
  /**
   * Stands outside the label, so a click on it does not toggle the row's input.
   */
  before?: ReactNode
  children: ReactNode
}

function PresetRow({
  profile,
  type,
  name,
  checked,
  onChange,
  imageUrl,
  withPreviewLink,
  onPreviewClick,
  coverImageUrl,
  isImageLoadError = false,
  offlineAndUnavailable = false,
  className,
  ref,
  before,
  children,
}: RowProps) {
  // Drives the input and the border, so a row that cannot be used never looks chosen.
  const isChecked = checked && !offlineAndUnavailable
  const hasPreview = withPreviewLink && profile.hasModel && !offlineAndUnavailable
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: its input takes the focus
    <div
      ref={ref}
      role="option"
      aria-label={profile.name}
      aria-selected={checked}
      className={cn('relative flex items-stretch', className)}
    >
      {before}
      <label
        className={cn(
          'relative flex min-w-0 grow items-center gap-3 overflow-hidden rounded-3 border p-2 pl-4 transition-colors',
          'border-cinderBlock bg-white dark:border-white/10 dark:bg-kahu',
          'has-focus-visible:ring-2 has-focus-visible:ring-pukeko',
          isChecked && 'border-pukeko dark:border-piwakawaka',
          offlineAndUnavailable ? 'opacity-50' : !isChecked && 'hover:border-robotFriend dark:hover:border-tyranus',
        )}
      >
        <input
          type={type}
          id={profile.id}
          name={name}
          aria-label={profile.name}
          checked={isChecked}
          disabled={offlineAndUnavailable}
          onChange={onChange}
          className="sr-only"
        />
        {children}
        <PresetCoverThumbnail
          url={offlineAndUnavailable ? undefined : (imageUrl ?? coverImageUrl)}
          isLoading={!imageUrl && !coverImageUrl && !isImageLoadError && !offlineAndUnavailable}
          onPreviewClick={hasPreview ? onPreviewClick : undefined}
        />
      </label>
    </div>
  )
}

/**
 * A missing url gives the placeholder picture, but not while loading: then no background is set
 * and the shimmer shows.
 */
interface PresetCoverThumbnailProps {
  url?: string
  isLoading: boolean
  onPreviewClick?: () => void
}

function PresetCoverThumbnail({ url, isLoading, onPreviewClick }: PresetCoverThumbnailProps) {
  const { t } = useTranslation()
  return (
    <span
      className={cn('relative ml-auto h-16 w-24 shrink-0 rounded-3 bg-center bg-cover', isLoading && 'shimmer')}
      style={isLoading ? undefined : { backgroundImage: `url("${url ?? placeholderCover}")` }}
    >
      {onPreviewClick && (
        <button
          type="button"
          aria-label={t('profiles.profileBox.preview')}
          onClick={event => {
            // The button sits inside the row's label. Preventing the default keeps the label from
            // toggling the input, and stopping propagation keeps the click from handlers further
            // up.
            event.preventDefault() // the click must not reach the row
            event.stopPropagation()
            onPreviewClick()
          }}
          className="absolute inset-0 flex flex-col items-center justify-center gap-1 rounded-3 bg-black/60 font-semibold text-11 text-white opacity-0 transition-opacity hover:opacity-100 focus-visible:opacity-100"
        >
          <Eye size={16} aria-hidden />
          {t('profiles.profileBox.preview')}
        </button>
      )}
    </span>
  )
}

function PrimarySelector({ isPrimary, onClick }: { isPrimary: boolean; onClick?: () => void }) {
  const { t } = useTranslation()
  // Part of the message keys: the primary preset explains its state, the others offer the switch.
  // A click on the one that is already primary does nothing.
  const text = isPrimary ? 'primaryPreset' : 'switchPrimary'
  return (
    <Tooltip
      text={t(`ship.shipModal.editSection.${text}.tooltip`)}
      orientation="left"
      contentContainerClassName="max-w-[192px]"
      className="w-6 shrink-0"
    >
      {/* biome-ignore lint/a11y/useSemanticElements: its row already contains an input */}
      <button
        type="button"
        role="radio"
        aria-checked={isPrimary}
        aria-label={t(`ship.shipModal.editSection.${text}.ariaLabel`)}
        onClick={isPrimary ? undefined : onClick}
        className={cn(
          'my-2 flex grow items-center justify-center rounded-l-3 border border-r-0',
          isPrimary
            ? 'border-pukeko bg-pukeko dark:border-piwakawaka dark:bg-piwakawaka'
            : 'border-cinderBlock hover:border-pukeko dark:border-white/20 dark:hover:border-piwakawaka',
        )}
      >
        <span
          className={cn(
            'size-2 rounded-full border',
            isPrimary ? 'border-white bg-white dark:border-tui dark:bg-tui' : 'border-shadyLady',
          )}
        />
      </button>
    </Tooltip>
  )
}
