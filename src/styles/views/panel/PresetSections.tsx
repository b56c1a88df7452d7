/*
 * Lays out the scrolling content of the panel: the choice of no preset and the shoot's own presets
 * on top, the collapsible sections of available ones below. The props supply profiles and counts,
 * while the board decides which ids each list shows and in what order. Clicks and buttons call the
 * props directly, whereas drags go through the board, which receives the same props. Leaving the
 * upper area or one of the sections, by pointer or by focus, ends the hover.
 */
import { domMax, LazyMotion } from 'motion/react'
import { Reorder } from 'motion/react-m'
import { type ReactNode, useState } from 'react'
import type { Point } from '../../../core/geometry.ts'
import { cn } from '../../../ui/cn.ts'
import { ChevronRightIcon } from '../../../ui/icons/chevrons.tsx'
import { WarningCircleIcon } from '../../../ui/icons/WarningCircleIcon.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import type { PlainMessageId } from '../../../ui/locales/messages.ts'
import { useScrollFadeMask } from '../../../ui/scrolling/useScrollFadeMask.ts'
import type { Profile } from '../../profiles.ts'
import type { AppliedPreset } from '../../select.ts'
import { noPresetId } from '../../state.ts'
import { useTraining } from '../../training.ts'
import { AppliedPresetCard, AvailablePresetCard, NoPresetCard } from './PresetCard.tsx'
import { type PresetLists, usePresetBoard } from './usePresetBoard.ts'
import type { PresetSection } from './usePresetPreview.ts'

interface PresetSectionsProps {
  applied: readonly AppliedPreset[]
  personal: readonly Profile[]
  core: readonly Profile[]
  marketplace: readonly Profile[]
  /** The preset of the active photograph. */
  activeId: string | undefined
  noPresetImageCount: number
  /** Whether the photograph cannot have a preset. */
  disabled: boolean
  /**
   * Drawn only while the shoot has at least one preset.
   */
  applyButton: ReactNode
  onSelect: (styleId: string) => void
  onAdd: (styleId: string, method: 'plus_button' | 'drag') => void
  onRemove: (styleId: string, method: 'minus_button' | 'drag') => void
  onReorder: (from: number, to: number) => void
  /**
   * The position is missing when the keyboard reached the card.
   */
  onHover: (styleId: string, section: PresetSection, at?: Point) => void
  onHoverEnd: (at?: Point) => void
  onTrain: () => void
}

/** Dropping a card on one of these removes it from the shoot. The artists' section appears only when it has presets. */
const sections = ['personal', 'core', 'marketplace'] as const

const idsOf = (profiles: readonly Profile[]) => profiles.map(({ id }) => id)

/** Shows the shoot's presets above the available ones. Cards can be dragged from one list to the other. */
export function PresetSections(props: PresetSectionsProps) {
  const { applied, personal, core, marketplace, activeId, disabled, onHoverEnd } = props
  const { scrollRef, onScroll, fadeMaskStyle } = useScrollFadeMask()
  // From here on the order of the cards is read from `board.lists`, not from the props, so that a
  // drag can be shown as it happens.
  const board = usePresetBoard(
    {
      applied: applied.map(({ profile }) => profile.id),
      personal: idsOf(personal),
      core: idsOf(core),
      marketplace: idsOf(marketplace),
    },
    props,
  )
  const hasTraining = !!useTraining()
  // Searched as a whole, because a card can be drawn in a list other than the one its profile came
  // from. Applied presets come first and win if an id occurs twice.
  const profiles = [...applied.map(({ profile }) => profile), ...personal, ...core, ...marketplace]
  const profileOf = (id: string) => profiles.find(profile => profile.id === id)
  // Falsy unless the board reports an incoming id and its profile is known. Only then does the
  // shoot's list get the placeholder.
  const incoming = board.incomingId && profileOf(board.incomingId)
  // Asks the props and not the board, so a card changes its kind when the shoot's presets change,
  // not when it is merely drawn elsewhere. A change of kind swaps the component and so mounts the
  // card anew.
  const isApplied = (id: string) => applied.some(({ profile }) => profile.id === id)

  const card = (styleId: string, section: PresetSection) => {
    const profile = profileOf(styleId)
    // An id on the board without a profile in the current props draws nothing.
    if (!profile) return null
    const shared = {
      profile,
      disabled,
      // Reports the list in which the card is drawn, whether or not its preset is applied.
      onVisit: (at?: Point) => props.onHover(styleId, section, at),
      onDragStart: () => board.start(styleId),
    }
    // The image count below is looked up in the same array that `isApplied` has just searched, so
    // the entry exists.
    return isApplied(styleId) ? (
      <AppliedPresetCard
        key={styleId}
        {...shared}
        imageCount={applied.find(({ profile }) => profile.id === styleId)!.imageCount}
        isActive={styleId === activeId}
        onClick={() => props.onSelect(styleId)}
        onRemove={() => props.onRemove(styleId, 'minus_button')}
      />
    ) : (
      <AvailablePresetCard key={styleId} {...shared} onAdd={() => props.onAdd(styleId, 'plus_button')} />
    )
  }
  // The values and the cards come from the same array and must keep the same order, as the group
  // works out moves from it. The extra element follows the cards and is not among the values, so
  // it takes no part in the reordering.
  const list = (name: keyof PresetLists, extra?: ReactNode) => (
    <Reorder.Group
      axis="y"
      values={board.lists[name]}
      onReorder={(order, moved) => board.reorder(name, order, moved)}
      className="flex min-h-1 flex-col gap-2"
    >
      {board.lists[name].map(styleId => card(styleId, name))}
      {extra}
    </Reorder.Group>
  )

  // The cards use the lightweight components of `motion/react-m`, which can neither drag nor
  // animate layout until features are loaded. `domMax` contains both; the smaller `domAnimation`
  // set would leave the cards fixed.
  return (
    <LazyMotion features={domMax}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a click must leave the arrow keys to the photographs */}
      <div
        ref={scrollRef}
        onScroll={onScroll}
        onMouseDown={event => event.preventDefault()}
        style={fadeMaskStyle}
        className="show-scrollbar-on-hover min-h-0 grow overflow-y-auto overflow-x-hidden"
      >
        <Reorder.Board canMove={board.canMove}>
          <VisitedArea onLeave={onHoverEnd} isOfShoot className="flex flex-col gap-2 p-4">
            <NoPresetCard
              isActive={activeId === noPresetId}
              imageCount={props.noPresetImageCount}
              onClick={() => props.onSelect(noPresetId)}
              onVisit={at => props.onHover(noPresetId, 'applied', at)}
            />
            <hr data-testid="pre-edit-applied-separator" className="border-cinderBlock dark:border-white/10" />
            {disabled && <NonRawNotice />}
            {list('applied', incoming && <IncomingPreset name={incoming.name} />)}
            {applied.length > 0 && props.applyButton}
          </VisitedArea>
          {sections.map(
            name =>
              (board.lists[name].length > 0 || name !== 'marketplace') && (
                <PreEditPresetSection key={name} title={`preEdit.panel.section.${name}`} onMouseLeave={onHoverEnd}>
                  {list(name)}
                  {name === 'personal' && hasTraining && <TrainPresetCta onClick={props.onTrain} />}
                </PreEditPresetSection>
              ),
          )}
        </Reorder.Board>
      </div>
    </LazyMotion>
  )
}

interface VisitedAreaProps {
  /** Called when the pointer or the keyboard leaves the area. */
  onLeave: (at?: Point) => void
  /** Whether cards that are dropped here join the shoot. */
  isOfShoot?: boolean
  className?: string
  children: ReactNode
}

/**
 * Serves the shoot's area as well as the sections below it. The data attribute tells them apart in
 * the document as `shoot` or `others`.
 */
const VisitedArea = ({ onLeave, isOfShoot, className, children }: VisitedAreaProps) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: it only notices when the pointer or focus leaves
  <section
    data-presets-of={isOfShoot ? 'shoot' : 'others'}
    data-testid={isOfShoot ? 'pre-edit-applied-section' : undefined}
    onMouseLeave={({ clientX: x, clientY: y }) => onLeave({ x, y })}
    onBlur={({ currentTarget, relatedTarget }) => {
      // Blur also bubbles up when focus moves from one card to the next, which must not end the
      // visit. `relatedTarget` is the element that receives the focus. It is null if there is
      // none, and `contains(null)` is false, so that counts as leaving too. No position is passed.
      if (!currentTarget.contains(relatedTarget)) onLeave()
    }}
    className={className}
  >
    {children}
  </section>
)

interface PreEditPresetSectionProps {
  /**
   * Built from the section's name: `personal` gives `preEdit.panel.section.personal`. Because
   * `sections` is a constant tuple, the compiler can check each resulting id.
   */
  title: PlainMessageId
  /**
   * Also called when the focus leaves the section, then without a position.
   */
  onMouseLeave: (at?: Point) => void
  children: ReactNode
}

function PreEditPresetSection({ title, onMouseLeave, children }: PreEditPresetSectionProps) {
  // Kept per section and open at first. The choice is lost when the section unmounts, as the
  // artists' section does once its list is empty.
  const [isOpen, setOpen] = useState(true)
  // Closing removes the content instead of hiding it, so its cards cannot be reached with the Tab
  // key. The header stays and can open the section again.
  return (
    <VisitedArea onLeave={onMouseLeave} className="border-cinderBlock border-t px-4 dark:border-white/10">
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="flex h-10 w-full items-center justify-between font-semibold text-12"
        >
          <Message id={title} />
          <ChevronRightIcon className={cn('transition-transform', isOpen && 'rotate-90')} />
        </button>
      </h3>
      {isOpen && <div className="flex flex-col gap-2 pb-4">{children}</div>}
    </VisitedArea>
  )
}

/** Marks where a dragged preset can be dropped. */
const IncomingPreset = ({ name }: { name: string }) => (
  <li
    data-testid="pre-edit-preview-card"
    className="flex h-10 items-center rounded-3 border border-pukeko border-dashed px-4 text-12 opacity-55 dark:border-piwakawaka"
  >
    <span className="truncate">{name}</span>
  </li>
)

/**
 * Appears between the card for no preset and the shoot's list, and explains why the cards below it
 * do not react.
 */
const NonRawNotice = () => (
  <p data-testid="pre-edit-non-raw-notice" className="flex items-center gap-2 text-12">
    <WarningCircleIcon circleClassName="fill-ekans" markClassName="fill-white" />
    <Message id="preEdit.panel.nonRawNotice" />
  </p>
)

/**
 * Follows the personal presets when training is available. It also appears if there are none,
 * since that section is drawn even with an empty list.
 */
const TrainPresetCta = ({ onClick }: { onClick: () => void }) => (
  <button
    type="button"
    data-testid="pre-edit-train-preset-cta"
    onClick={onClick}
    className="h-10 rounded-3 border border-pukeko border-dashed font-semibold text-12 text-pukeko hover:bg-puweto dark:border-piwakawaka dark:text-piwakawaka dark:hover:bg-white/10"
  >
    <Message id="preEdit.panel.trainPresetCta" />
  </button>
)
