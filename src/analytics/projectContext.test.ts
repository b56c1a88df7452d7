import { expect, test, vi } from 'vitest'
import { noteCreatedProject } from '../projects/creation.ts'
import { projectCreationOrdinal } from './projectContext.ts'

test('projects of a month are numbered by time, in whatever order they were noted', () => {
  let stored: string | null = null
  vi.stubGlobal('localStorage', { getItem: () => stored, setItem: (_: string, text: string) => (stored = text) })
  // Months count from 0 here, so 5 is June and is reported as 6. Only 'first', on 3 June, precedes
  // 'second' in that month: 1 + 1 = 2.
  noteCreatedProject('second', new Date(2026, 5, 20))
  noteCreatedProject('july', new Date(2026, 6, 1))
  noteCreatedProject('first', new Date(2026, 5, 3))
  noteCreatedProject('a year before', new Date(2025, 5, 1))
  const { project_creation_number: number, ...month } = projectCreationOrdinal('second')
  expect([number, month]).toEqual([2, { project_creation_year: 2026, project_creation_month: 6 }])
  expect(projectCreationOrdinal('july')).toMatchObject({ project_creation_number: 1 })
  expect(projectCreationOrdinal('from elsewhere')).toEqual({})
})
