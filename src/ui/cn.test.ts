/*
 * Runs `cn` on lists of classes and compares the joined string, so it checks both which class
 * survives a conflict and which ones may stand side by side.
 */
import { expect, test } from 'vitest'
import { cn } from './cn.ts'

// `cn` is given each list as separate arguments, and one string may hold several classes, as in
// the second case.
test.each([
  ['keeps size and colour of a text', ['text-14', 'text-gumboot'], 'text-14 text-gumboot'],
  ['takes the later size', ['text-14 text-gumboot', 'text-9'], 'text-gumboot text-9'],
  ['keeps a shadow beside its colour', ['shadow-modal', 'shadow-black/10'], 'shadow-modal shadow-black/10'],
  ['takes the later shadow', ['shadow-modal', 'shadow-tooltip'], 'shadow-tooltip'],
  ['takes the later corner', ['rounded-sm', 'rounded-3'], 'rounded-3'],
  ['keeps a background beside its tint', ['bg-kahu', 'bg-tint-white-10'], 'bg-kahu bg-tint-white-10'],
  ['leaves out what does not apply', [false as const, undefined, 'flex'], 'flex'],
])('%s', (_, classes, merged) => expect(cn(...classes)).toBe(merged))
