import { mainMessages } from './messages.ts'

const rotations = new Map<string, number>()

/** The orientation codes that the engine's pictures came with, by the path of their address. */
export function cacheImageRotations(address: string, headers: { name: string; value: string }[]): void {
  const header = headers.find(({ name }) => name.toLowerCase() === 'rotation')
  const code = Number.parseInt(header?.value ?? '', 10)
  if (!Number.isNaN(code)) rotations.set(new URL(address).pathname, code)
}

export function getImageRotation(address: string): number | undefined {
  return rotations.get(URL.canParse(address) ? new URL(address).pathname : address)
}

export function initImageRotations(): void {
  mainMessages.handle('get-image-rotation', getImageRotation)
}
