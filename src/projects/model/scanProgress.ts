import { type Project, ProjectStatus } from './project.ts'

/** The stages of a scan in order, with the share of its time that each one takes. They add up to 100. */
const weights = { models: 5, assessments: 75, scenes: 5, preEdit: 5, duplicates: 5, people: 5 }
type ProgressStage = keyof typeof weights
const stages = Object.keys(weights) as ProgressStage[]

const statusBits: Record<ProgressStage, number> = {
  models: ProjectStatus.None,
  assessments: ProjectStatus.Assessments,
  scenes: ProjectStatus.Scenes,
  preEdit: ProjectStatus.PreEdit,
  duplicates: ProjectStatus.Duplicates,
  people: ProjectStatus.People,
}

export interface StageCounts {
  processed?: number
  total?: number
}
type ProgressStages = Record<ProgressStage, StageCounts>

export const buildProjectProgressStages = (project: Project, models: StageCounts): ProgressStages => ({
  models,
  assessments: { processed: project.assessmentsProcessed, total: project.assessmentsTotal },
  scenes: { processed: project.scenesProcessed, total: project.scenesTotal },
  preEdit: { processed: project.preEditProcessed, total: project.preEditTotal },
  duplicates: { processed: project.duplicatesProcessed, total: project.duplicatesTotal },
  people: { processed: project.peopleProcessed, total: project.peopleTotal },
})

export const isStageDone = (status: number, stage: ProgressStage): boolean => (status & statusBits[stage]) !== 0

/** Returns how much of a stage is done, from 0 to 1. Returns 0 if that is unknown. */
export const stageRatio = ({ processed, total }: StageCounts): number =>
  processed !== undefined && total ? Math.min(processed / total, 1) : 0
const isUsable = ({ processed, total }: StageCounts) => processed !== undefined && !!total

/** Returns the progress of the whole scan in percent: 100 only when the last stage is over. */
export function computeProjectProgressPercent({ status, counts }: { status: number; counts: ProgressStages }): number {
  if (isStageDone(status, 'people')) return 100
  const counted = stages.filter(stage => {
    if (stage === 'models') return isUsable(counts.models)
    // an engine without this feature skips the stage, so it has no counts
    if (stage === 'preEdit' || stage === 'duplicates') return isUsable(counts[stage]) || !isStageDone(status, stage)
    return true
  })
  let done = 0
  let whole = 0
  for (const stage of counted) {
    whole += weights[stage]
    done += weights[stage] * (isStageDone(status, stage) ? 1 : stageRatio(counts[stage]))
  }
  return Math.min((100 * done) / whole, 99)
}

/** Returns the progress for usage events, or null while no scan is running. */
export function scanPercentComplete(
  project: Project,
  isComplete: boolean,
  isScanning: boolean,
  models: StageCounts,
): number | null {
  if (isComplete) return 100
  const counts = buildProjectProgressStages(project, models)
  return isScanning ? Math.round(computeProjectProgressPercent({ status: project.status, counts })) : null
}
