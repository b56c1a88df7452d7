/*
 * Lays out the content of the people menu: a header for all people and the mode, a notice while
 * there is nothing complete to show, and the rows in sections. The people are split into key
 * people, others and ungrouped ones, and the split decides which headings and which toggle appear.
 * Choices are not kept here; clicks go up through the callbacks, and the new selection comes back
 * as props. The key people's highlight and the rescan are the exceptions, as they are dispatched
 * to the store directly.
 */
import type { MouseEvent, ReactNode } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import type { ListedPerson } from '../../../assessments/model/peopleOrder.ts'
import {
  selectKeySubjectHighlightVisible,
  selectMainPeople,
  selectSceneIdsByPerson,
} from '../../../assessments/select/people.ts'
import type { RootState } from '../../../core/store.ts'
import { selectIsFlagEnabled } from '../../../core/surroundings.ts'
import type { PersonFilterMode } from '../../../images/model/filter.ts'
import { selectImagesById } from '../../../images/select.ts'
import { rescanProject, setKeySubjectHighlightVisible } from '../../../projects/state.ts'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { cn } from '../../../ui/cn.ts'
import { CheckboxBox } from '../../../ui/forms/Checkbox.tsx'
import { useUiHost } from '../../../ui/host.tsx'
import { PeopleIcon } from '../../../ui/icons/PeopleIcon.tsx'
import { SmallKeyCap } from '../../../ui/keys/SmallKeyCap.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MenuDivider } from '../../../ui/menus/MenuParts.tsx'
import { MoreMenuButton } from '../../../ui/menus/MoreMenuButton.tsx'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { InfoTooltipIcon } from '../../../ui/tooltips/InfoTooltipIcon.tsx'
import { partitionPeople } from '../model/people.ts'
import { PersonFilterRow } from './PersonFilterRow.tsx'

/**
 * Each state except complete brings up the notice. Of these, needs_refresh and no_people offer a
 * rescan, while scanning shows a spinner and the percentage.
 */
export type PeopleScanState = 'scanning' | 'needs_refresh' | 'no_people' | 'complete'

interface PeopleFilterMenuProps {
  projectId: string
  /**
   * Whether the menu has been drawn. Until then it contains only the visible rows, because all people of a wedding
   * would delay it.
   */
  isPainted: boolean
  scanState: PeopleScanState
  /**
   * Shown only in the notice for scanning.
   */
  percentComplete: number
  people: readonly ListedPerson[]
  /**
   * Empty means that no person is filtered for, which the header shows as all people.
   */
  chosenIds: readonly string[]
  mode: PersonFilterMode
  onMode: (mode: PersonFilterMode) => void
  onPerson: (event: MouseEvent | null, id: string) => void
  onAll: () => void
  /** Whether people who appear in few scenes are listed too. */
  showsUngrouped: boolean
  onUngrouped: (isShown: boolean) => void
}

/**
 * The rest object holds the mode as well as the callbacks, hence on.mode below.
 */
export function PeopleFilterMenu({
  projectId,
  isPainted,
  scanState,
  percentComplete,
  people,
  chosenIds,
  showsUngrouped,
  ...on
}: PeopleFilterMenuProps) {
  const isKeyOffered = useSelector((state: RootState) => selectIsFlagEnabled(state, 'keySubjectHighlight'))
  const scenes = useSelector(selectSceneIdsByPerson)
  const main = useSelector(selectMainPeople)
  // Without the flag nobody counts as a key person. Everyone then falls into the other two groups,
  // and both section headings disappear.
  const { key, others, ungrouped } = partitionPeople(people, isKeyOffered ? main : nobody, scenes)
  // If there are no others, the ungrouped people are listed whatever the switch says, and the
  // toggle below is not drawn. Otherwise they follow the others on request: 5 others and 200
  // ungrouped people give 5 rows, or 205 when expanded.
  const listed = !others.length || showsUngrouped ? [...others, ...ungrouped] : others

  // The second argument is the number of rows in the section above. After 3 key people, only the
  // first 4 rows of the next section count as in sight. Before the menu is painted each section is
  // cut separately, so at most 14 rows are drawn.
  const rows = (list: readonly ListedPerson[], seenBefore = 0) =>
    (isPainted ? list : list.slice(0, ROWS_IN_SIGHT)).map((person, index) => (
      <PersonFilterRow
        key={person.id}
        projectId={projectId}
        person={person}
        isInSight={seenBefore + index < ROWS_IN_SIGHT}
        isChosen={chosenIds.includes(person.id)}
        onToggle={event => on.onPerson(event, person.id)}
      />
    ))
  // The prop keeps its old value during this call, so its negation is the new state in both the
  // callback and the event.
  function toggleUngrouped() {
    on.onUngrouped(!showsUngrouped)
    track('people_filter_ungrouped_toggled', {
      project_id: projectId,
      expanded: !showsUngrouped,
      ungrouped_count: ungrouped.length,
    })
  }

  // All people is ticked both when nobody is chosen and when everybody is. The notice does not
  // replace the rows: people who are already known while the project is still being scanned are
  // listed beneath it.
  return (
    <>
      <Header
        isAll={!chosenIds.length || chosenIds.length === people.length}
        mode={scanState === 'complete' ? on.mode : null}
        onAll={on.onAll}
        onMode={on.onMode}
      />
      <MenuDivider />
      {scanState !== 'complete' && (
        <ScanNotice projectId={projectId} state={scanState} percentComplete={percentComplete} />
      )}
      {key.length > 0 && (
        <>
          <KeyPeopleHeader projectId={projectId} keyCount={key.length} peopleCount={people.length} />
          {rows(key)}
        </>
      )}
      {isKeyOffered && listed.length > 0 && (
        <SectionHeader
          label={<Message id="toolbar.filters.people.everyoneElse" />}
          info={<Message id="toolbar.filters.people.everyoneElseInfo" />}
          hasBorder={key.length > 0}
        />
      )}
      {rows(listed, key.length)}
      {others.length > 0 && ungrouped.length > 0 && (
        <>
          <MenuDivider />
          <LinkButton role="menuitem" className="px-4 py-2 text-left text-12" onClick={toggleUngrouped}>
            <Message
              id={showsUngrouped ? 'toolbar.filters.people.hideUngrouped' : 'toolbar.filters.people.showUngrouped'}
            />
          </LinkButton>
        </>
      )}
    </>
  )
}
/**
 * Stands in for the main people, so that partitionPeople finds no key person.
 */
const nobody: ReadonlySet<string> = new Set()
/**
 * Rows treated as visible when the menu opens. Seven rows of 68 pixels take 476, close to the
 * menu's greatest height of 520. A larger number makes the first drawing slower, a smaller one
 * leaves visible rows without details at first.
 */
const ROWS_IN_SIGHT = 7

interface HeaderProps {
  isAll: boolean
  /** Null if there are no people to choose from. */
  mode: PersonFilterMode | null
  onAll: () => void
  onMode: (mode: PersonFilterMode) => void
}
/**
 * While the mode is null the button is disabled, and the mode link and the number of images are
 * left out.
 */
function Header({ isAll, mode, onAll, onMode }: HeaderProps) {
  const { t, formatNumber } = useTranslation()
  // This is the length of the list of image ids; the choice of people is not applied to it here.
  const total = useSelector((state: RootState) => selectImagesById(state).ids.length)
  // The link shows the mode in force, and a click on it switches to the other one.
  return (
    <div className="flex items-center justify-between gap-4 px-4 py-1 text-14">
      <button
        type="button"
        role="menuitemcheckbox"
        aria-checked={isAll}
        disabled={!mode}
        onClick={onAll}
        className="flex items-center gap-2 disabled:opacity-50"
      >
        <CheckboxBox isSelected={isAll} isHeader />
        {t('toolbar.filters.people.allPeople')}
      </button>
      {mode && (
        <span className="ml-auto text-12 text-shadyLady dark:text-tyranus">
          <Message
            id="toolbar.filters.people.showPhotosWith"
            values={{
              mode: (
                <LinkButton role="menuitem" onClick={() => onMode(mode === 'mode:any' ? 'mode:all' : 'mode:any')}>
                  {t(mode === 'mode:any' ? 'toolbar.filters.people.mode.any' : 'toolbar.filters.people.mode.all')}
                </LinkButton>
              ),
            }}
          />
        </span>
      )}
      {mode && <span className="tabular-nums">{formatNumber(total)}</span>}
    </div>
  )
}

interface SectionHeaderProps {
  label: ReactNode
  info: ReactNode
  /**
   * Set when another section stands above, so that the line separates the two.
   */
  hasBorder?: boolean
  children?: ReactNode
}
/**
 * Children come after the info icon in the same flex row, so a child with ml-auto moves to the
 * right edge.
 */
const SectionHeader = ({ label, info, hasBorder, children }: SectionHeaderProps) => (
  <div
    className={cn(
      'flex items-center gap-2 px-4 pt-3 pb-1 font-bold text-12',
      hasBorder && 'mt-4 border-cinderBlock border-t dark:border-white/10',
    )}
  >
    {label}
    <InfoTooltipIcon text={info} size={12} contentContainerClassName="max-w-[300px]!" />
    {children}
  </div>
)

interface KeyPeopleHeaderProps {
  projectId: string
  keyCount: number
  peopleCount: number
}
/**
 * The checkbox in the small menu sets the highlight for this project. It calls none of the
 * filter's callbacks, so the chosen people stay as they are.
 */
function KeyPeopleHeader({ projectId, keyCount, peopleCount }: KeyPeopleHeaderProps) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const isVisible = useSelector((state: RootState) => selectKeySubjectHighlightVisible(state, projectId))
  // The result may be missing, in which case the key cap below gets an empty text.
  const keys = useUiHost().useShortcut('toggle-face-panel')
  // Shared by both events, so that they describe the same project and number of key people.
  const context = { project_id: projectId, key_people_count: keyCount }

  // Store and event both get the negated value from this render, so the event reports the state
  // after the click.
  function toggle() {
    dispatch(setKeySubjectHighlightVisible({ projectId, visible: !isVisible }))
    track('people_filter_key_highlight_toggled', { ...context, visible: !isVisible, people_available: peopleCount })
  }
  return (
    <SectionHeader
      label={t('toolbar.filters.people.keyPeople')}
      info={
        isVisible ? (
          <Message
            id="toolbar.filters.people.keyPeopleInfo.on"
            values={{ shortcut: <SmallKeyCap shortcutKey={keys?.comboString ?? ''} /> }}
          />
        ) : (
          t('toolbar.filters.people.keyPeopleInfo.off')
        )
      }
    >
      <MoreMenuButton
        rootClassName="ml-auto"
        popupClassName="w-72"
        onOpenChange={isOpen =>
          isOpen && track('people_filter_key_highlight_menu_opened', { ...context, visible: isVisible })
        }
        options={[
          {
            type: 'checkbox',
            isSelected: isVisible,
            onClick: toggle,
            content: (
              <>
                {t('toolbar.filters.people.highlightMenu.checkbox')}
                <InfoTooltipIcon
                  text={t('toolbar.filters.people.highlightMenu.info')}
                  contentContainerClassName="w-[228px]!"
                />
              </>
            ),
          },
        ]}
      />
    </SectionHeader>
  )
}

interface ScanNoticeProps {
  projectId: string
  /**
   * Leaving out complete means that the table of texts needs no entry for it, and a new state
   * without texts fails the type check.
   */
  state: Exclude<PeopleScanState, 'complete'>
  percentComplete: number
}
/** Explains why there are no people to choose from. */
function ScanNotice({ projectId, state, percentComplete }: ScanNoticeProps) {
  const dispatch = useDispatch()
  // Passed to the message as a value that takes text, so the translation can decide which words
  // form the link.
  const rescan = (text: ReactNode) => (
    <LinkButton role="menuitem" onClick={() => dispatch(rescanProject({ id: projectId }))}>
      {text}
    </LinkButton>
  )
  // Each entry is a pair of title and text in this order, because the pair is unpacked by position
  // below.
  const texts = {
    scanning: [
      <Message key="title" id="toolbar.filters.people.loading.title" />,
      <Message key="text" id="toolbar.filters.people.loading.subtitle" values={{ percentComplete }} />,
    ],
    needs_refresh: [
      <Message key="title" id="toolbar.filters.people.modelMissing.title" />,
      <Message key="text" id="toolbar.filters.people.modelMissing.subtitle" values={{ rescan }} />,
    ],
    no_people: [
      <Message key="title" id="toolbar.filters.people.empty.title" />,
      <Message key="text" id="toolbar.filters.people.empty.subtitle" values={{ rescan }} />,
    ],
  }
  const [title, text] = texts[state]
  return (
    <div role="status" className="m-2 flex flex-col items-center gap-1 bg-caspar px-6 py-8 text-center dark:bg-tui">
      <span className="mb-2 text-cinderBlock dark:text-tyranus">
        {state === 'scanning' ? <Spinner variant="circular" size={24} /> : <PeopleIcon size={32} />}
      </span>
      <span className="text-18">{title}</span>
      <span className="text-11">{text}</span>
    </div>
  )
}
