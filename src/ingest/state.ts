import { createAction } from '@reduxjs/toolkit'
import type { Drive } from '../clients/engine/drives.ts'
import { plainReducer } from '../core/plainReducer.ts'
import { pathsOverlap } from './model/backups.ts'
import type { CardImage, MarkedImage, Marks } from './model/cardImages.ts'
import { buildOriginFolderTree, type CardFolder, chooseFolder } from './model/folders.ts'

/** A card or folder from which photographs are copied. */
export interface IngestOrigin {
  path: string
  /** The drive, if the origin is a card or another drive instead of a folder. */
  drive?: Drive
  /** Null while the engine lists the photographs. */
  images: readonly MarkedImage[] | null
  folders: readonly CardFolder[]
  /** The paths of the folders whose photographs are shown. */
  chosenFolders: ReadonlySet<string>
  includeSubfolders: boolean
  maintainFolderStructure: boolean
}

/** The choices on the page for copying photographs. They are kept as long as the page is open. */
export interface IngestState {
  origins: readonly IngestOrigin[]
  /** The connected drives from which photographs can come. */
  drives: readonly Drive[]
  marks: Marks
  destination: string | null
  backups: readonly string[]
  sortDirection: 'asc' | 'desc'
}
export const ingestInitialState: IngestState = {
  origins: [],
  drives: [],
  marks: new Uint8Array(),
  destination: null,
  backups: [],
  sortDirection: 'asc',
}

export const originRequested = createAction<{ path: string; drive?: Drive }>('ingest/originRequested')
export const originListed = createAction<{ path: string; images: readonly CardImage[] }>('ingest/originListed')
export const originDeleted = createAction<string>('ingest/originDeleted')
export const folderChosen = createAction<{ origin: string; path: string; isOneMore: boolean }>('ingest/folderChosen')
export const toggleIncludeSubFolders = createAction<string>('ingest/toggleIncludeSubFolders')
export const toggleMaintainFolderStructure = createAction<string>('ingest/toggleMaintainFolderStructure')
export const updateDrives = createAction<readonly Drive[]>('ingest/updateDrives')
export const marksChanged = createAction<Marks>('ingest/marksChanged')
export const updateDestination = createAction<string | null>('ingest/updateDestination')
export const addBackupDestination = createAction<string>('ingest/addBackupDestination')
export const removeBackupDestination = createAction<string>('ingest/removeBackupDestination')
export const toggleSortDirection = createAction('ingest/toggleSortDirection')

export const ingestReducer = plainReducer(ingestInitialState, on => [
  on(originRequested, (state, { path, drive }) => {
    const origin: IngestOrigin = {
      path,
      drive,
      images: null,
      folders: [],
      chosenFolders: new Set(),
      includeSubfolders: true,
      maintainFolderStructure: false,
    }
    const isThere = state.origins.some(other => other.path === path)
    return isThere ? changeOrigin(state, path, () => origin) : { ...state, origins: [...state.origins, origin] }
  }),
  // All photographs of a new origin are selected by default.
  on(originListed, (state, { path, images: listed }) => {
    if (!state.origins.some(origin => origin.path === path)) return state // it was removed in the meantime
    const known = marksOfOthers(state, path)
    let next = state.marks.length
    const images = listed.map(image => ({ ...image, mark: known.get(image.path) ?? next++ }))
    const marks = new Uint8Array(next).fill(1)
    marks.set(state.marks)
    for (const { mark } of images) marks[mark] = 1
    const folders = buildOriginFolderTree(path, images)
    const chosenFolders = all(folders)
    return { ...changeOrigin(state, path, origin => ({ ...origin, images, folders, chosenFolders })), marks }
  }),
  on(originDeleted, (state, path) => ({ ...state, origins: state.origins.filter(origin => origin.path !== path) })),
  on(folderChosen, (state, { origin, path, isOneMore }) =>
    changeOrigin(state, origin, former => ({
      ...former,
      chosenFolders: chooseFolder(former.chosenFolders, path, {
        isOneMore,
        includeSubfolders: former.includeSubfolders,
      }),
    })),
  ),
  on(toggleIncludeSubFolders, (state, path) =>
    changeOrigin(state, path, origin => ({
      ...origin,
      includeSubfolders: !origin.includeSubfolders,
      chosenFolders: all(origin.folders),
    })),
  ),
  on(toggleMaintainFolderStructure, (state, path) =>
    changeOrigin(state, path, origin => ({
      ...origin,
      maintainFolderStructure: !origin.maintainFolderStructure,
    })),
  ),
  on(updateDrives, (state, drives) => ({ ...state, drives })),
  on(marksChanged, (state, marks) => ({ ...state, marks })),
  // Backups must be outside the destination, so they have to be chosen again.
  on(updateDestination, (state, destination) => ({ ...state, destination, backups: [] })),
  on(addBackupDestination, (state, path) => ({ ...state, backups: [...new Set([...state.backups, path])] })),
  on(removeBackupDestination, (state, path) => ({ ...state, backups: state.backups.filter(other => other !== path) })),
  on(toggleSortDirection, state => ({ ...state, sortDirection: state.sortDirection === 'asc' ? 'desc' : 'asc' })),
])

const all = (folders: readonly CardFolder[]) => new Set(folders.map(({ path }) => path))

function changeOrigin(state: IngestState, path: string, change: (origin: IngestOrigin) => IngestOrigin): IngestState {
  return { ...state, origins: state.origins.map(origin => (origin.path === path ? change(origin) : origin)) }
}

/** Returns the marks of photographs that other origins contain too, so that each photograph has only one mark. */
function marksOfOthers({ origins }: IngestState, path: string): Map<string, number> {
  const others = origins.filter(origin => origin.path !== path && pathsOverlap(origin.path, path))
  return new Map(others.flatMap(({ images }) => images?.map(({ path, mark }) => [path, mark] as const) ?? []))
}
