import { quorrinApi } from '../clients/engine/queries.ts'
import { request } from '../clients/engine/request.ts'
import { bootstrapCompleted, projectActivated, requestLogout } from '../core/actions.ts'
import { listen } from '../core/listeners.ts'
import type { AppStore } from '../core/store.ts'
import { selectActiveProjectId } from '../projects/select.ts'
import { projectCreated } from '../projects/state.ts'
import { seedProjectPresets } from './newProject.ts'
import { selectProfileById, styleQueries } from './profiles.ts'
import { recallProjectPresets } from './recalled.ts'
import { hasAppliedPresetIds, selectProjectStylesPayload } from './select.ts'
import { preEditActions } from './state.ts'
import { personalStylesWorkflow } from './workflows/personalStyles.ts'
import { type AssetStyle, perAssetStyleSyncListener, projectStylesSyncListener } from './workflows/sync.ts'

/** Keeps the list of styles up to date, gives each project its first ones, and sends choices to the engine. */
export function stylesWorkflow(store: AppStore): void {
  listen({
    actionCreator: bootstrapCompleted,
    effect: (_, { dispatch }) => void dispatch(styleQueries.endpoints.getProfiles.initiate()),
  })
  listen({
    actionCreator: requestLogout,
    effect: (_, { dispatch }) => void dispatch(quorrinApi.util.resetApiState()),
  })
  listen({ actionCreator: projectCreated, effect: ({ payload }) => seedProjectPresets(payload.project.id, store) })
  listen({
    actionCreator: projectActivated,
    async effect({ payload: { id: projectId } }, { dispatch, getState }) {
      if (!projectId) return
      const isKnown = hasAppliedPresetIds(getState(), projectId) || (await recallProjectPresets(projectId, store))
      if (isKnown && selectActiveProjectId(getState()) === projectId)
        dispatch(preEditActions.projectOpened({ projectId }))
    },
  })
  personalStylesWorkflow(store)
  projectStylesSyncListener(selectProjectStylesPayload, (id, attributes) =>
    request('updateProject', { params: { project: id }, body: { data: { type: 'project', id, attributes } } }),
  )
  perAssetStyleSyncListener((state, styleId) => selectProfileById(state, styleId)?.modelId, sendAssetStyles)
}

async function sendAssetStyles(styles: AssetStyle[]) {
  const data = styles.map(({ assetId, style }) => ({ type: 'asset' as const, id: assetId, attributes: { style } }))
  const answer = await request('setAssetStyles', { body: { data } })
  return answer.error ? answer : { data: answer.data.meta }
}
