import { DEFAULT_STYLE_NAMES, type StyleRef } from '../../platform/engine/contract.ts'
import { styleReference } from '../clients/engine/styleReference.ts'
import { getById } from '../core/idMap.ts'
import type { RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { isRawImage } from '../images/model/image.ts'
import { selectActiveImageId, selectImage } from '../images/select.ts'
import { selectApplyTopPresetByDefault } from '../preferences/select.ts'
import { selectCachedProfiles, selectProfileById } from './profiles.ts'
import { noPresetId } from './state.ts'

const none: readonly string[] = []

export const selectAppliedPresetIds = ({ preEdit }: RootState, projectId: string): readonly string[] =>
  preEdit.appliedPresetIdsByProject[projectId] ?? preEdit.lastSelectedPresetIds ?? none

/** The style of a project's images that have none of their own. */
export function selectProjectActiveStyleId(state: RootState, projectId: string): string {
  const first = selectApplyTopPresetByDefault(state) ? selectAppliedPresetIds(state, projectId)[0] : undefined
  return state.preEdit.activeStyleIdByProject[projectId] ?? first ?? noPresetId
}

/** The style of an image of the open project: only RAW files take one. Undefined while styles are switched off. */
export function selectStyleIdForImage(state: RootState, imageId: string): string | undefined {
  const { preEdit, projects } = state
  if (!preEdit.settings.enabled) return undefined
  const image = selectImage(state, imageId)
  const projectId = projects.activeProjectId
  if (projectId === null || (image && !isRawImage(image))) return noPresetId
  return getById(preEdit.assetStylesByProject[projectId] ?? {}, imageId) ?? selectProjectActiveStyleId(state, projectId)
}

/** What the large picture of the active image is to be shown with: also what the pointer is over, to try it. */
export function selectActiveImageStyleId(state: RootState): string | undefined {
  const { settings, hoveredStyleId } = state.preEdit
  const imageId = selectActiveImageId(state)
  if (!settings.enabled) return undefined
  const styleId = hoveredStyleId ?? (imageId === null ? noPresetId : selectStyleIdForImage(state, imageId))
  return styleId === noPresetId ? undefined : styleId
}

export interface ProjectStyles {
  primary_style?: StyleRef
  warm_styles: StyleRef[]
}

/** What the engine keeps ready for a project; nothing while the styles are not known. */
export function selectProjectStylesPayload(state: RootState, projectId: string): ProjectStyles | undefined {
  if (!selectIsFlagEnabled(state, 'prototypePreEditPanel') || !selectCachedProfiles(state).length) return
  const refOf = (id: string) => {
    const profile = selectProfileById(state, id)
    return profile ? [styleReference({ styleId: id, modelId: profile.modelId })] : []
  }
  const [primary_style] = refOf(selectProjectActiveStyleId(state, projectId))
  return {
    ...(primary_style && { primary_style }),
    warm_styles: selectAppliedPresetIds(state, projectId).flatMap(refOf),
  }
}

/** The colour style and the black-and-white style that a photographer starts with who has never chosen any. */
export function selectDefaultPresetIds(state: RootState): string[] {
  const edits = state.profiles.completedEdits.toSorted((a, b) => b.date.localeCompare(a.date))
  const used = edits.flatMap(edit => selectProfileById(state, edit.profileId) ?? [])
  return (['colour', 'bw'] as const).flatMap(type => {
    const style =
      used.find(({ presetType }) => presetType === type) ??
      selectCachedProfiles(state).find(({ name }) => name === DEFAULT_STYLE_NAMES[type])
    return style ? [style.id] : []
  })
}
