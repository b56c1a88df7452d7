import { log } from '../core/log.ts'

/** Asks the system about this machine. That starts other programs, so wait until the first photographs are shown. */

const GIB = 1024 ** 3
const info = () => tessaryApi.systemInfoHelper.systemInfo

const ANSWERS_WITHIN_MS = 30_000

/**
 * Returns the answer, or nothing after an error or a long wait. Many systems, virtual ones above all, cannot answer
 * every question.
 */
async function ask<Answer extends object>(question: Promise<Answer>): Promise<Partial<Answer>> {
  const late = new Promise<never>((_, reject) => setTimeout(reject, ANSWERS_WITHIN_MS, 'no answer'))
  try {
    return await Promise.race([question, late])
  } catch (error) {
    log.info('The system does not describe itself', String(error))
    return {}
  }
}

/** Describes the machine for the context of the events. */
export async function describeMachine() {
  const [{ serial }, { arch, release, build }] = await Promise.all([ask(info().system()), ask(info().osInfo())])
  return {
    app: { architecture: arch },
    system: {
      machine_id: serial,
      system_locale: navigator.languages?.[0],
      machine_timezone: new Date().getTimezoneOffset(),
      os: tessaryApi.environment.isMac ? 'macos' : 'windows',
      os_architecture: arch,
      os_version: release,
      os_version_array: release && numbersOf(release),
      os_build_number: build,
    },
  }
}
export type MachineDescription = Awaited<ReturnType<typeof describeMachine>>

export const numbersOf = (version: string): number[] => version.split('.').map(part => Number.parseInt(part, 10) || 0)

/** Describes the machine in detail, for an event that is sent once in each run. */
export async function machineSpecifications(systemTheme: 'dark' | 'light') {
  // one after the other, because each of them can keep a processor busy
  const { model } = await ask(info().system())
  const cpu = await ask(info().cpu())
  const { total } = await ask(info().mem())
  const banks = await ask(info().memLayout())
  const { controllers = [], displays = [] } = await ask(info().graphics())
  const devices = await ask(info().blockDevices())
  return {
    model_name: model,
    system_theme: systemTheme,
    processor_name: cpu.brand,
    processor_speed: cpu.speed,
    num_processors: cpu.processors,
    num_cores: cpu.physicalCores,
    memory: total && `${total / GIB}GB`,
    memory_details: listOf(banks).map(({ bank, size, type, clockSpeed }) => ({
      name: bank,
      size: `${size / GIB}GB`,
      type,
      speed: `${clockSpeed} MHz`,
    })),
    gpus: controllers.filter(({ model }) => model).map(gpu => ({ chipset_model: gpu.model, ...gpu })),
    disks: listOf(devices).map(({ label, size, physical, protocol, model, removable, uuid, type, fsType }) => ({
      label,
      size: `${size / GIB} GB`,
      sizeGB: size / GIB,
      physical,
      protocol,
      model,
      removable,
      uuid,
      type,
      fstype: fsType,
    })),
    displays: displays
      .filter(({ model }) => model)
      .map(({ model, resolutionX, resolutionY, main }) => ({
        name: model,
        resolution: `${resolutionX}x${resolutionY}`,
        main_display: main,
      })),
  }
}

const listOf = <Item>(answer: Partial<Item[]>): Item[] => (Array.isArray(answer) ? (answer as Item[]) : [])
