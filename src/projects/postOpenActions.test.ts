/*
 * Records each run in `done` to check the queue kept per project: flushing q leaves p's actions
 * waiting, and the second flush of p finds none left. Adding ship again swaps warm for cold but
 * keeps its place before scenes.
 */
import { expect, test } from 'vitest'
import { postOpenActions, providePostOpenActions } from './postOpenActions.ts'

test('an action added twice runs once, with its last argument, and only in its project', () => {
  const done: unknown[] = []
  providePostOpenActions({
    ship: (profile, { projectId }) => done.push(['ship', profile, projectId]),
    scenes: () => done.push('scenes'),
  })
  postOpenActions.add('p', 'onAfterOpen', 'ship', 'warm')
  postOpenActions.add('p', 'onAfterOpen', 'scenes')
  postOpenActions.add('p', 'onAfterOpen', 'ship', 'cold')
  postOpenActions.flush('q', 'onAfterOpen')
  expect(done).toEqual([])
  for (const _ of [1, 2]) postOpenActions.flush('p', 'onAfterOpen')
  expect(done).toEqual([['ship', 'cold', 'p'], 'scenes'])
})
