/*
 * Draws the cards of the preset lists and turns pointer, keyboard and drag input into callbacks,
 * without keeping any preset state. Applied and available cards are built on the same reorderable
 * item, which handles visits, focus and keys; each adds its own frame, handle and edge button. The
 * card for no preset lies outside the reordering. A disabled item stays visible but loses its
 * dragging, visits, keys and buttons.
 */
import { useDragControls } from 'motion/react'
import { Reorder } from 'motion/react-m'
import type { ComponentProps, MouseEvent } from 'react'
import type { Point } from '../../../core/geometry.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { Profile } from '../../profiles.ts'
import { MinusGlyph, PlusGlyph } from '../presetIcons.tsx'
import {
  ImageCount,
  PreEditDragHandle,
  PreEditPresetCardFrame,
  PresetCardBody,
  PresetCardEdgeButton,
} from './presetCardParts.tsx'

interface CardProps {
  profile: Profile
  disabled: boolean
  /** Called when the pointer or the keyboard reaches the card. */
  onVisit: (at?: Point) => void
}

/** Counts the buttons of a card as part of it. */
function visitedBy(onVisit: (at: Point) => void) {
  // Passes the pointer's position within the viewport. A visit by keyboard passes none, which is
  // how the receiver can tell the two apart.
  const visit = ({ clientX: x, clientY: y }: MouseEvent) => onVisit({ x, y })
  // Moves are reported too, so the receiver is called many times for one card and has to cope with
  // repeats.
  return { onMouseEnter: visit, onMouseMove: visit }
}

interface AppliedPresetCardProps extends CardProps {
  imageCount: number
  isActive: boolean
  onClick: () => void
  onRemove: () => void
  onDragStart: () => void
}

/** Shows one of the shoot's presets. A click gives it to the photograph, and its handle moves it. */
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
  // The item's own drag listener is switched off below, so a drag begins only when the handle
  // calls these controls. A press elsewhere on the card remains a plain click.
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
      <PreEditPresetCardFrame isActive={isActive} disabled={disabled} onClick={onClick}>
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

/** Shows a preset that the shoot does not have yet. It is added by dragging or with its button. */
export function AvailablePresetCard({ profile, disabled, onVisit, onAdd, onDragStart }: AvailablePresetCardProps) {
  const { t } = useTranslation()
  // Without drag controls the item keeps its default listener, so a drag can begin anywhere on the
  // card and the handle needs no handler. The frame gets no click action either; adding takes a
  // drag, the button or Enter.
  return (
    <PresetItem
      profile={profile}
      disabled={disabled}
      onVisit={onVisit}
      onDragStart={onDragStart}
      keys={{ Enter: onAdd }}
    >
      <PreEditPresetCardFrame dragOnly disabled={disabled}>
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

/**
 * Takes whatever a `Reorder.Item` takes except `value`, which is set to the profile's id. The
 * surrounding group must therefore list ids as its values.
 */
interface PresetItemProps extends Omit<ComponentProps<typeof Reorder.Item<string>>, 'value'> {
  profile: Profile
  disabled: boolean
  onVisit: (at?: Point) => void
  /** Actions by key, while the card itself has the focus. The list handles the arrows and the space bar. */
  keys: Record<string, () => void>
}

/**
 * The remaining props are spread last and win over those set here. Passing `onFocus` or
 * `onKeyDown`, for instance, would replace the handling below.
 */
function PresetItem({ profile, disabled, onVisit, keys, ...props }: PresetItemProps) {
  return (
    <Reorder.Item
      value={profile.id}
      aria-label={profile.name}
      aria-disabled={disabled}
      {...(disabled && { drag: false })}
      {...(!disabled && visitedBy(onVisit))}
      whileDrag={{ opacity: 0.5 }}
      transition={{ layout: { type: 'spring', duration: 0.3, bounce: 0.15 } }}
      onFocus={event => {
        // Focus caused by a mouse press normally does not match `:focus-visible`, so it is not
        // reported as a keyboard visit. Focus events bubble in React, so reaching a button inside
        // the card counts as well.
        if (event.target.matches(':focus-visible') && !disabled) onVisit()
      }}
      onKeyDown={event => {
        const run = keys[event.key]
        // Key presses on the inner buttons bubble up to here. Without the comparison of targets,
        // Enter on the remove button would also run the card's own Enter action.
        if (!run || disabled || event.target !== event.currentTarget) return
        // Reached only for keys that have an action, so all others keep their usual effect.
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
  onVisit: (at?: Point) => void
}

/** Stands for the photograph without any preset. */
export function NoPresetCard({ isActive, imageCount, onClick, onVisit }: NoPresetCardProps) {
  const { t } = useTranslation()
  // A plain element instead of a reorderable item, so it cannot be dragged and is not among any
  // list's values. It takes no `disabled`, so it can still be chosen while the other cards are
  // disabled.
  return (
    <div className="group/card relative" {...visitedBy(onVisit)}>
      <PreEditPresetCardFrame testId="pre-edit-no-preset-card" isActive={isActive} onClick={onClick} onFocus={onVisit}>
        <span className="truncate">{t('preEdit.panel.noPreset')}</span>
        <ImageCount count={imageCount} />
      </PreEditPresetCardFrame>
    </div>
  )
}
