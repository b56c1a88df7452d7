/*
 * Lays out a style's box: the cover on top, an illustration over it if the style is not ready, and
 * the author's picture and footer below. It fetches nothing; covers, comparison, menu and footer
 * come from the caller, and presses go back with the style's id. It also provides the menu entry
 * for previews.
 */
import type { ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'
import { type BoxPress, EntityBox } from '../../../ui/home/EntityBox.tsx'
import { StyleInProgressIllustration, StyleNotReadyIllustration } from '../../../ui/icons/styleIllustrations.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ContextMenuItem } from '../../../ui/menus/ContextMenu.tsx'
import placeholderCover from '../../../ui/pictures/profile-bg-placeholder.svg'
import notCompleteCover from '../../../ui/pictures/profile-noncomplete-bg.svg'

/** The properties of a style that its box shows. */
interface ProfileBoxStyle {
  id: string
  name: string
  /** It is "user" for the photographer's own styles. */
  author: string
  status: string
  /** Whether it can be applied and previewed. */
  hasModel: boolean
}
/** Draws two pictures of one photograph for comparison. */
type Comparison = (pictures: { beforeImageUrl: string; afterImageUrl: string }) => ReactNode

interface ProfileBoxCardProps {
  profile: ProfileBoxStyle
  contextMenu?: ReactNode
  clickHandler: (event: BoxPress, styleId: string) => void
  onOpen?: () => void
  isSelected: boolean
  /**
   * Affects just the background of the box; clicks and menu work the same either way.
   */
  isAvailable: boolean
  /**
   * Exactly two URLs are taken as before and after. With any other number the first one alone is
   * shown, or the placeholder if the list is empty.
   */
  coverUrls: readonly string[]
  avatarUrl?: string
  isImagesLoaded: boolean
  comparison: Comparison
  /** Name, author and badges. */
  footer: ReactNode
}

/** Shows one style in the grid of styles. */
export function ProfileBoxCard({
  profile,
  contextMenu,
  clickHandler,
  onOpen,
  isSelected,
  isAvailable,
  coverUrls,
  avatarUrl,
  isImagesLoaded,
  comparison,
  footer,
}: ProfileBoxCardProps) {
  // Without a model, "processing" gets the picture for work in progress and "failed" the one for
  // not ready; a "complete" style gets none. The capital letter is needed, as JSX reads lowercase
  // names as HTML tags.
  const Illustration = profile.hasModel || profile.status === 'complete' ? null : illustrationOf(profile.status)
  return (
    <EntityBox
      role="listitem"
      aria-label={profile.name}
      testId={`profile-box-${profile.id}`}
      isSelected={isSelected}
      contextMenu={contextMenu}
      onClick={event => clickHandler(event, profile.id)}
      onOpen={onOpen}
      className={cn(!isAvailable && 'bg-caspar dark:bg-transparent')}
    >
      <div className="relative">
        <ProfileBoxCover
          profile={profile}
          isLoaded={isImagesLoaded}
          beforeImageUrl={coverUrls[0]}
          afterImageUrl={coverUrls.length === 2 ? coverUrls[1] : undefined}
          comparison={comparison}
        />
        {Illustration && (
          <div className="pointer-events-none absolute inset-0 flex items-center justify-center">
            <Illustration />
          </div>
        )}
      </div>
      <div className="relative p-5">
        {profile.author !== 'user' && avatarUrl && <ProfileAuthorAvatar imageUrl={avatarUrl} />}
        {footer}
      </div>
    </EntityBox>
  )
}

/** Statuses of a style that is still being made. */
const inProgress = ['incomplete', 'submitted', 'processing']
/**
 * Any status outside the list, even an unknown one, counts as not ready.
 */
const illustrationOf = (status: string) =>
  inProgress.includes(status) ? StyleInProgressIllustration : StyleNotReadyIllustration

interface ProfileBoxCoverProps {
  profile: ProfileBoxStyle
  isLoaded: boolean
  beforeImageUrl?: string
  afterImageUrl?: string
  comparison: Comparison
}

export function ProfileBoxCover(props: ProfileBoxCoverProps) {
  const { profile, isLoaded, beforeImageUrl, afterImageUrl, comparison } = props
  const coverClass = 'pointer-events-none h-48 bg-center bg-cover'
  // The order of the checks matters. Loading comes first, so a style without a model shimmers too
  // until its pictures are settled.
  if (!isLoaded) return <div className={cn(coverClass, 'shimmer')} />
  // Ignores any URLs, since a style without a model has no result to show; the card lays its
  // illustration over this cover.
  if (!profile.hasModel)
    return (
      <div
        className={cn(coverClass, 'mix-blend-hard-light')}
        style={{ backgroundImage: `url("${notCompleteCover}")` }}
      />
    )
  // The comparison's wrapper leaves out pointer-events-none, unlike the plain covers, so that the
  // pictures can react to the pointer.
  if (beforeImageUrl && afterImageUrl)
    return <div className="h-48">{comparison({ beforeImageUrl, afterImageUrl })}</div>
  // Reached with one picture or none.
  return <div className={coverClass} style={{ backgroundImage: `url("${beforeImageUrl ?? placeholderCover}")` }} />
}

/**
 * At 70 pixels high and raised by 35, it sits half on the cover and half on the text area. Its
 * parent must be positioned for that.
 */
export function ProfileAuthorAvatar({ imageUrl }: { imageUrl: string }) {
  return (
    <div
      className="absolute -top-[35px] right-[11px] z-1 size-[70px] rounded-full bg-center bg-cover"
      style={{ backgroundImage: `url("${imageUrl}")` }}
    />
  )
}

interface BoxMenuPreviewItemProps {
  profile: Pick<ProfileBoxStyle, 'id' | 'hasModel'>
  openPreview: (styleId: string, trigger: string) => void
}

/**
 * Stays visible but disabled without a model. The caller supplies the function that opens the
 * previews, and the trigger passed to it is fixed here.
 */
export function BoxMenuPreviewItem({ profile, openPreview }: BoxMenuPreviewItemProps) {
  const { t } = useTranslation()
  return (
    <ContextMenuItem
      testId={`profile-box-options-preview-${profile.id}`}
      disabled={!profile.hasModel}
      onClick={() => openPreview(profile.id, 'entity_list_context_menu')}
    >
      {t('profiles.home.boxContextMenu.preview')}
    </ContextMenuItem>
  )
}
