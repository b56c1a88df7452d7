import type { ColorLabel, Crop, ShotInformation } from '../contract.ts'

// ---------------------------------------------------------------------------------------------- read from files

/** A whole JPEG inside a file. */
export interface ByteRange {
  start: number
  length: number
}

/** What one file tells about its photograph. A side file (XMP) has what was decided, and little else. */
export interface FileMetadata {
  /** Why nothing could be read; the other fields are then empty. */
  problem?: string
  /** Ready for the page; without rating, colour, crop and status, which are the project's. */
  shot: ShotInformation
  /** Capture time in milliseconds, camera wall time labelled UTC, fractions of a second included: orders bursts. */
  capturedAt?: number
  /** EXIF orientation code, 1 to 8. `shot.rotation` is the code that goes with the pictures made from the file. */
  orientation: number
  /** Size of the photograph as stored, before it is turned. */
  width?: number
  height?: number
  /** 0 to 5 */
  rating?: number
  label?: ColorLabel
  /** Only side files tell them. */
  pick?: 'tagged' | 'rejected' | 'none'
  crop?: Crop
  turned?: number
  /** How much brighter the camera made red and blue than green, so that white is white. */
  balance?: [red: number, blue: number]
  /** Embedded pictures, the largest first: how RAW files are shown, and the fast first picture of the others. */
  embedded: ByteRange[]
}

// ---------------------------------------------------------------------------------------------- pictures

export interface PictureSource {
  /** The JPEG of a shot where it has one, else its RAW or HEIC file. */
  file: string
  /** From the file's metadata. Without it the file itself is asked, which takes longer for RAW files. */
  metadata?: Pick<FileMetadata, 'orientation' | 'embedded' | 'width' | 'height'>
}
export interface PictureJob extends PictureSource {
  /** Files to write, folders included; each appears whole or not at all. */
  preview: string
  thumb: string
  /** A folder for the pictures of its main faces, which lists of people show. */
  faces?: string
  /** RAW files that hold only a small picture get sharper ones later; until then theirs stays as small as it is. */
  develops?: boolean
}

/** Pixels as stored, to be turned by `rotation`; of mirrored photographs and HEIC files upright already, with rotation 1. */
export interface PictureFrame {
  rotation: number
  /** Full size of the photograph in the same frame. */
  originalWidth: number
  originalHeight: number
}
export interface QuickPicture extends PictureFrame {
  problem?: undefined
  jpeg: Buffer
}

export interface StoredPicture {
  problem?: undefined
  longEdge: number
  picture?: QuickPicture
}

/** Edges or points in 0..1 of the picture's frame (not turned): see `turnBox` and `turnPoint`. */
export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}
export interface Spot {
  x: number
  y: number
  heat: number
}

export interface FaceFindings extends Box {
  background: boolean
  /** How far the lids are down: 0 for open eyes, 1 for closed ones; null where they cannot be seen. */
  closed: number | null
  /** What else can be told of them. */
  eyes?: 'glasses' | 'looking down' | 'blinking'
  /** With an open mouth, which makes eyes narrow; missing in older findings. */
  laughs?: boolean
  /** 0..1; null in older findings, where the face has no texture to judge by. */
  focus: number | null
  /** How likely the face is the main subject; 0 for the background. */
  main: number
  /** Whether it can be told whose it is; missing in older findings, which were used for all. */
  isKnowable?: boolean
  /** 512 signed bytes that tell people apart. */
  descriptor: Uint8Array
}

export interface PictureFindings extends PictureFrame {
  problem?: undefined
  /** Only a part of the file could be decoded. */
  damaged: boolean
  /** Size of the preview file; the thumbnail's is an eighth. */
  width: number
  height: number
  /** Sharper pictures can be developed. */
  isCoarse: boolean
  /** 64 bits, 16 hex digits: near-duplicates differ in few of them. */
  hash: string
  /** 0..1, null where the picture has no texture to judge by. */
  focus: number | null
  /** Of the main faces, else of the whole, in stops above what is usual. */
  light: number
  /** How many different ones the whole shows, in bits. */
  tones: number
  hotPoint: Spot | null
  faces: FaceFindings[]
  /** Nobody looked for faces: the models do not run on this machine. */
  withoutModels?: true
}

/** Why there is no picture: `damaged` files hold none that can be decoded, `busy` ones can be tried again. */
export interface NoPicture {
  problem: 'missing' | 'forbidden' | 'empty' | 'damaged' | 'too large' | 'no embedded picture' | 'disk full' | 'failed'
  detail: string
}

// ---------------------------------------------------------------------------------------------- groups

export interface ImageToGroup {
  id: string
  /** Groups keep to the order in which images are passed where their capture times are equal or missing. */
  capturedAt?: number
  iso?: number
  /** The one that it belonged to until now. */
  scene?: string
  findings?: Pick<PictureFindings, 'hash' | 'focus' | 'faces'> & Partial<Pick<PictureFindings, 'light' | 'tones'>>
}
export interface FaceRef {
  image: string
  /** Index in the image's `faces`. */
  face: number
}
export interface Person {
  id: string
  name: string | null
  faces: FaceRef[]
}

export interface SceneVerdict {
  scene: string
  /** 0 is the best of the scene. */
  rank: number
  /** Higher is better; below -2.25 is undesirable. Compares over scenes too. */
  score: number
  result: 'potential' | 'unlikely' | 'undesirable'
  /** 1 to 10 */
  focusScore: number | null
  context: 'first' | 'unknown'
  relativeSharpness: number | null
  red: number | null
  grey: number | null
  ranking: number | null
}
export interface ImageGroup {
  primary: string
  members: string[]
}
export interface Groups {
  /** By image id; images without findings have none. */
  scenes: Map<string, SceneVerdict>
  duplicates: ImageGroup[]
  people: Person[]
}
export interface Highlights {
  groups: ImageGroup[]
  totalScenes: number
  scoredScenes: number
  eligibleScenes: number
  droppedScenes: number
}
