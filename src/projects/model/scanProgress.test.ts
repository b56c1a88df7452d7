/*
 * Checks the percentage of a whole scan: each row's counters are turned into stages, and the
 * result is compared with a figure worked out from the stage weights.
 */
import { expect, test } from 'vitest'
import { type Project, ProjectStatus } from './project.ts'
import { buildProjectProgressStages, computeProjectProgressPercent, type StageCounts } from './scanProgress.ts'

const { Assessments, Duplicates, People, PreEdit, Scenes } = ProjectStatus

// Without usable model counts the weights sum to 95, so 30 of 60 assessments give 37.5 / 95 =
// 39.47. Stages done without counts drop out: 80 / 85 = 94.12. In the last row 9 of 3 counts as 1,
// and the sum of 100 is capped at 99.
test.each<[string, number, Partial<Project>, StageCounts, number]>([
  ['is complete after its last stage, whatever the counters say', People, { assessmentsProcessed: 0 }, {}, 100],
  ['leaves out stages that the engine skipped', Assessments | Scenes | PreEdit | Duplicates, {}, {}, 94.12],
  ['counts half of the photographs', 0, { assessmentsProcessed: 30, assessmentsTotal: 60 }, {}, 39.47],
  ['counts the loaded models', 0, {}, { processed: 2, total: 5 }, 2],
  [
    'stays below 100 percent until the last stage is done',
    Assessments | Scenes | PreEdit | Duplicates,
    {
      preEditProcessed: 9,
      preEditTotal: 3,
      duplicatesProcessed: 1,
      duplicatesTotal: 1,
      peopleProcessed: 7,
      peopleTotal: 3,
    },
    { processed: 5, total: 5 },
    99,
  ],
])('a scan %s', (_, status, counters, models, expected) => {
  const counts = buildProjectProgressStages(counters as Project, models)
  expect(computeProjectProgressPercent({ status, counts })).toBeCloseTo(expected, 2)
})
