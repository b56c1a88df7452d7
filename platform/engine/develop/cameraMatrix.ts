import { readFile } from '../../disk.ts'
import { loadLibRaw } from '../pictures/read/libraw.ts'
import type { CameraMatrix } from './whiteBalance.ts'

const known = new Map<string, Promise<CameraMatrix | undefined>>()

/** Returns how the camera of a RAW file sees colours. It is the same for all files of a model. */
export function cameraMatrixOf(model: string, file: string): Promise<CameraMatrix | undefined> {
  const found = known.get(model)
  if (found) return found
  const reading = readMatrix(file).catch(() => undefined)
  known.set(model, reading)
  void reading.then(matrix => matrix ?? known.delete(model)) // the next file may contain it
  return reading
}

/** The code for daylight in EXIF. The matrices of known cameras are for daylight too. */
const DAYLIGHT = 21

async function readMatrix(file: string): Promise<CameraMatrix | undefined> {
  const { LibRaw } = await loadLibRaw()
  const raw = new LibRaw()
  try {
    raw.open(await readFile(file), { halfSize: true })
    const { cam_xyz = [], dng_color = [] } = raw.metadata(true).color_data ?? {}
    const told = dng_color.toSorted((a, b) => Number(b.illuminant === DAYLIGHT) - Number(a.illuminant === DAYLIGHT))
    const matrices = [cam_xyz, ...told.map(({ colormatrix }) => colormatrix)]
    return matrices.find(matrix => matrix.flat().some(value => value !== 0))?.slice(0, 3)
  } finally {
    raw.delete()
  }
}
