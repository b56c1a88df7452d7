import { requestSupportPackUploadUrl } from '../../analytics/supportPack.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { appStore } from '../store.ts'

/** What a link of the application's scheme can ask for: `orvelletessary://open?action=open-most-recent-project`. */
const actions: Record<string, (options: URLSearchParams) => void> = {
  'create-project': () => openDraftProject({ trigger: 'deep_link' }),
  'open-most-recent-project'() {
    const newest = Object.keys(appStore.getState().projects.projects).at(-1) // the engine lists them by age
    if (newest) tabManager.open({ entityType: 'project', entityId: newest }, { trigger: 'deep_link' })
  },
  'download-support-pack': () => tessaryApi.messages.send('download-support-pack'),
  'upload-support-pack': () => void requestSupportPackUploadUrl(false),
}

export function runDeepLink(link: string): void {
  const options = URL.parse(link)?.searchParams
  const action = options?.get('action')
  if (action && Object.hasOwn(actions, action)) actions[action]!(options!)
}
