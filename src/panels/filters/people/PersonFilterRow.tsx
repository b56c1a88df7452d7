/*
 * Draws the row of one person: a checkbox, an editable name, a strip of scenes, sample faces and
 * the number of photographs. A row out of sight starts with just the checkbox and plain name, and
 * gets its details once useNearness learns that the browser is rendering it. The details read
 * faces and scenes from the store, and a rename is sent from the name itself. The row does not
 * keep whether it is chosen; clicks and keys go to onToggle, and the answer returns as a prop.
 */
import { type MouseEvent, useCallback, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { type ListedPerson, sampleFaces } from '../../../assessments/model/peopleOrder.ts'
import { peopleQueries, selectPeopleData } from '../../../assessments/people.ts'
import { personDisplayName, selectSceneIdsByPerson } from '../../../assessments/select/people.ts'
import { quorrinPreviewUrl } from '../../../clients/engine/address.ts'
import type { AppStore } from '../../../core/store.ts'
import { selectSceneGroups, selectSceneIdByImageId } from '../../../images/select.ts'
import { cn } from '../../../ui/cn.ts'
import { CheckboxBox } from '../../../ui/forms/Checkbox.tsx'
import { InlineEditableText } from '../../../ui/forms/InlineEditableText.tsx'
import { PeopleIcon } from '../../../ui/icons/PeopleIcon.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { sceneStretches } from '../model/people.ts'

interface PersonFilterRowProps {
  projectId: string
  person: ListedPerson
  isChosen: boolean
  /** Whether the row is visible as soon as the menu opens. */
  isInSight: boolean
  /** The event is null when the keyboard was used. */
  onToggle: (event: MouseEvent | null) => void
}

/**
 * The whole row acts as the checkbox. A tabIndex of -1 keeps it out of the tab order but lets code
 * focus it.
 */
export function PersonFilterRow({ projectId, person, isChosen, isInSight, onToggle }: PersonFilterRowProps) {
  const { t } = useTranslation()
  const { isNear, watch } = useNearness(isInSight)
  const name = personDisplayName(person, t)
  return (
    <div
      ref={watch}
      role="menuitemcheckbox"
      aria-checked={isChosen}
      aria-label={name}
      tabIndex={-1}
      onClick={onToggle}
      onKeyDown={event => {
        if (event.key !== 'Enter' && event.key !== ' ') return
        // The space key would otherwise scroll the list.
        event.preventDefault()
        onToggle(null)
      }}
      // rows that are not visible are neither laid out nor loaded, because a wedding has hundreds of people
      style={{ contentVisibility: 'auto', containIntrinsicHeight: 68 }}
      className="flex h-17 shrink-0 cursor-pointer items-center gap-3 px-4 text-14 outline-none hover:bg-ballBearing focus-visible:bg-ballBearing dark:focus-visible:bg-white/10 dark:hover:bg-white/10"
    >
      <CheckboxBox isSelected={isChosen} />
      {isNear ? <PersonDetails projectId={projectId} person={person} name={name} /> : name}
    </div>
  )
}

/**
 * Returns whether a row is, or has been, close to the visible area. Drawing hundreds of people at once would delay the
 * menu.
 */
function useNearness(isInSight: boolean) {
  // The argument is only the starting value, so a later change of it has no effect on a mounted
  // row.
  const [isNear, setNear] = useState(isInSight)
  // The empty dependencies keep this ref callback the same across renders; a new function each
  // time would make React detach and attach the listener again. The returned function removes the
  // listener.
  const watch = useCallback((row: HTMLElement | null) => {
    // Goes from false to true only. A row that scrolls away is skipped again but keeps its
    // details, so its faces need not be mounted anew on return.
    const note = (event: Event) => setNear(near => near || !(event as ContentVisibilityAutoStateChangeEvent).skipped)
    row?.addEventListener('contentvisibilityautostatechange', note)
    return () => row?.removeEventListener('contentvisibilityautostatechange', note)
  }, [])
  return { isNear, watch }
}

interface PersonDetailsProps extends Pick<PersonFilterRowProps, 'projectId' | 'person'> {
  name: string
}

function PersonDetails({ projectId, person, name }: PersonDetailsProps) {
  const { formatNumber } = useTranslation()
  // Data that is not loaded, or has no entry for this person, counts as no faces and gives a
  // number of 0.
  const faces = useSelector(selectPeopleData)?.facesByPersonId[person.id] ?? []
  const sceneIds = useSelector(selectSceneIdByImageId)
  // Counts photographs rather than faces. Background faces are left out, and the set merges faces
  // in the same photograph: faces in photographs 1, 1 and 2 plus a background face in 3 give 2.
  const photographs = new Set(faces.filter(({ background }) => !background).map(({ assetId }) => assetId)).size
  return (
    <>
      <div data-private className="flex w-[120px] shrink-0 flex-col gap-1">
        <PersonName projectId={projectId} person={person} name={name} />
        <PersonSceneStrip personId={person.id} />
      </div>
      <div data-private className="flex grow gap-1">
        {sampleFaces(faces, id => sceneIds.get(id)).map(({ id }) => (
          <PersonFaceThumbnail key={id} projectId={projectId} faceId={id} width={50} height={60} />
        ))}
      </div>
      <span className="tabular-nums">{formatNumber(photographs)}</span>
    </>
  )
}

/**
 * The events of one rename share the same data, in which a null name marks a person who was named
 * automatically.
 */
function PersonName({ projectId, person, name }: PersonDetailsProps) {
  const store = useStore() as AppStore
  const eventData = {
    project_id: projectId,
    person_id: person.id,
    was_auto_named: person.name === null,
    source: 'people_filter',
  } as const

  async function rename(text: string) {
    const newName = text.trim()
    // Text that matches the shown name or the person's displayName, after trimming, counts as
    // cancelled, and no request is sent.
    if (newName === name || newName === person.displayName) return track('person_rename_cancelled', eventData)
    // The request starts here and is awaited only after the submission has been reported, so that
    // event does not wait for the engine.
    const renaming = store.dispatch(
      peopleQueries.endpoints.renamePerson.initiate({ projectId, personId: person.id, name: newName }),
    )
    track('person_rename_submitted', { ...eventData, new_name_length: newName.length })
    // The promise of an RTK Query mutation resolves with an error field instead of rejecting, so a
    // failure is found here without a catch.
    const { error } = await renaming
    if (error) track('person_rename_failed', { ...eventData, error: JSON.stringify(error) })
  }
  return (
    <InlineEditableText
      value={name}
      onChange={rename}
      onEditStart={() => track('person_rename_started', eventData)}
      onEditCancel={() => track('person_rename_cancelled', eventData)}
      hoverClassName="hover:underline"
      inputProps={{ maxLength: 200 }}
    />
  )
}

/** Shows in which parts of the shoot a person appears. */
function PersonSceneStrip({ personId }: { personId: string }) {
  const { t } = useTranslation()
  const all = useSelector(selectSceneGroups).names
  const seen = useSelector(selectSceneIdsByPerson).get(personId)
  // Without scenes there is nothing to divide the strip by.
  if (!all.length) return null
  // Scenes get equal widths whatever their number of photographs: of 4 scenes, the second alone
  // starts at 25% and is 25% wide. The strip is 80 pixels wide, so one scene of 200 would take 0.4
  // pixels; the minimum width keeps it visible. A person without known scenes gets an empty strip.
  return (
    <Tooltip text={t('toolbar.filters.people.minimapTooltip')}>
      <div className="relative h-1 w-20 bg-cinderBlock dark:bg-gumboot">
        {sceneStretches(all, seen ?? new Set()).map(({ start, end }) => (
          <span
            key={start}
            className="absolute inset-y-0 min-w-px bg-bulbasaur"
            style={{ left: `${start * 100}%`, width: `${(end - start) * 100}%` }}
          />
        ))}
      </div>
    </Tooltip>
  )
}

interface PersonFaceThumbnailProps {
  projectId: string
  faceId: string
  width?: number
  height?: number
}
/**
 * A failed image is replaced by an icon for as long as the component stays mounted. To show
 * another face, callers should give a new key, as PersonDetails does with the face id.
 */
export function PersonFaceThumbnail({ projectId, faceId, width = 80, height = 80 }: PersonFaceThumbnailProps) {
  const { t } = useTranslation()
  const [hasFailed, setFailed] = useState(false)
  // Image and placeholder share this look, so a failed image does not shift the row.
  const look = { style: { width, height }, className: 'shrink-0 rounded-sm bg-ballBearing object-cover dark:bg-tui' }
  if (hasFailed)
    return (
      <span {...look} className={cn(look.className, 'flex items-center justify-center text-robotFriend')}>
        <PeopleIcon />
      </span>
    )
  // Lazy loading lets the browser put off the request until the image comes near the visible area.
  return (
    <img
      {...look}
      src={`${quorrinPreviewUrl}/projects/${projectId}/faces/${faceId}/preview`}
      alt={t('toolbar.filters.people.faceThumbnailAlt')}
      loading="lazy"
      draggable={false}
      onError={() => setFailed(true)}
    />
  )
}
