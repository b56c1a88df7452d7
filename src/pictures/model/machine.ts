/** What the machine has for pictures. `memory` is in gigabytes, `cores` are the physical ones. */
export interface Machine {
  memory: number
  cores: number
}

const MEBIBYTE = 1024 * 1024

/** A fifth of the memory may hold decoded pictures. */
export function decodedImageCacheBudget({ memory }: Pick<Machine, 'memory'>): number {
  return Math.round(Math.min(5120, Math.max(256, 1024 * memory * 0.2))) * MEBIBYTE
}

/** How many pictures are decoded side by side. */
export function loaderConcurrencyFor({ cores }: Pick<Machine, 'cores'>): number {
  return Math.min(8, Math.max(3, cores - 2))
}
