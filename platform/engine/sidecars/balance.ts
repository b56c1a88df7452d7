import { cameraMatrixOf } from '../develop/cameraMatrix.ts'
import { type WhiteBalance, whiteBalanceOf } from '../develop/whiteBalance.ts'
import { exiftool } from '../pictures/read/exiftool.ts'

interface Tags {
  SourceFile: string
  Model?: string
  RedBalance?: number
  BlueBalance?: number
}
const ARGUMENTS = ['-json', '-q', '-fast', '-charset', 'filename=UTF8', '-Model', '-RedBalance', '-BlueBalance']

/** The white balance that the cameras chose, by file; those that nobody can tell are missing. */
export async function readWhiteBalances(files: string[]): Promise<Map<string, WhiteBalance>> {
  const found = new Map<string, WhiteBalance>()
  const output = await exiftool([...ARGUMENTS, ...files]).catch(error => {
    console.warn('White balances cannot be read:', error)
    return '[]'
  })
  for (const { SourceFile, Model, RedBalance, BlueBalance } of JSON.parse(String(output) || '[]') as Tags[]) {
    const matrix = Model && RedBalance && BlueBalance ? await cameraMatrixOf(Model, SourceFile) : undefined
    const white = matrix && whiteBalanceOf(RedBalance!, BlueBalance!, matrix)
    if (white) found.set(SourceFile, white)
  }
  return found
}
