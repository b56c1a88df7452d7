/** The machine's resources for pictures. `memory` is in gigabytes, `cores` are the physical ones. */
interface Machine {
  memory: number
  cores: number
}

const MEBIBYTE = 1024 * 1024

/** Returns the bytes for decoded pictures: a fifth of the memory, within limits. */
export function decodedImageCacheBudget({ memory }: Pick<Machine, 'memory'>): number {
  return Math.round(Math.min(5120, Math.max(256, 1024 * memory * 0.2))) * MEBIBYTE
}

/** Returns how many pictures are decoded at the same time. */
export function loaderConcurrencyFor({ cores }: Pick<Machine, 'cores'>): number {
  return Math.min(8, Math.max(3, cores - 2))
}
