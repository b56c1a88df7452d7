import { useState } from 'react'
import { useStore } from 'react-redux'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { log } from '../core/log.ts'
import { appStore, type RootState } from '../core/store.ts'
import { resetAllPrompts } from '../guidance/resetAllPrompts.ts'
import { selectDemoModeEnabled, selectDemoProjectPath } from '../preferences/select.ts'
import { readProjects } from '../projects/requests.ts'
import { createProjectFlow } from '../projects/state.ts'
import { Message } from '../ui/locales/Message.tsx'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import type { ConfirmationOptions } from '../ui/modal/requests.ts'
import { hideModal, showModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'
import { deleteProjectsNow } from './deletion.ts'
import { openDraftProject } from './tabs/open.ts'

/** Resets the program for the next demonstration. */
export function useDemoModeActions() {
  const { t } = useTranslation()
  const { getState } = useStore<RootState>()
  const [pathError, setPathError] = useState<string | null>(null)
  const resetDemoData = () => {
    const state = getState()
    if (!selectDemoModeEnabled(state)) return
    const folder = selectDemoProjectPath(state)
    if (folder) void reset(folder, t('preferences.demoMode.projectName'))
    else setPathError(t('preferences.demoMode.errors.noPath'))
  }
  return { resetDemoData, pathError, setPathError }
}

let isResetting = false
/**
 * Keeps the message in view, because the engine may notice at the same moment that the folder is missing and lead to
 * another view.
 */
const stays = { survivesNavigation: true }

/**
 * Deletes all projects and reads the folder as if for the first time. It first checks that this will work, and
 * otherwise deletes nothing.
 */
async function reset(folder: string, name: string, mayDeleteOthers = false): Promise<void> {
  if (isResetting) return
  isResetting = true
  try {
    if (!(await tessaryApi.fileSystem.checkPathExists(folder)))
      return toast.error({ messageId: 'preferences.demoMode.errors.folderAway' }, stays)
    if (await readProjects()) return toast.error({ messageId: 'preferences.demoMode.errors.noAnswer' }, stays)
    const projects = Object.values(appStore.getState().projects.projects)
    const others = projects.filter(({ path }) => path !== folder)
    if (others.length && !mayDeleteOthers) return ask(others.length, () => void reset(folder, name, true))

    const ids = projects.map(({ id }) => id)
    if (await deleteProjectsNow(ids))
      return toast.error({ messageId: 'toast.projects.deleteFailed', values: { count: ids.length } })
    // Otherwise the engine would take over the ratings in these files.
    const [error] = await tessaryApi.fileSystem.deleteXmpFiles(folder)
    if (error) log.warn('XMP files of the demo project are left', error.message)
    resetAllPrompts()
    appStore.dispatch(hideModal())
    openDraftProject({ trigger: 'demo_mode_reset_demo_data' })
    const how = { waitForConfirmation: false, generatePreviews: true, skipIngestSuggestion: true }
    appStore.dispatch(createProjectFlow({ name, path: folder, ...how }))
    trackAnalyticsEvent({ topic: 'reset_demo_data_triggered' })
  } finally {
    isResetting = false
  }
}

function ask(count: number, onConfirm: () => void): void {
  const options: ConfirmationOptions = {
    title: <Message id="preferences.demoMode.confirmation.title" values={{ count }} />,
    description: <Message id="preferences.demoMode.confirmation.description" values={{ count }} />,
    confirmText: <Message id="preferences.demoMode.resetData" />,
    type: 'warning',
    onConfirm,
  }
  appStore.dispatch(showModal({ type: 'confirmation', options }))
}
