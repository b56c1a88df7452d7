import { debugTools } from '../core/actionLog.ts'
import { log } from '../core/log.ts'
import { decodedImageCacheBudget, loaderConcurrencyFor } from './model/machine.ts'
import { stage } from './stage.ts'

const USUAL_MEMORY = 4
const USUAL_CORES = 4

/** What the browser tells at once, rounded down. */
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

/** Pictures get their share of the machine: an estimate at first, then what it really has. */
export async function sizePicturesToMachine(): Promise<void> {
  const [memory, cores] = await Promise.all([getSystemMemoryGb(), getPhysicalCoreCount()])
  // A container or the system may lend the application fewer of them.
  const lent = Math.min(cores, navigator.hardwareConcurrency)
  allow(memory, loaderConcurrencyFor({ cores: lent }))
}

function allow(memory: number, loads?: number): void {
  const bytes = decodedImageCacheBudget({ memory })
  stage.allow({ bytes, loads })
  debugTools.decodedPictures = () => ({ bytes: stage.bytes, allowed: bytes })
}
allow(estimatedMemory())
