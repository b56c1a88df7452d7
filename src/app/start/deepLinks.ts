/*
 * Maps the action named in a link's query to a piece of work, such as opening a tab or going to a
 * page. `runDeepLink` is the way in, and it hands the whole query to the chosen action, which
 * reads further parameters itself. Actions that need profiles or projects ask the shared store.
 * Work meant for a project's view is queued in `postOpenActions` before the project's tab is
 * opened.
 */
import { requestSupportPackUploadUrl } from '../../analytics/supportPack.ts'
import { appHistory } from '../../core/appHistory.ts'
import { isProjectViewRoute, routes } from '../../core/routes.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import { isProjectListed } from '../../projects/model/project.ts'
import { postOpenActions } from '../../projects/postOpenActions.ts'
import { selectActiveProjectId, selectProjectsByCreatedAt } from '../../projects/select.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { sortProfiles } from '../../styles/model/profile.ts'
import { openStylePreviews } from '../../styles/previews.ts'
import { type Profile, styleQueries } from '../../styles/profiles.ts'
import { apcController } from '../../training/automatic/controller.ts'
import { openNewStyle } from '../../training/tabs.ts'
import { startCatalogDiscovery } from '../../training/workflows.ts'
import { appStore } from '../store.ts'

/** The actions of the application's links, such as `orvelletessary://open?action=open-most-recent-project`. */
const actions: Record<string, (options: URLSearchParams) => unknown> = {
  'create-project': () => openDraftProject({ trigger: 'deep_link' }),
  'create-profile'() {
    startCatalogDiscovery()
    openNewStyle({ trigger: 'deep_link' })
  },
  'start-automatic-preset-creation': () => apcController.startApc({ openPill: true }),
  async 'preview-profile'(options) {
    const wanted = options.get('profile-id')
    if (!wanted) return
    const { data: profiles = [] } = await appStore.dispatch(styleQueries.endpoints.getProfiles.initiate())
    // Only a complete profile counts here, while `findProfile` takes the first one after sorting,
    // whatever its status.
    const newest = sortProfiles(profiles).find(({ status }) => status === 'complete')
    openStylePreviews(wanted === 'most-recent-user' ? (newest?.id ?? wanted) : wanted, 'deep_link')
  },
  'presets-home'() {
    tabManager.blur({ trigger: 'deep_link' })
    appHistory.push(routes.stylesHome)
  },
  async 'open-most-recent-project'(options) {
    const state = appStore.getState()
    const newest = selectProjectsByCreatedAt(state).find(isProjectListed)?.id
    if (!newest) return
    const next = options.get('action-after-open')
    if (next === 'open-scenes-view') postOpenActions.add(newest, 'onAfterOpen', next)
    if (next === 'open-ship-modal' || next === 'open-ship-modal-with-style') {
      // Both links queue the same action. Without a `profile-id`, its `profile` is undefined.
      const profile = await findProfile(options.get('profile-id'))
      postOpenActions.add(newest, 'onAfterOpen', 'open-ship-modal', { trigger: 'deep_link', profile })
    }
    // The state is read again, because the user may have moved on while `findProfile` waited. It
    // has to happen before `tabManager.open`, which itself changes what is active.
    const now = appStore.getState()
    const isShown = selectActiveProjectId(now) === newest && isProjectViewRoute(selectRoute(now))
    tabManager.open({ entityType: 'project', entityId: newest }, { trigger: 'deep_link' })
    // If the project is already in view, no opening is left to set off the queued actions, so they
    // are run here.
    if (isShown) postOpenActions.flush(newest, 'onAfterOpen')
  },
  'download-support-pack': () => tessaryApi.messages.send('download-support-pack'),
  'upload-support-pack': () => void requestSupportPackUploadUrl(false),
}

async function findProfile(id: string | null): Promise<Profile | undefined> {
  if (!id) return undefined
  const { data: profiles = [] } = await appStore.dispatch(styleQueries.endpoints.getProfiles.initiate())
  return id === 'most-recent-user' ? sortProfiles(profiles)[0] : profiles.find(profile => profile.id === id)
}

export function runDeepLink(link: string): void {
  const options = URL.parse(link)?.searchParams
  const action = options?.get('action')
  // `Object.hasOwn` keeps inherited names such as `toString` from being called as actions. A link
  // that cannot be parsed, or whose action is missing or unknown, does nothing.
  if (action && Object.hasOwn(actions, action)) actions[action]!(options!)
}
