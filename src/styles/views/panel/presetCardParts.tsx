/*
 * Draws the pieces from which a preset card is put together: a button as the frame, a body with
 * the name and signs, a drag handle and a round button at the edge. The frame renders the body as
 * its children, while the handle and the edge button are placed absolutely over the card. These
 * two and the spine of an inactive card show themselves through the `group/card` class, which has
 * to sit on an element around them, or they stay invisible. Nothing here keeps state: what a card
 * shows and does comes in through props.
 */
import { GripVertical } from 'lucide-react'
import type { PointerEvent, ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import type { Profile } from '../../profiles.ts'
import { ArtistPresetTypeIcon, CorePresetTypeIcon, PersonalPresetTypeIcon, PresetColourIcon } from '../presetIcons.tsx'

interface PreEditPresetCardFrameProps {
  testId?: string
  isActive?: boolean
  onClick?: () => void
  /**
   * Also decides whether the Tab key reaches the button: without this handler, the frame gets a
   * tabIndex of -1.
   */
  onFocus?: () => void
  /**
   * Changes only the cursor. A click handler still runs, and a disabled card keeps the default
   * cursor.
   */
  dragOnly?: boolean
  disabled?: boolean
  children: ReactNode
}

/** Draws the frame of a card. In a list, the item around it takes the focus. */
export function PreEditPresetCardFrame({
  testId = 'pre-edit-preset-card',
  isActive = false,
  onClick,
  onFocus,
  dragOnly = false,
  disabled = false,
  children,
}: PreEditPresetCardFrameProps) {
  // Disabled wins over active: a card that is both has no spine and is not announced as the
  // current one.
  const state = disabled ? 'disabled' : isActive ? 'active' : 'inactive'
  // The button carries aria-disabled, not the native attribute, so a disabled card can still take
  // the focus and call onFocus. Its click handler must therefore be left out by hand. The
  // :focus-visible test lets keyboard focus through but not the focus that an ordinary mouse click
  // gives.
  return (
    <button
      type="button"
      data-testid={testId}
      data-state={state}
      tabIndex={onFocus ? undefined : -1}
      aria-current={isActive && !disabled ? 'true' : undefined}
      aria-disabled={disabled || undefined}
      onClick={disabled ? undefined : onClick}
      onFocus={event => event.target.matches(':focus-visible') && onFocus?.()}
      className={cn(
        'relative flex h-10 w-full cursor-default items-center gap-2 rounded-3 border pr-3 pl-4 text-left text-12',
        presetCardVariants[state],
        dragOnly && !disabled && 'cursor-grab',
      )}
    >
      {state !== 'disabled' && (
        <span
          data-testid={isActive ? 'pre-edit-active-spine' : 'pre-edit-hover-spine'}
          className={cn(
            'absolute inset-y-0 left-0 w-[3px] rounded-l-3 bg-pukeko dark:bg-piwakawaka',
            !isActive && 'invisible group-[:hover]/card:visible',
          )}
        />
      )}
      {children}
    </button>
  )
}
/**
 * The keys must match the values of `state` in the frame.
 */
const presetCardVariants = {
  active: 'border-pukeko bg-white font-semibold dark:border-piwakawaka dark:bg-kahu',
  inactive:
    'border-cinderBlock bg-white hover:border-robotFriend dark:border-white/10 dark:bg-kahu/50 dark:hover:border-tyranus',
  disabled: 'border-cinderBlock text-robotFriend dark:border-white/10 dark:text-tyranus',
}

/**
 * An image count of 0 is still shown; only undefined leaves the line out.
 */
export function PresetCardBody({ profile, imageCount }: { profile: Profile; imageCount?: number }) {
  const { t } = useTranslation()
  // The cast lets any type serve as a key, so the lookup can yield undefined at run time. Such a
  // type gets the personal sign.
  const { Icon, tooltip } = typeSigns[profile.type as keyof typeof typeSigns] ?? typeSigns.personal
  return (
    <>
      <span className="flex min-w-0 grow flex-col">
        <span data-testid="pre-edit-preset-name" className="truncate">
          {profile.name}
        </span>
        {imageCount !== undefined && <ImageCount count={imageCount} />}
      </span>
      <Tooltip text={t(tooltip)}>
        <Icon />
      </Tooltip>
      <Tooltip text={t(profile.presetType === 'bw' ? 'preEdit.card.tooltip.bw' : 'preEdit.card.tooltip.colour')}>
        <PresetColourIcon type={profile.presetType} />
      </Tooltip>
    </>
  )
}

/**
 * `satisfies` checks each tooltip against the message ids but keeps the exact keys, which the cast
 * in PresetCardBody uses.
 */
const typeSigns = {
  orvelle: { Icon: CorePresetTypeIcon, tooltip: 'preEdit.card.tooltip.coreType' },
  artist: { Icon: ArtistPresetTypeIcon, tooltip: 'preEdit.card.tooltip.artistType' },
  personal: { Icon: PersonalPresetTypeIcon, tooltip: 'preEdit.card.tooltip.personalType' },
} satisfies Record<string, { Icon: () => ReactNode; tooltip: PlainMessageId }>

export function ImageCount({ count }: { count: number }) {
  const { t } = useTranslation()
  return (
    <span
      data-testid="pre-edit-preset-image-count"
      className="shrink-0 truncate font-normal text-10 text-gumboot dark:text-robotFriend"
    >
      {t({ id: 'preEdit.card.imageCount', values: { count } })}
    </span>
  )
}

/**
 * Hiding by visibility keeps the element's place and also stops it from taking clicks, which zero
 * opacity would not do.
 */
const shownOnVisit = 'invisible group-focus-within/card:visible group-[:hover]/card:visible'

/**
 * Without a handler, the grip is still drawn, but pointer events pass through to what lies below.
 * Its offset of 3px leaves room for the spine, which is 3px wide. `touch-none` stops the browser
 * from scrolling on a touch drag, which would cancel the pointer.
 */
export function PreEditDragHandle({ onPointerDown }: { onPointerDown?: (event: PointerEvent) => void }) {
  return (
    <span
      data-testid="pre-edit-drag-handle"
      onPointerDown={onPointerDown}
      className={cn(
        'absolute inset-y-0 left-[3px] flex w-[12px] cursor-grab touch-none items-center text-shadyLady dark:text-robotFriend',
        !onPointerDown && 'pointer-events-none',
        shownOnVisit,
      )}
    >
      <GripVertical size={12} aria-hidden />
    </span>
  )
}

interface PresetCardEdgeButtonProps {
  testId: string
  /**
   * Screen readers announce this in place of any text in the children.
   */
  label: string
  /**
   * Called without the event. A key press reports a detail of 0 and a first click 1, so both get
   * here; 2 and above are dropped.
   */
  onClick: () => void
  children: ReactNode
}

/** While the button is hidden, the Tab key skips it. It appears once its card has the focus. */
export const PresetCardEdgeButton = ({ testId, label, onClick, children }: PresetCardEdgeButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-label={label}
    onClick={({ detail }) => detail < 2 && onClick()} // the second click of a double click would hit the next card
    onPointerDown={event => event.stopPropagation()} // the card must not be dragged by its button
    className={cn(
      'absolute top-1/2 -right-2 z-1 flex size-5 -translate-y-1/2 items-center justify-center rounded-full border',
      'border-cinderBlock bg-white text-stealthBomber shadow-smallButton hover:bg-pukeko hover:text-white',
      'dark:border-tyranus dark:bg-tui dark:text-arcticFox dark:hover:bg-pukeko',
      shownOnVisit,
    )}
  >
    {children}
  </button>
)
