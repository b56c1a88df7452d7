import { readAssets } from '../../clients/engine/assets.ts'
import { getById, idsOf } from '../../core/idMap.ts'
import { until } from '../../core/observe.ts'
import { appStore } from '../../core/store.ts'
import { selectProjectById, selectProjectsMap } from '../../projects/select.ts'
import { recallProjectPresets } from '../../styles/recalled.ts'
import {
  hasAppliedPresetIds,
  selectAppliedPresetIds,
  selectAssetStylesForProject,
  selectProjectActiveStyleId,
} from '../../styles/select.ts'
import { noPresetId, preEditActions } from '../../styles/state.ts'
import type { ShipFile, TransferArguments } from '../model/operations.ts'

/** Preset ids, keyed by the photograph's path without extension, because its id changes in another shoot. */
export type PresetsByPath = ReadonlyMap<string, string>

/**
 * Call this before the photographs leave the shoot. The result looks up the presets that they bring to their new place.
 * Those that a shoot there already has keep the presets given in it, unless they are edited.
 */
export async function rememberPresets(
  projectId: string,
  files: readonly ShipFile[],
  { destination, isEdited, presetForAll }: Pick<TransferArguments, 'destination' | 'isEdited' | 'presetForAll'>,
): Promise<(arrived: readonly ShipFile[]) => PresetsByPath> {
  const { path } = tessaryApi.fileHelper
  const state = appStore.getState()
  const own = selectAssetStylesForProject(state, projectId)
  const ofProject = selectProjectActiveStyleId(state, projectId)
  const chosen = (id: string) => presetForAll ?? getById(own, id) ?? (ofProject === noPresetId ? undefined : ofProject)
  const byId = new Map(files.map(({ id }) => [id, chosen(id)]))
  const there = await readPathsIn(destination)
  return arrived =>
    new Map(
      arrived.flatMap(file => {
        const { dir, name } = path.parse(file.path)
        const place = path.join(dir, name)
        const preset = byId.get(file.original ?? file.id)
        return there.has(place) && !(isEdited && preset) ? [] : [[place, preset ?? noPresetId]]
      }),
    )
}

/** Returns the paths of the photographs that a shoot in this folder has. */
async function readPathsIn(folder: string): Promise<ReadonlySet<string>> {
  const shoots = Object.values(selectProjectsMap(appStore.getState()))
  const found = shoots.filter(shoot => tessaryApi.fileHelper.path.relative(shoot.path, folder) === '')
  const answers = await Promise.all(found.map(({ id }) => readAssets(id)))
  return new Set(answers.flatMap(({ data }) => data?.data.map(({ attributes }) => attributes.path) ?? []))
}

/**
 * A shoot that is being analysed lists new photographs only afterwards. Those that have not come by then were taken
 * away, and later ones with their names are others.
 */
const ANALYSED_WITHIN_MS = 3_600_000

/**
 * Photographs in a newly created shoot keep their presets. Others in the same folder are not changed. If the folder was
 * already a shoot, its new photographs are listed a moment or some minutes later.
 */
export async function keepPresets(
  projectId: string,
  presets: PresetsByPath,
  giveUpAt = Date.now() + ANALYSED_WITHIN_MS,
): Promise<void> {
  const { dispatch, getState } = appStore
  // Otherwise, a shoot that was not opened since signing in would lose the presets that it has.
  if (!hasAppliedPresetIds(getState(), projectId) && !(await recallProjectPresets(projectId, appStore))) return
  const ofProject = selectProjectActiveStyleId(getState(), projectId)
  const own = selectAssetStylesForProject(getState(), projectId) // from an earlier shipment into the same folder
  if (!idsOf(own).length && presets.values().every(styleId => styleId === ofProject)) return
  const assetCount = selectProjectById(getState(), projectId)?.assetCount
  const { data } = await readAssets(projectId)
  const byPreset = Map.groupBy(data?.data ?? [], ({ id, attributes }) => {
    const styleId = presets.get(attributes.path)
    return styleId === (getById(own, id) ?? ofProject) ? undefined : styleId
  })
  for (const [styleId, images] of byPreset) {
    if (!styleId) continue
    if (styleId !== noPresetId && !selectAppliedPresetIds(getState(), projectId).includes(styleId))
      dispatch(preEditActions.addToApplied({ projectId, styleId }))
    dispatch(styleImages(projectId, styleId, images))
  }
  const listed = new Set(data?.data.map(({ attributes }) => attributes.path))
  const left = new Map([...presets].filter(([path]) => !listed.has(path)))
  if (!left.size) return
  await until(appStore, state => selectProjectById(state, projectId)?.assetCount !== assetCount || undefined)
  if (Date.now() < giveUpAt) await keepPresets(projectId, left, giveUpAt)
}

/** Gives copies within the shoot the preset of their original. */
export function keepPresetsOfCopies(projectId: string, files: readonly ShipFile[]): void {
  const own = selectAssetStylesForProject(appStore.getState(), projectId)
  const copies = files.filter(({ id, original }) => original && original !== id)
  for (const [styleId, some] of Map.groupBy(copies, ({ original }) => getById(own, original!)))
    if (styleId) appStore.dispatch(styleImages(projectId, styleId, some))
}

function styleImages(projectId: string, styleId: string, images: readonly { id: string }[]) {
  const selectedAssetIds = images.map(({ id }) => id)
  return preEditActions.setActivePreset({ projectId, styleId, assetId: selectedAssetIds[0]!, selectedAssetIds })
}
