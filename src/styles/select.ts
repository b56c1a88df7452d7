import { DEFAULT_STYLE_NAMES, type StyleRef } from '../../platform/engine/contract.ts'
import { toStyleRef } from '../clients/engine/toStyleRef.ts'
import { getById } from '../core/idMap.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { type Asset, isRawImage } from '../images/model/image.ts'
import { selectActiveImage, selectActiveImageId, selectImage, selectImagesById } from '../images/select.ts'
import type { PictureOf } from '../pictures/imageCacheKey.ts'
import { selectApplyTopPresetByDefault } from '../preferences/select.ts'
import { selectActiveProjectId, selectIsActiveProjectAssessed, selectProjectById } from '../projects/select.ts'
import { countStyles, type OwnStyles } from './model/ownStyles.ts'
import { groupProfilesBySection } from './model/profile.ts'
import { type Profile, selectCachedProfiles, selectProfileById } from './profiles.ts'
import { noPresetId } from './state.ts'

const none: readonly string[] = []
const noOwn: OwnStyles = {}

// ------------------------------------------------------------------------------------------- styles of a project

export const selectAppliedPresetIds = ({ preEdit }: RootState, projectId: string): readonly string[] =>
  preEdit.appliedPresetIdsByProject[projectId] ?? preEdit.lastSelectedPresetIds ?? none
export const hasAppliedPresetIds = ({ preEdit }: RootState, projectId: string): boolean =>
  !!preEdit.appliedPresetIdsByProject[projectId]
/** Returns the styles that were chosen for single images. */
export const selectAssetStylesForProject = ({ preEdit }: RootState, projectId: string): OwnStyles =>
  preEdit.assetStylesByProject[projectId] ?? noOwn

/** Returns the style of all images in the project that have none of their own. */
export function selectProjectActiveStyleId(state: RootState, projectId: string): string {
  const first = selectApplyTopPresetByDefault(state) ? selectAppliedPresetIds(state, projectId)[0] : undefined
  return state.preEdit.activeStyleIdByProject[projectId] ?? first ?? noPresetId
}

const orNone = (styleId: string | undefined) => (styleId === noPresetId ? undefined : styleId)

// ------------------------------------------------------------------------------------------- styles of images

/**
 * Returns the style of an image of the open project. Only RAW files take one. Undefined while styles are switched off.
 */
export function selectStyleIdForImage(state: RootState, imageId: string): string | undefined {
  if (!state.preEdit.settings.enabled) return undefined
  const image = selectImage(state, imageId)
  return image && !isRawImage(image) ? noPresetId : chosenStyle(state, imageId)
}
export const selectStyleIdForImageOrNone = (state: RootState, imageId: string) =>
  orNone(selectStyleIdForImage(state, imageId))

function chosenStyle(state: RootState, imageId: string): string {
  const projectId = state.projects.activeProjectId
  if (projectId === null) return noPresetId
  return getById(selectAssetStylesForProject(state, projectId), imageId) ?? selectProjectActiveStyleId(state, projectId)
}

/** Returns the style for the large picture of the active image. A style under the pointer comes first, to try it. */
export function selectActiveImageStyleId(state: RootState): string | undefined {
  const { settings, hoveredStyleId } = state.preEdit
  if (!settings.enabled) return undefined
  const imageId = selectActiveImageId(state)
  return orNone(hoveredStyleId ?? (imageId === null ? noPresetId : selectStyleIdForImage(state, imageId)))
}

export const selectIsHoveringStyle = ({ preEdit }: RootState): boolean =>
  preEdit.settings.enabled && preEdit.hoveredStyleId !== null
export function selectActiveImageIsNonRaw(state: RootState): boolean {
  const image = selectActiveImage(state)
  return !!image && !isRawImage(image)
}

// ------------------------------------------------------------------------------------------- how pictures are drawn

/** Adds to a photograph the style that its picture is drawn in. */
type AddStyle = (image: Asset) => Asset & Pick<PictureOf, 'styleId' | 'modelId'>

const withoutStyle: AddStyle = image => image

// Every thumbnail asks at each change of the store. The answer is computed once for all of them.

/** Serves all pictures except the large one. The function changes only when one of their styles has changed. */
export const selectAddStyle = memoize((state: RootState): AddStyle => {
  const projectId = selectActiveProjectId(state)
  const isOn = state.preEdit.settings.enabled && selectIsFlagEnabled(state, 'prototypePreEditPanel')
  if (!isOn || projectId === null) return withoutStyle
  const own = selectAssetStylesForProject(state, projectId)
  return styleAdder(own, selectProjectActiveStyleId(state, projectId), selectCachedProfiles(state))
})
const styleAdder = memoize((own: OwnStyles, ofProject: string, profiles: readonly Profile[]): AddStyle => {
  if (ofProject === noPresetId && !Object.keys(own).length) return withoutStyle
  const draw = drawingWith(profiles)
  return image => (isRawImage(image) ? draw(image, getById(own, image.id) ?? ofProject) : image)
})

/** Thumbnails show no styles while a shoot is still being analysed: the engine has more urgent work then. */
export const selectAddStyleForThumbnails = memoize(
  (state: RootState): AddStyle => (selectIsActiveProjectAssessed(state) ? selectAddStyle(state) : withoutStyle),
)

/** Serves the large picture. The active photograph also shows the style under the pointer, to try it. */
export function selectAddStyleForLargePicture(state: RootState): AddStyle {
  const others = selectAddStyle(state)
  const { hoveredStyleId } = state.preEdit
  const isOn = state.preEdit.settings.enabled && selectIsFlagEnabled(state, 'prototypePreEditPanel')
  if (hoveredStyleId === null || !isOn) return others
  return trying(hoveredStyleId, selectActiveImageId(state), selectCachedProfiles(state), others)
}
const trying = memoize(
  (styleId: string, imageId: string | null, profiles: readonly Profile[], others: AddStyle): AddStyle => {
    const draw = drawingWith(profiles)
    // a key press draws the next photograph first
    return image => (image.id === imageId ? draw(image, styleId) : others(image))
  },
)

/** A photograph whose style was deleted stays as taken. The same photograph and style always give the same object. */
function drawingWith(profiles: readonly Profile[]): (image: Asset, styleId: string) => ReturnType<AddStyle> {
  const models = new Map(profiles.map(({ id, modelId }) => [id, modelId]))
  return (image, styleId) => {
    if (styleId === noPresetId || (profiles.length && !models.has(styleId))) return image
    const modelId = models.get(styleId)
    const key = `${styleId} ${modelId}`
    let styled = drawn.get(image)
    if (!styled) drawn.set(image, (styled = new Map()))
    let one = styled.get(key)
    if (!one) styled.set(key, (one = { ...image, styleId, modelId }))
    return one
  }
}
const drawn = new WeakMap<Asset, Map<string, ReturnType<AddStyle>>>()

// ------------------------------------------------------------------------------------------- in the open project

export function selectActiveProjectAppliedPresetIds(state: RootState): readonly string[] {
  const projectId = selectActiveProjectId(state)
  return projectId === null ? (state.preEdit.lastSelectedPresetIds ?? none) : selectAppliedPresetIds(state, projectId)
}

const countImages = memoize(countStyles)
/** Counts images by style, including "no style". Files that cannot take a style count too. */
export function selectStyleImageCounts(state: RootState): ReadonlyMap<string, number> {
  const projectId = selectActiveProjectId(state)
  const own = projectId === null ? noOwn : selectAssetStylesForProject(state, projectId)
  const others = projectId === null ? noPresetId : selectProjectActiveStyleId(state, projectId)
  return countImages(selectImagesById(state).ids, own, others)
}

/**
 * Counts the images that can have a style by the one they are shown in, including "no style". Not cached: call it once.
 */
export function selectRawStyleCounts(state: RootState): ReadonlyMap<string, number> {
  const projectId = selectActiveProjectId(state)
  const counts = new Map<string, number>()
  if (projectId === null) return counts
  const own = selectAssetStylesForProject(state, projectId)
  const ofProject = selectProjectActiveStyleId(state, projectId)
  for (const image of selectImagesById(state).buckets.flat()) {
    if (!isRawImage(image)) continue
    const styleId = getById(own, image.id) ?? ofProject
    counts.set(styleId, (counts.get(styleId) ?? 0) + 1)
  }
  return counts
}

/** Counts the RAW files with these styles in all shoots. Other files take no style. */
export function selectImageCountOfStyles(state: RootState, styleIds: readonly string[]): number {
  return Object.values(state.projects.projects).reduce((sum, { id, assetCount, rawCount = assetCount }) => {
    const own = countStyles(null, selectAssetStylesForProject(state, id))
    const others = rawCount - own.values().reduce((styled, count) => styled + count, 0)
    const ofProject = styleIds.includes(selectProjectActiveStyleId(state, id)) ? Math.max(0, others) : 0
    return sum + ofProject + styleIds.reduce((styled, styleId) => styled + (own.get(styleId) ?? 0), 0)
  }, 0)
}

export interface AppliedPreset {
  profile: Profile
  imageCount: number
}
const appliedPresets = memoize(
  (profiles: readonly Profile[], ids: readonly string[], counts: ReadonlyMap<string, number>): AppliedPreset[] =>
    profilesOf(profiles, ids).map(profile => ({ profile, imageCount: counts.get(profile.id) ?? 0 })),
)
/** Returns the applied presets in the photographer's order. */
export const selectAppliedPresetList = (state: RootState): readonly AppliedPreset[] =>
  appliedPresets(selectCachedProfiles(state), selectActiveProjectAppliedPresetIds(state), selectStyleImageCounts(state))

const unapplied = memoize((profiles: readonly Profile[], ids: readonly string[]) =>
  profiles.filter(({ id }) => !ids.includes(id)),
)
export const selectUnappliedProfiles = (state: RootState): readonly Profile[] =>
  unapplied(selectCachedProfiles(state), selectActiveProjectAppliedPresetIds(state))

const available = memoize(groupProfilesBySection)
const selectAvailablePresets = (state: RootState) => available(selectUnappliedProfiles(state))
export const selectAvailablePersonalPresets = (state: RootState) => selectAvailablePresets(state).personal
export const selectAvailableCorePresets = (state: RootState) => selectAvailablePresets(state).core
export const selectAvailableArtistPresets = (state: RootState) => selectAvailablePresets(state).artist

const profilesOf = (profiles: readonly Profile[], ids: readonly string[]): Profile[] =>
  ids.flatMap(id => profiles.find(profile => profile.id === id) ?? [])

// ------------------------------------------------------------------------------------------- for the engine

export interface ProjectStyles {
  primary_style?: StyleRef
  warm_styles: StyleRef[]
}

/** Returns the styles that the engine should prepare for a project or a new one. Undefined while styles are unknown. */
export function selectProjectStylesPayload(state: RootState, project: string | PresetSeed): ProjectStyles | undefined {
  if (!selectIsFlagEnabled(state, 'prototypePreEditPanel') || !selectCachedProfiles(state).length) return
  const refOf = (id: string | undefined) => {
    const profile = selectProfileById(state, id)
    return profile ? [toStyleRef({ styleId: profile.id, modelId: profile.modelId })] : []
  }
  const isSeed = typeof project !== 'string'
  const presetIds = isSeed ? project.presetIds : selectAppliedPresetIds(state, project)
  const [primary_style] = refOf(
    isSeed ? (project.primaryId ?? presetIds[0]) : selectProjectActiveStyleId(state, project),
  )
  return { ...(primary_style && { primary_style }), warm_styles: presetIds.flatMap(refOf) }
}

// ------------------------------------------------------------------------------------------- what projects begin with

interface PresetSeed {
  presetIds: string[]
  /** The style of all images. Without it, the first preset is used. */
  primaryId?: string
}

/** Returns the colour style and the black-and-white style for a photographer who has never chosen any. */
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

/** Serves a project that is older than its styles. They are offered, but its photographs stay as they were. */
export const selectDefaultPresetSeed = (state: RootState): PresetSeed => ({
  presetIds: [...(state.preEdit.lastSelectedPresetIds ?? selectDefaultPresetIds(state))],
  primaryId: noPresetId,
})

/** Serves a new project, which begins with the presets of the last one. */
export function selectNewProjectPresetSeed(state: RootState): PresetSeed {
  const seed = selectDefaultPresetSeed(state)
  const last = selectLastUsedPresetId(state)
  if (!last) return seed
  return { presetIds: [last, ...seed.presetIds.filter(id => id !== last)], primaryId: last }
}

/** Returns the style of most images in the last project, or else of the last shipment. "No style" is a choice, too. */
export function selectLastUsedPresetId(state: RootState): string | undefined {
  if (!selectApplyTopPresetByDefault(state)) return undefined
  const styleId = mostUsedPreset(state) ?? lastShippedPreset(state)
  return selectProfileById(state, styleId)?.id
}

/** Returns undefined when no style was ever chosen there. */
function mostUsedPreset(state: RootState): string | undefined {
  const { lastOpenedProjectId } = state.preEdit
  if (!lastOpenedProjectId) return undefined
  const own = countStyles(null, selectAssetStylesForProject(state, lastOpenedProjectId))
  const ofProject = selectProjectActiveStyleId(state, lastOpenedProjectId)
  if (ofProject === noPresetId && !own.size) return undefined
  const styled = [...own.values()].reduce((sum, count) => sum + count, 0)
  const all = selectProjectById(state, lastOpenedProjectId)?.assetCount ?? Number.POSITIVE_INFINITY
  let [most, count] = [ofProject, all - styled + (own.get(ofProject) ?? 0)]
  for (const [styleId, images] of own) if (images > count) [most, count] = [styleId, images]
  return most
}

function lastShippedPreset({ profiles: { completedEdits }, preEdit }: RootState): string | undefined {
  const last = completedEdits.at(-1)
  if (preEdit.lastOpenedProjectId && last?.projectId !== preEdit.lastOpenedProjectId) return undefined
  return completedEdits.find(edit => edit.modalId === last?.modalId)?.profileId
}

// ------------------------------------------------------------------------------------------- the photographer's own styles

export const selectHasEverCreatedPersonalProfile = ({ profiles }: RootState) => profiles.hasEverCreatedPersonalProfile
export const selectShouldShowNewUserEditOptOutVideo = ({ profiles }: RootState) =>
  profiles.shouldShowNewUserEditOptOutVideo
export const selectShouldShowExperiencedUserEditOptOutVideo = ({ profiles }: RootState) =>
  profiles.shouldShowExperiencedUserEditOptOutVideo
export const selectEditOptOutVideoArmedProjectPath = ({ profiles }: RootState) =>
  profiles.editOptOutVideoArmedProjectPath
