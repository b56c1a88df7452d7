import { cameraMatrixOf } from '../develop/cameraMatrix.ts'
import { type WhiteBalance, whiteBalanceOf } from '../develop/whiteBalance.ts'
import { readable } from '../folders/readable.ts'
import { BALANCE_TAGS, balanceIn } from '../pictures/metadata.ts'
import { exiftool, fileOf } from '../pictures/read/exiftool.ts'

type Tags = Parameters<typeof balanceIn>[0] & { SourceFile: string; Model?: string }
const TAGS = ['Model', ...BALANCE_TAGS]
const ARGUMENTS = ['-json', '-q', '-fast', '-charset', 'filename=UTF8', ...TAGS.map(tag => `-${tag}`)]

export interface Balanced {
  path: string
  /** The camera's model, if a scan has read it. */
  model?: string | null
  balance?: [red: number, blue: number]
}

/** Returns the white balance that the camera chose, keyed by file. Files without a known one are missing. */
export async function readWhiteBalances(photographs: Balanced[]): Promise<Map<string, WhiteBalance>> {
  const found = new Map<string, WhiteBalance>()
  const keep = async (file: string, model: string | null | undefined, [red, blue]: readonly number[]) => {
    const matrix = model && red && blue ? await cameraMatrixOf(model, file) : undefined
    const white = matrix && whiteBalanceOf(red!, blue!, matrix)
    if (white) found.set(file, white)
  }
  for (const { path, model, balance } of photographs) if (balance) await keep(path, model, balance)
  const files = new Map(photographs.filter(({ balance }) => !balance).map(({ path }) => [readable(path), path]))
  if (!files.size) return found
  const output = await exiftool([...ARGUMENTS, ...files.keys()]).catch(error => {
    console.warn('White balances cannot be read:', error)
    return '[]'
  })
  for (const tags of JSON.parse(String(output) || '[]') as Tags[]) {
    await keep(files.get(fileOf(tags))!, tags.Model, balanceIn(tags) ?? [])
  }
  return found
}
