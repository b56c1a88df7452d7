import { GripVertical } from 'lucide-react'
import { useDragControls } from 'motion/react'
import { Reorder } from 'motion/react-m'
import type { ComponentProps, PointerEvent, ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import type { Profile } from '../../profiles.ts'
import {
  ArtistPresetTypeIcon,
  CorePresetTypeIcon,
  MinusGlyph,
  PersonalPresetTypeIcon,
  PlusGlyph,
  PresetColourIcon,
} from '../presetIcons.tsx'

interface CardProps {
  profile: Profile
  disabled: boolean
  /** The pointer or the keyboard has come to it. */
  onVisit: () => void
}

interface AppliedPresetCardProps extends CardProps {
  imageCount: number
  isActive: boolean
  onClick: () => void
  onRemove: () => void
  onDragStart: () => void
}

/** One of the shoot's presets: a click gives it to the photograph, its handle moves it. */
export function AppliedPresetCard({
  profile,
  imageCount,
  isActive,
  disabled,
  onVisit,
  onClick,
  onRemove,
  onDragStart,
}: AppliedPresetCardProps) {
  const { t } = useTranslation()
  const controls = useDragControls()
  return (
    <PresetItem
      profile={profile}
      disabled={disabled}
      onVisit={onVisit}
      onDragStart={onDragStart}
      dragControls={controls}
      dragListener={false}
      keys={{ Enter: onClick, Delete: onRemove, Backspace: onRemove }}
    >
      <PreEditPresetCardFrame isActive={isActive} disabled={disabled} onClick={onClick} onMouseEnter={onVisit}>
        <PresetCardBody profile={profile} imageCount={imageCount} />
      </PreEditPresetCardFrame>
      {!disabled && (
        <>
          <PreEditDragHandle onPointerDown={event => controls.start(event)} />
          <PresetCardEdgeButton
            testId="pre-edit-remove-preset-button"
            label={t({ id: 'preEdit.card.remove', values: { preset: profile.name } })}
            onClick={onRemove}
          >
            <MinusGlyph />
          </PresetCardEdgeButton>
        </>
      )}
    </PresetItem>
  )
}

interface AvailablePresetCardProps extends CardProps {
  onAdd: () => void
  onDragStart: () => void
}

/** One that the shoot does not have yet: it is dragged there, or added by its button. */
export function AvailablePresetCard({ profile, disabled, onVisit, onAdd, onDragStart }: AvailablePresetCardProps) {
  const { t } = useTranslation()
  return (
    <PresetItem
      profile={profile}
      disabled={disabled}
      onVisit={onVisit}
      onDragStart={onDragStart}
      keys={{ Enter: onAdd }}
    >
      <PreEditPresetCardFrame dragOnly disabled={disabled} onMouseEnter={onVisit}>
        <PresetCardBody profile={profile} />
      </PreEditPresetCardFrame>
      {!disabled && (
        <>
          <PreEditDragHandle />
          <PresetCardEdgeButton
            testId="pre-edit-add-preset-button"
            label={t({ id: 'preEdit.card.add', values: { preset: profile.name } })}
            onClick={onAdd}
          >
            <PlusGlyph />
          </PresetCardEdgeButton>
        </>
      )}
    </PresetItem>
  )
}

interface PresetItemProps extends Omit<ComponentProps<typeof Reorder.Item<string>>, 'value'> {
  profile: Profile
  disabled: boolean
  onVisit: () => void
  /** What a key does while the card itself has the keyboard; the list answers the arrows and the space bar. */
  keys: Record<string, () => void>
}

function PresetItem({ profile, disabled, onVisit, keys, ...props }: PresetItemProps) {
  return (
    <Reorder.Item
      value={profile.id}
      aria-label={profile.name}
      aria-disabled={disabled}
      {...(disabled && { drag: false })}
      whileDrag={{ opacity: 0.5 }}
      transition={{ layout: { type: 'spring', duration: 0.3, bounce: 0.15 } }}
      onFocus={event => {
        if (event.target.matches(':focus-visible') && !disabled) onVisit()
      }}
      onKeyDown={event => {
        const run = keys[event.key]
        if (!run || disabled || event.target !== event.currentTarget) return
        event.preventDefault()
        run()
      }}
      className="group/card relative list-none rounded-3 outline-none focus-visible:ring-2 focus-visible:ring-pukeko"
      {...props}
    />
  )
}

interface NoPresetCardProps {
  isActive: boolean
  imageCount: number
  onClick: () => void
  onVisit: () => void
}

/** Stands for the photograph as the camera made it. */
export function NoPresetCard({ isActive, imageCount, onClick, onVisit }: NoPresetCardProps) {
  const { t } = useTranslation()
  return (
    <div className="group/card relative">
      <PreEditPresetCardFrame
        testId="pre-edit-no-preset-card"
        isActive={isActive}
        onClick={onClick}
        onMouseEnter={onVisit}
        onFocus={onVisit}
      >
        <span className="truncate">{t('preEdit.panel.noPreset')}</span>
        <ImageCount count={imageCount} />
      </PreEditPresetCardFrame>
    </div>
  )
}

interface PreEditPresetCardFrameProps {
  testId?: string
  isActive?: boolean
  onClick?: () => void
  onMouseEnter: () => void
  onFocus?: () => void
  dragOnly?: boolean
  disabled?: boolean
  children: ReactNode
}

/** What a card looks like. In a list, the keyboard stops at the item around it. */
function PreEditPresetCardFrame({
  testId = 'pre-edit-preset-card',
  isActive = false,
  onClick,
  onMouseEnter,
  onFocus,
  dragOnly = false,
  disabled = false,
  children,
}: PreEditPresetCardFrameProps) {
  const state = disabled ? 'disabled' : isActive ? 'active' : 'inactive'
  return (
    <button
      type="button"
      data-testid={testId}
      data-state={state}
      tabIndex={onFocus ? undefined : -1}
      aria-current={isActive && !disabled ? 'true' : undefined}
      aria-disabled={disabled || undefined}
      onClick={disabled ? undefined : onClick}
      onMouseEnter={disabled ? undefined : onMouseEnter}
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
const presetCardVariants = {
  active: 'border-pukeko bg-white font-semibold dark:border-piwakawaka dark:bg-kahu',
  inactive:
    'border-cinderBlock bg-white hover:border-robotFriend dark:border-white/10 dark:bg-kahu/50 dark:hover:border-tyranus',
  disabled: 'border-cinderBlock text-robotFriend dark:border-white/10 dark:text-tyranus',
}

function PresetCardBody({ profile, imageCount }: { profile: Profile; imageCount?: number }) {
  const { t } = useTranslation()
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

const typeSigns = {
  orvelle: { Icon: CorePresetTypeIcon, tooltip: 'preEdit.card.tooltip.coreType' },
  artist: { Icon: ArtistPresetTypeIcon, tooltip: 'preEdit.card.tooltip.artistType' },
  personal: { Icon: PersonalPresetTypeIcon, tooltip: 'preEdit.card.tooltip.personalType' },
} satisfies Record<string, { Icon: () => ReactNode; tooltip: PlainMessageId }>

function ImageCount({ count }: { count: number }) {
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

const shownOnVisit = 'invisible group-focus-within/card:visible group-[:hover]/card:visible'

function PreEditDragHandle({ onPointerDown }: { onPointerDown?: (event: PointerEvent) => void }) {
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
  label: string
  onClick: () => void
  children: ReactNode
}

/** Hidden, it is no stop for the keyboard: that reaches it from its own card. */
const PresetCardEdgeButton = ({ testId, label, onClick, children }: PresetCardEdgeButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-label={label}
    onClick={onClick}
    onPointerDown={event => event.stopPropagation()} // it is no place to drag the card by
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
