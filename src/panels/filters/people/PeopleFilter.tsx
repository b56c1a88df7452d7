/*
 * Draws the toolbar button and popup for filtering by person, and turns clicks into values of the
 * SHOW_BY_PERSON filter. The chosen people are read back from the effective filters, while local
 * state holds the mode for the next choice and whether rarely seen people are listed. Changes to
 * the filter go through choose, which stores the new value and then reports it. Beside this,
 * usePeopleScan fetches the people while the menu is open and derives the state and percentage
 * that button, tooltip and menu share.
 */
import { type MouseEvent, useDeferredValue, useEffect, useState } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { peopleQueries } from '../../../assessments/people.ts'
import { personDisplayName, selectPeopleFilterState, selectPeopleSorted } from '../../../assessments/select/people.ts'
import type { AppStore, RootState } from '../../../core/store.ts'
import { selectEffectiveFilters } from '../../../filters/activeFilters.ts'
import { setFilterValues } from '../../../filters/clicks.ts'
import { allButOneValues, type PersonFilterMode, parsePersonFilterParam } from '../../../images/model/filter.ts'
import { selectActiveProjectId, selectArePeopleReady, selectIsPersonFilterMenuOpen } from '../../../projects/select.ts'
import { setPersonFilterMenuOpen } from '../../../projects/state.ts'
import { selectAssessmentProgress } from '../../../projects/workflows/progress.ts'
import { PeopleIcon } from '../../../ui/icons/PeopleIcon.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MenuPopup, menuPopupZIndex } from '../../../ui/menus/MenuPopup.tsx'
import { isAllButOne } from '../FilterMenu.tsx'
import { FilterMenuButton } from '../FilterMenuButton.tsx'
import { processingValues } from '../model/processing.ts'
import { PeopleFilterMenu, type PeopleScanState } from './PeopleFilterMenu.tsx'

/**
 * The key remounts the filter for another project, so the waiting mode and the list of ungrouped
 * people start afresh.
 */
export function PeopleFilter() {
  const projectId = useSelector(selectActiveProjectId)
  return projectId && <PeopleFilterOf key={projectId} projectId={projectId} />
}

function PeopleFilterOf({ projectId }: { projectId: string }) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const dispatch = useDispatch()
  const open = useSelector(selectIsPersonFilterMenuOpen)
  // Follows open in a deferred render, so the menu can appear with a few rows before the full list
  // is drawn.
  const isPainted = useDeferredValue(open)
  const people = useSelector(selectPeopleSorted)
  const param = useSelector((state: RootState) => selectEffectiveFilters(state).SHOW_BY_PERSON?.param) ?? none
  const { personIds, mode: modeInForce } = parsePersonFilterParam(param)
  // With nobody chosen there is no filter value to carry a mode, so a mode picked in the menu
  // waits here for the first person.
  const [nextMode, setNextMode] = useState<PersonFilterMode>('mode:any')
  const mode = personIds.length ? modeInForce : nextMode
  const [showsUngrouped, setShowsUngrouped] = useState(false)
  const scan = usePeopleScan(projectId, people.length, open)

  // Replaces the whole filter value, with the mode as the last entry: a and b with mode:any become
  // ['a', 'b', 'mode:any']. Null or an empty list clears the filter, so a mode is not stored
  // without people.
  function choose(ids: readonly string[] | null, mode: PersonFilterMode) {
    setFilterValues(store, 'SHOW_BY_PERSON', ids?.length ? [...ids, mode] : null)
    track('people_filter_used', {
      project_id: projectId,
      people_selected: ids?.length ?? 0,
      people_available: people.length,
      mode: mode === 'mode:all' ? 'all' : 'any',
    })
  }
  // Toggles one person: with a and b chosen, clicking b leaves a, and clicking c gives a, b, c.
  // The all-but-one click needs a mouse event and at least two people; the keyboard passes null
  // and so always toggles.
  function clickPerson(event: MouseEvent | null, id: string) {
    const all = people.map(person => person.id)
    if (event && isAllButOne(event) && all.length > 1) choose(allButOneValues(all, id, personIds), mode)
    else choose(personIds.includes(id) ? personIds.filter(other => other !== id) : [...personIds, id], mode)
  }
  // The mode is remembered even while people are chosen, so it still holds after they are cleared.
  function setMode(mode: PersonFilterMode) {
    setNextMode(mode)
    if (personIds.length) choose(personIds, mode)
  }
  function setOpen(isOpen: boolean) {
    dispatch(setPersonFilterMenuOpen({ isOpen }))
    // Only opening is reported, not closing.
    if (isOpen)
      track('people_filter_menu_opened', {
        project_id: projectId,
        people_available: people.length,
        scan_state: scan.state,
      })
  }

  // The button gets the name of the first chosen person, or an empty name if that id is not in the
  // list.
  const chosen = people.find(({ id }) => id === personIds[0])
  const label = t('toolbar.filters.people.ariaLabel')
  return (
    <MenuPopup
      open={open}
      setOpen={setOpen}
      label={label}
      offset={6}
      zIndex={menuPopupZIndex}
      maxHeight={Math.min(520, innerHeight - 100)}
      popupClassName="w-[440px]"
      host={
        <FilterMenuButton
          icon={<PeopleIcon size={16} isActive={personIds.length > 0} />}
          aria-label={label}
          isActive={personIds.length > 0}
          isOpen={open}
          percentComplete={scan.percentComplete}
          tooltip={t({ id: 'toolbar.filters.people.tooltip', values: processingValues(scan, t) })}
          onClick={() => setOpen(!open)}
        >
          {t({
            id: 'toolbar.filters.people.buttonLabel',
            values: { count: personIds.length, name: chosen ? personDisplayName(chosen, t) : '' },
          })}
        </FilterMenuButton>
      }
    >
      {open && (
        <PeopleFilterMenu
          projectId={projectId}
          isPainted={isPainted}
          scanState={scan.state}
          percentComplete={scan.percentComplete}
          people={people}
          chosenIds={personIds}
          mode={mode}
          onMode={setMode}
          onPerson={clickPerson}
          onAll={() => choose(null, mode)}
          showsUngrouped={showsUngrouped}
          onUngrouped={setShowsUngrouped}
        />
      )}
    </MenuPopup>
  )
}
const none: readonly never[] = []

/** Returns how far the engine has got with recognising people. While the menu is open, the people are read at once. */
function usePeopleScan(projectId: string, count: number, isOpen: boolean) {
  const isReady = useSelector((state: RootState) => selectArePeopleReady(state, projectId))
  const needsRefresh = useSelector((state: RootState) => selectPeopleFilterState(state, projectId) === 'needs_refresh')
  const progress = useSelector(selectAssessmentProgress)
  const dispatch = useDispatch<AppStore['dispatch']>()
  // This only reads the state of the cached query; the effect below starts the request.
  const query = useSelector(peopleQueries.endpoints.getPeople.select(projectId))
  const isWanted = isOpen && isReady
  // Holds a subscription while the menu is open and the people are ready. The cleanup releases it
  // when the menu closes or the project changes, so the cache entry is not kept alive for a closed
  // menu.
  useEffect(() => {
    if (!isWanted) return
    const held = dispatch(peopleQueries.endpoints.getPeople.initiate(projectId))
    return () => held.unsubscribe()
  }, [isWanted, projectId, dispatch])

  const done = { percentComplete: 100, timeRemaining: null }
  const isAnswered = query.isSuccess || query.isError
  // An empty list counts as scanning while the open menu waits for its answer, so the menu does
  // not report that there are no people too early. A failed query counts as an answer too, which
  // ends the waiting.
  const state = ((): PeopleScanState => {
    if (!isReady || (!count && isOpen && !isAnswered)) return 'scanning'
    if (count) return 'complete'
    return needsRefresh ? 'needs_refresh' : 'no_people'
  })()
  if (isReady) return { state, ...done }
  // Capped so the button does not look finished before the people are ready: a progress of 99 is
  // shown as 95. The cap must come after the spread to override its percentage.
  return { state, ...progress, percentComplete: Math.min(progress.percentComplete, 95) }
}
