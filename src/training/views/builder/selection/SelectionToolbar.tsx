/*
 * Builds the strip above the item grid: the choice between folders and collections, the buttons
 * that select or deselect everything, help and the sort direction. Selections are read from and
 * written to the builder form, while view and sort direction belong to the parent and come in with
 * their setters. Selecting, deselecting and sorting each change the state first and then report to
 * the statistics. The strip, the select buttons and the help button are exported separately, so
 * that a panel without items can show the same toolbar.
 */
import { MessageCircleQuestionMark } from 'lucide-react'
import type { ReactNode } from 'react'
import { contactSupport } from '../../../../analytics/supportPack.ts'
import { useCurrentStyleIds, useIsStyleModificationRoute } from '../../../../styles/routeStyle.ts'
import { Button } from '../../../../ui/buttons/Button.tsx'
import { SortDirectionButton } from '../../../../ui/buttons/SortDirectionButton.tsx'
import { ToolbarButton } from '../../../../ui/buttons/ToolbarButton.tsx'
import { ToolbarDivider } from '../../../../ui/buttons/ToolbarDivider.tsx'
import { cn } from '../../../../ui/cn.ts'
import { Message } from '../../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../../ui/locales/useTranslation.ts'
import {
  type BuilderCatalogItem,
  type ItemView,
  type SortDirection,
  selectionState,
  withAllSelected,
  withNoneSelected,
} from '../../../model/selections.ts'
import { trackTrainingView } from '../../events.ts'
import { useBuilderForm } from '../form.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import { BuilderTourStep } from '../tour/builderTour.tsx'

interface SelectionToolbarProps {
  /**
   * The items of the current view only. Select all and deselect all work on exactly this list, so
   * it has to match what the grid shows.
   */
  items: readonly BuilderCatalogItem[]
  view: ItemView
  setView: (view: ItemView) => void
  sortDirection: SortDirection
  setSortDirection: (direction: SortDirection) => void
  activity: BuilderActivity
  /**
   * Sent with the statistics as `context`; it has no effect on what is drawn.
   */
  catalogContext: string
}

export function SelectionToolbar(props: SelectionToolbarProps) {
  const { items, view, setView, sortDirection, setSortDirection, activity: mode, catalogContext: context } = props
  const { values, setSelections } = useBuilderForm()
  const [style_id, style_creation_id] = useCurrentStyleIds()
  // Both flags are worked out from the items on show, not from the whole selection, so each button
  // is disabled when it would have nothing left to change in this view.
  const { isAllSelected, isNoneSelected } = selectionState(values.selections, view, items)
  // Shared by the three events below. The short names `mode` and `context` come from the renaming
  // above, because the keys of this object are the field names that get reported.
  const data = { style_id, style_creation_id, mode, context }
  // Singular form for the event names: the view `folders` gives `style_select_all_folder`.
  const kind = view === 'folders' ? 'folder' : 'collection'
  return (
    <ToolbarStrip>
      <BuilderTourStep step={1} />
      <div role="tablist" className="flex h-12 gap-2">
        {(['folders', 'collections'] as const).map(one => (
          <ViewTab key={one} isActive={view === one} onClick={() => setView(one)}>
            <Message id={`profiles.new.builder.toolbar.${one}View`} />
          </ViewTab>
        ))}
      </div>
      <ToolbarDivider />
      <SelectAllButtons
        selectAllDisabled={isAllSelected}
        deselectAllDisabled={isNoneSelected}
        selectAll={() => {
          // The updater takes the selections as its argument instead of using `values` from this
          // render, so the change builds on what the form hands over. The same holds for
          // deselecting.
          setSelections(selections => withAllSelected(selections, view, items))
          trackTrainingView(`style_select_all_${kind}`, data)
        }}
        deselectAll={() => {
          setSelections(selections => withNoneSelected(selections, view, items))
          trackTrainingView(`style_deselect_all_${kind}`, data)
        }}
      />
      <HelpButton />
      <ToolbarDivider />
      <SortDirectionButton
        sortDirection={sortDirection}
        tooltipOrientation="below"
        setSortDirection={sort_direction => {
          // The parameter is in snake case so that the shorthand in the event below yields the
          // field `sort_direction`.
          setSortDirection(sort_direction)
          trackTrainingView('style_set_sort_direction', { ...data, sort_direction })
        }}
      />
    </ToolbarStrip>
  )
}

/**
 * May wrap onto several lines in a narrow window, hence a least height and not a fixed one. Being
 * `relative`, it is also what absolutely positioned children are placed against.
 */
export const ToolbarStrip = ({ children }: { children: ReactNode }) => (
  <div className="relative flex min-h-[50px] shrink-0 flex-wrap items-center gap-x-3 border-cinderBlock border-y bg-white px-4 lg:px-6 dark:border-white/10 dark:bg-plagueis">
    {children}
  </div>
)

/**
 * Both the transparent border and the coloured one are two pixels wide, so switching tabs does not
 * shift the text. `cn` gets the state's classes last.
 */
const ViewTab = ({ isActive, onClick, children }: { isActive: boolean; onClick: () => void; children: ReactNode }) => (
  <button
    type="button"
    role="tab"
    aria-selected={isActive}
    onClick={onClick}
    className={cn(
      'h-full border-transparent border-y-2 px-2 font-bold text-12 capitalize transition-colors',
      isActive
        ? 'border-b-stealthBomber text-stealthBomber dark:border-b-arcticFox dark:text-arcticFox'
        : 'text-shadyLady hover:text-gumboot dark:text-tyranus dark:hover:text-arcticFox',
    )}
  >
    {children}
  </button>
)

interface SelectAllButtonsProps {
  /**
   * The handlers are optional because a caller may show the buttons merely as disabled
   * placeholders. A caller that leaves one out should set the matching disabled flag, or the
   * button would take clicks and do nothing.
   */
  selectAll?: () => void
  deselectAll?: () => void
  selectAllDisabled: boolean
  deselectAllDisabled: boolean
}

export function SelectAllButtons(props: SelectAllButtonsProps) {
  const isTight = useIsStyleModificationRoute()
  return (
    <div className={cn('flex', isTight ? 'gap-1' : 'gap-2')}>
      <Button compact minWidth={90} disabled={props.selectAllDisabled} onClick={props.selectAll}>
        <Message id="profiles.new.builder.selectionPanel.selectAll" />
      </Button>
      <Button
        compact
        variant="secondary"
        minWidth={90}
        disabled={props.deselectAllDisabled}
        onClick={props.deselectAll}
      >
        <Message id="profiles.new.builder.selectionPanel.deselectAll" />
      </Button>
    </div>
  )
}

/**
 * `ml-auto` takes up the free space to its left, so this button and whatever follows it in the
 * strip sit at the right edge.
 */
export function HelpButton() {
  const { t } = useTranslation()
  const label = t('errors.errorPage.contactSupport')
  return (
    <ToolbarButton label={label} tooltipText={label} orientation="below" onClick={contactSupport} className="ml-auto">
      <MessageCircleQuestionMark size={18} strokeWidth={1.5} aria-hidden />
    </ToolbarButton>
  )
}
