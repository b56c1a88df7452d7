import { debugTools } from '../core/actionLog.ts'
import { log } from '../core/log.ts'
import { decodedImageCacheBudget, loaderConcurrencyFor } from './model/machine.ts'
import { stage } from './stage.ts'

const USUAL_MEMORY = 4
const USUAL_CORES = 4

/** Returns the browser's estimate, which is there at once but rounded down. */
const estimatedMemory = () => (navigator as { deviceMemory?: number }).deviceMemory || USUAL_MEMORY

export async function getSystemMemoryGb(): Promise<number> {
  const memory = await tessaryApi.systemInfoHelper.systemInfo.mem().catch((error: unknown) => {
    log.warn('Failed to get system memory from main process, falling through to the device-memory estimate', error)
  })
  return (memory?.total ?? 0) / 1024 ** 3 || estimatedMemory()
}

export async function getPhysicalCoreCount(): Promise<number> {
  const processor = await tessaryApi.systemInfoHelper.systemInfo.cpu().catch((error: unknown) => {
    log.warn('Failed to get CPU info from main process, falling through to a modest quad-core estimate', error)
  })
  return processor?.physicalCores || USUAL_CORES
}

/** Gives pictures their share of the machine: by an estimate at first, then by what the machine really has. */
export async function sizePicturesToMachine(): Promise<void> {
  const [memory, cores] = await Promise.all([getSystemMemoryGb(), getPhysicalCoreCount()])
  // A container or the system may give the application fewer cores.
  const lent = Math.min(cores, navigator.hardwareConcurrency)
  allow(memory, loaderConcurrencyFor({ cores: lent }))
}

function allow(memory: number, loads?: number): void {
  const bytes = decodedImageCacheBudget({ memory })
  stage.allow({ bytes, loads })
  debugTools.decodedPictures = () => ({ bytes: stage.bytes, allowed: bytes })
}
allow(estimatedMemory())
