import { type Decisions, writeDecisions } from './decisions.ts'
import { changeSideFiles, type Outcome } from './files.ts'

export interface DecidedPhotograph {
  image: string
  path: string
  decisions: Decisions
}

/** What the process that writes side files can be asked for. */
export const sideFileTasks = {
  /** Outcomes by the image. */
  async writeDecisions(photographs: DecidedPhotograph[], language: string): Promise<Map<string, Outcome>> {
    const outcomes = new Map<string, Outcome>()
    await changeSideFiles(
      photographs,
      (file, { decisions }) => writeDecisions(file, decisions, language),
      ({ image }, outcome) => outcomes.set(image, outcome),
    )
    return outcomes
  },
}
export type SideFileTasks = typeof sideFileTasks
