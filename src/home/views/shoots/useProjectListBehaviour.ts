/*
 * Turns clicks and the Enter key on a list of projects into selecting and opening them. The
 * selection itself is kept by useProjectListSelection, which receives the ids as items; this code
 * adds which ids can be selected, what Enter opens, and a timed hint about double clicks. Clicks
 * go through projectClickHandler, while Enter is heard on the whole document and so has to check
 * that nothing else is using the key. How far the hint has got is held in
 * doubleClickNotificationState, outside the component, and is read again on each mount.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { appStore } from '../../../core/store.ts'
import { isUnfinished } from '../../../projects/model/ingestions.ts'
import type { Project } from '../../../projects/model/project.ts'
import { selectProjectById } from '../../../projects/select.ts'
import type { BoxPress } from '../../../ui/home/EntityBox.tsx'
import { isMenuOpen } from '../../../ui/keys/focusReturn.ts'
import { useDocumentKey } from '../../../ui/keys/useDocumentKey.ts'
import { isMultiKey, useProjectListSelection } from '../../../ui/lists/useProjectListSelection.ts'
import { selectActiveModal } from '../../../ui/modal/state.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { DOUBLE_CLICK_NOTIFICATION_KEY, doubleClickNotificationState, openProjectTab } from '../../tabs/open.ts'

interface ProjectList {
  /** The ids in the order of the list. */
  projects: readonly string[]
  projectTabType: string
}

/** Handles clicks and keys on the cards of the home page. */
export function useProjectListBehaviour({ projects, projectTabType }: ProjectList) {
  const isActive = projectTabType !== 'archived'
  const items = useMemo(() => projects.map(id => ({ id })), [projects])
  const { selectedItems, isItemSelected, itemClicked, clearSelections } = useProjectListSelection(items, {
    initializationKey: projectTabType, // another tab starts without a selection
    // Asks the store at the moment of the call, so the answer follows a copy that ends without
    // this hook subscribing to it.
    getIsItemSelectable: id => !isBeingCopied(id),
  })
  const startHintTimer = useDoubleClickHint(isActive)

  useDocumentKey('Enter', event => {
    // A held key repeats its event and would open the project again and again. An open modal or
    // menu has its own use for Enter.
    if (!isActive || event.repeat || selectActiveModal(appStore.getState()) || isMenuOpen()) return
    const id = projectForEnter(event.target as Element, selectedItems, isItemSelected)
    if (!id) return
    event.preventDefault()
    openProjectTab(id, { trigger: 'entity_list_keyboard' })
  })

  return {
    isProjectSelected: isItemSelected,
    selectedProjects: selectedItems.map(({ id }) => id),
    clearSelectedProjects: clearSelections,
    projectClickHandler(event: BoxPress, id: string): void {
      const isPlain = event.type === 'click' && event.detail < 2 && !event.shiftKey && !isMultiKey(event)
      const others = selectedItems.filter(item => item.id !== id)
      // selectedItems is still the selection before this click, so the test comes before
      // itemClicked. The timer starts only if a plain click lands on an unselected card while at
      // most one is selected. With only a selected, a click on b starts it, but a click on a does
      // not, because others is then one shorter.
      if (isPlain && selectedItems.length < 2 && others.length === selectedItems.length) startHintTimer()
      itemClicked(event, id)
    },
  }
}

/** Returns the current records of projects, for a menu or a dialog. */
export function projectsOf(ids: readonly string[]): Project[] {
  const state = appStore.getState()
  // An id without a record adds nothing, so the result can be shorter than ids.
  return ids.flatMap(id => selectProjectById(state, id) ?? [])
}

function isBeingCopied(projectId: string): boolean {
  const { incompleteIngestions } = appStore.getState().projects
  return Object.values(incompleteIngestions).some(
    ingestion => ingestion.projectId === projectId && isUnfinished(ingestion),
  )
}

/** Returns the project that Enter opens: the card with the keyboard focus, or else the selected project. */
function projectForEnter(
  focused: Element,
  selected: readonly { id: string }[],
  isSelected: (id: string) => boolean,
): string | undefined {
  // These elements react to Enter themselves, or ask for it with data-hears-enter.
  if (focused.closest('a, button, input, select, textarea, [role=menu], [data-hears-enter]')) return
  const reached = focused.closest<HTMLElement>('[data-project]:focus-visible')?.dataset.project
  // A focused card that is part of the selection falls through to the selection rule. With a and b
  // selected, Enter on c opens c, but Enter on b opens nothing, since two are selected.
  if (reached && !isSelected(reached)) return reached
  return selected.length === 1 ? selected[0]!.id : undefined
}

const HINT_AFTER_MS = 3000
const SHOWN = 'shown-awaiting-user-doubleclick'

/**
 * Shows once how to open projects to a photographer who has only selected them for a while. Returns a function that
 * starts this time.
 */
function useDoubleClickHint(isActive: boolean): () => void {
  // A hint that was shown earlier but not completed appears again on the next mount.
  const [isShown, setShown] = useState(() => doubleClickNotificationState.get() === SHOWN)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  useEffect(() => {
    if (!isActive || !isShown) return
    const id = DOUBLE_CLICK_NOTIFICATION_KEY
    toast.info({ messageId: 'toast.home.doubleClickToOpen' }, { id, persistent: true })
    // Takes the toast away on unmount and when the archived tab is chosen; the effect shows it
    // again once isActive returns.
    return () => toast.clearToast(id)
  }, [isActive, isShown])
  return () => {
    if (!isActive || doubleClickNotificationState.get()) return
    // Each new selection starts the wait from zero, so only the last one counts.
    clearTimeout(timer.current)
    timer.current = setTimeout(() => {
      // The state may have become complete during the three seconds.
      if (doubleClickNotificationState.get() === 'complete') return
      doubleClickNotificationState.set(SHOWN)
      setShown(true)
    }, HINT_AFTER_MS)
  }
}
