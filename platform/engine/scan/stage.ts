import { isFolder } from '../../files.ts'
import type { Analytics } from '../analytics.ts'
import { PROJECT_COMPLETE_MASK, ProjectStatus, SCAN_PROBLEMS, type ScanStage } from '../contract.ts'
import type { Events } from '../events.ts'
import type { FileTools } from '../files/tools.ts'
import { hotPointOf, type ImageRow, rotationOf } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { Settings } from '../records/settings.ts'
import type { Workshop } from './workshop.ts'

/** The parts of the engine that the stages of a scan use. */
export interface Tools extends FileTools {
  analytics: Analytics
  settings: Settings
  workshop: Workshop
}
export interface Scan {
  engine: Tools
  project: Project
  signal: AbortSignal
  /**
   * Whether files with the same size and time count as unchanged. Some disks do not tell when a file was last changed,
   * and there every scan would have to open all photographs.
   */
  trustsTimes?: boolean
}

/** Ends a scan that cannot continue now. It starts again when the cause is gone. */
export class Interruption extends Error {}

export const stages: ScanStage[] = ['metadata_read', 'assessments', 'scenes', 'pre_edit', 'duplicates', 'people']

/** Saves that a stage is done, and tells pages. */
export function reach({ engine: { projects }, project, signal }: Scan, status: number, done: ScanStage): void {
  signal.throwIfAborted()
  const { attributes } = project
  projects.change(project, { [`${done}_processed`]: attributes[`${done}_total`], status: attributes.status | status })
  projects.announce(project)
}

/** Tells pages how far an image has been scanned, and how it lies. */
export function tellStatus(events: Events, image: ImageRow, status = image.status): void {
  const attributes = { status, hot_point: hotPointOf(image), rotation: rotationOf(image) ?? 1 }
  events.send('asset_status_changed', { data: { type: 'asset', id: image.id, attributes } })
}

export function isComplete({ attributes }: Project): boolean {
  return (attributes.status & PROJECT_COMPLETE_MASK) === PROJECT_COMPLETE_MASK
}

/**
 * Counts the images that a stage has done, and tells pages at most twice a second. It counts nothing while photographs
 * are added to a complete project, or while a new one is still being copied.
 */
export function count({ engine: { projects }, project }: Scan, stage: ScanStage) {
  let done = 0
  let timer: NodeJS.Timeout | undefined
  return {
    add(images: number) {
      if (isComplete(project) || project.attributes.status === ProjectStatus.None) return
      done += images
      timer ??= setTimeout(() => {
        timer = undefined
        const counter = `${stage}_processed` as const
        // After an interruption, a stage skips what is done and may count less. The progress must not go back.
        projects.progress(project, { [counter]: Math.max(done, project.attributes[counter] ?? 0) })
        projects.announce(project)
      }, 500)
    },
    end: () => clearTimeout(timer),
  }
}

/**
 * Interrupts the scan if the project's folder is away. Missing files then do not mean that photographs were deleted.
 */
export async function expectFolder({ attributes: { path } }: Project): Promise<void> {
  if (!(await isFolder(path))) throw new Interruption(SCAN_PROBLEMS.folderAway)
}
