import { readFile } from '../../disk.ts'
import { loadLibRaw } from '../pictures/read/libraw.ts'
import type { CameraMatrix } from './whiteBalance.ts'

const known = new Map<string, Promise<CameraMatrix | undefined>>()

/** How the camera of a RAW file sees colours: the same for all files of a model. */
export function cameraMatrixOf(model: string, file: string): Promise<CameraMatrix | undefined> {
  const found = known.get(model)
  if (found) return found
  const reading = readMatrix(file).catch(() => undefined)
  known.set(model, reading)
  void reading.then(matrix => matrix ?? known.delete(model)) // the next file may tell
  return reading
}

async function readMatrix(file: string): Promise<CameraMatrix | undefined> {
  const { LibRaw } = await loadLibRaw()
  const raw = new LibRaw()
  try {
    raw.open(await readFile(file), { halfSize: true })
    const matrix = raw.metadata(true).color_data?.cam_xyz.slice(0, 3)
    return matrix?.flat().some(value => value !== 0) ? matrix : undefined
  } finally {
    raw.delete()
  }
}
