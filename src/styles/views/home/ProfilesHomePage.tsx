/*
 * Draws the home page of presets: a toolbar that acts on the selection above a grid of up to three
 * sections. The query result is split into sections, and these are joined again in display order
 * for the selection hook. Boxes hand their clicks to that hook, while a click that reaches the
 * grid's container clears the selection. Each query result is also searched for failed trainings,
 * and the ones not yet reported go into a single toast.
 */
import { type ReactNode, useEffect, useId, useMemo } from 'react'
import { useSelector } from 'react-redux'
import { EntityBox } from '../../../ui/home/EntityBox.tsx'
import { HomeLayout } from '../../../ui/home/HomeLayout.tsx'
import { NewBoxPlusIcon } from '../../../ui/home/NewBoxPlusIcon.tsx'
import { PageHeader } from '../../../ui/home/PageHeader.tsx'
import { homePagePadding, PageToolbar } from '../../../ui/home/PageToolbar.tsx'
import { useProjectListSelection } from '../../../ui/lists/useProjectListSelection.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { toast } from '../../../ui/toasts/toast.ts'
import { groupProfilesBySection } from '../../model/profile.ts'
import { type Profile, styleQueries } from '../../profiles.ts'
import { failedProfilesWithToastShown } from '../../remembered.ts'
import { selectHasEverCreatedPersonalProfile } from '../../select.ts'
import { startStyleCreation, useTraining } from '../../training.ts'
import { ProfilesSectionHeader } from '../ProfilesSectionHeader.tsx'
import { EmptyPersonalStylesBanner } from './EmptyPersonalStylesBanner.tsx'
import { ProfileBox } from './ProfileBox.tsx'
import { ProfilesToolbar } from './ProfilesToolbar.tsx'

/** Lists all presets: the photographer's own, the built-in ones, and those of artists. */
export function ProfilesHomePage() {
  const { t } = useTranslation()
  const { data, isLoading, isFetching } = styleQueries.endpoints.getProfiles.useQuery()
  // `data` is undefined until the first result arrives, so the sections start out empty rather
  // than missing.
  const sections = useMemo(() => groupProfilesBySection(data ?? []), [data])
  // Joined in the order in which the page draws the sections, so that the order known to the
  // selection hook matches the one on screen.
  const all = useMemo(() => [...sections.personal, ...sections.core, ...sections.artist], [sections])
  const { selectedItems, isItemSelected, itemClicked, clearSelections } = useProjectListSelection(all)
  useAnnounceFailures(data)

  const hasCreatedOne = useSelector(selectHasEverCreatedPersonalProfile)
  // A refetch shows the spinner only while there is nothing to draw; with presets on screen the
  // grid stays. The last test waits for the answer that `isNew` needs, as the page could otherwise
  // draw the ordinary section first and then swap it for the banner.
  const isWaiting = isLoading || (isFetching && !all.length) || hasCreatedOne === 'loading'
  const canTrain = !!useTraining()
  // All three must hold. Without training, an empty personal section is still drawn with its
  // header and no boxes.
  const isNew = canTrain && hasCreatedOne === 'no' && !sections.personal.length
  // Used by all three sections, which share one selection. Every box gets the whole selection
  // besides its own state.
  const boxes = (profiles: readonly Profile[]) =>
    profiles.map(profile => (
      <ProfileBox
        key={profile.id}
        profile={profile}
        selectedProfiles={selectedItems}
        isSelected={isItemSelected(profile.id)}
        clickHandler={itemClicked}
      />
    ))
  return (
    <HomeLayout
      header={<PageHeader text={t('profiles.home.header')} />}
      toolbar={<PageToolbar RHS={<ProfilesToolbar selectedProfiles={selectedItems} />} />}
      grid={
        isWaiting ? (
          <div className="flex h-[60vh] items-center justify-center">
            <Spinner variant="circular" size={32} />
          </div>
        ) : (
          // biome-ignore lint/a11y/noStaticElementInteractions: only a mouse click can land beside the boxes
          // biome-ignore lint/a11y/useKeyWithClickEvents: see above
          <div onClick={clearSelections} className={`flex grow flex-col gap-10 py-8 ${homePagePadding}`}>
            {isNew ? (
              <EmptyPersonalStylesBanner />
            ) : (
              <ProfilesSectionGrid section="userStyles">
                {canTrain && <NewProfileBox />}
                {boxes(sections.personal)}
              </ProfilesSectionGrid>
            )}
            <ProfilesSectionGrid section="coreStyles">{boxes(sections.core)}</ProfilesSectionGrid>
            {sections.artist.length > 0 && (
              <ProfilesSectionGrid section="artistStyles">{boxes(sections.artist)}</ProfilesSectionGrid>
            )}
          </div>
        )
      }
    />
  )
}

interface ProfilesSectionGridProps {
  /**
   * Derived from the header's own props, so a name that the header does not accept fails to
   * compile.
   */
  section: Parameters<typeof ProfilesSectionHeader>[0]['section']
  children: ReactNode
}

function ProfilesSectionGrid({ section, children }: ProfilesSectionGridProps) {
  // Names the list after its header for screen readers. Each section gets an id of its own, so
  // several on one page do not clash.
  const headingId = useId()
  return (
    <section className="border-cinderBlock border-b pb-10 last:border-0 dark:border-white/10">
      <ProfilesSectionHeader id={headingId} section={section} />
      {/* biome-ignore lint/a11y/useSemanticElements: its items are boxes, not `li` elements */}
      <div
        role="list"
        aria-labelledby={headingId}
        className="mt-5 grid grid-cols-[repeat(auto-fill,minmax(20rem,1fr))] gap-5"
      >
        {children}
      </div>
    </section>
  )
}

/**
 * Comes first in the personal section. It takes the role of a list item because the surrounding
 * list is a `div` with the role of a list.
 */
const NewProfileBox = () => (
  <EntityBox role="listitem" noBorder className="min-h-[278px]">
    <button
      type="button"
      data-testid="create-new-profile"
      onClick={event => {
        // The container around the sections clears the selection on clicks that bubble up to it.
        // Stopping this one keeps the selection while the creation starts.
        event.stopPropagation()
        startStyleCreation({ trigger: 'entity_list_click' })
      }}
      className="group flex size-full flex-col items-center justify-center gap-3 rounded-sm bg-pukeko px-8 text-center text-white -outline-offset-6 outline-white"
    >
      <b className="font-semibold text-19">
        <Message id="profiles.home.newBox.header" />
      </b>
      <span className="mb-2 text-13 leading-5">
        <Message id="profiles.home.newBox.description" />
      </span>
      <NewBoxPlusIcon />
    </button>
  </EntityBox>
)

/** Reports each failed training once. */
function useAnnounceFailures(profiles: readonly Profile[] | undefined): void {
  useEffect(() => {
    const failed = profiles?.filter(({ status }) => status === 'failed') ?? []
    const announced = failedProfilesWithToastShown.get()
    // An id that is absent from the record counts as not announced.
    const unannounced = failed.filter(({ id }) => !announced[id])
    // Without a new failure the record is not rewritten either, so ids that no longer fail stay in
    // it until the next new one.
    if (!unannounced.length) return
    const names = unannounced.map(({ name }) => name).join(', ')
    toast.error({ messageId: 'profiles.home.toast.profileCreationFailed', values: { profiles: names } })
    // Built from all current failures, not just the new ones, so that those reported earlier are
    // kept. If `a` is in the record and both `a` and `b` have failed, the toast names `b` and the
    // new record holds both.
    failedProfilesWithToastShown.set(Object.fromEntries(failed.map(({ id }) => [id, true])))
  }, [profiles])
}
