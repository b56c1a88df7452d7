import { isFolder } from '../../files.ts'
import type { Analytics } from '../analytics.ts'
import { PROJECT_COMPLETE_MASK, ProjectStatus, SCAN_PROBLEMS, type ScanStage } from '../contract.ts'
import type { FileTools } from '../files/tools.ts'
import type { Project } from '../records/projects.ts'
import type { Settings } from '../records/settings.ts'
import type { Workshop } from './workshop.ts'

/** What the stages of a scan work with. */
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
   * Whether files count as unchanged that have the size and time which were noted. Some disks do not tell the last change: there
   * all photographs would be opened at each look.
   */
  trustsTimes?: boolean
  /** Another program has moved a photograph that is to be looked at, or given its name to another one. */
  missed?: () => void
}

/** Ends a scan that cannot go on now; it starts again when the cause has gone. */
export class Interruption extends Error {}

export const stages: ScanStage[] = ['metadata_read', 'assessments', 'scenes', 'pre_edit', 'duplicates', 'people']

/** A stage is done: kept for good, and told. */
export function reach({ engine: { projects }, project, signal }: Scan, status: number, ...done: ScanStage[]): void {
  signal.throwIfAborted()
  const counters = done.map(stage => [`${stage}_processed`, project.attributes[`${stage}_total`]])
  projects.change(project, { ...Object.fromEntries(counters), status: project.attributes.status | status })
  projects.announce(project)
}

export function isComplete({ attributes }: Project): boolean {
  return (attributes.status & PROJECT_COMPLETE_MASK) === PROJECT_COMPLETE_MASK
}

/**
 * Counts the images of a stage, and tells it at most twice a second; nothing of photographs that join a complete project,
 * or that are on their way into a new one.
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
        // A stage that is taken up again passes over what is done.
        projects.progress(project, { [counter]: Math.max(done, project.attributes[counter] ?? 0) })
        projects.announce(project)
      }, 500)
    },
    end: () => clearTimeout(timer),
  }
}

/** Files that are missing say nothing about the photographs while their whole folder is away. */
export async function expectFolder({ attributes: { path } }: Project): Promise<void> {
  if (!(await isFolder(path))) throw new Interruption(SCAN_PROBLEMS.folderAway)
}
