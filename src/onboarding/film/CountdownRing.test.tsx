/*
 * Renders the ring to static markup and checks the stroke offset and the number, including values
 * outside the normal range.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { CountdownRing } from './CountdownRing.tsx'

// The third column is the unfilled share of the ring: 25 percent progress leaves 0.75 of the
// circumference.
test.each([
  [0, 10, 1, '10'],
  [25, 7, 0.75, '7'],
  [150, -2, 0, '0'],
])('%i %% with %i seconds left', (progressPercent, secondsRemaining, open, seconds) => {
  const markup = renderToStaticMarkup(<CountdownRing {...{ progressPercent, secondsRemaining }} />)
  expect(Number(/stroke-dashoffset="([^"]+)"/.exec(markup)![1])).toBeCloseTo(open * 2 * Math.PI * 15)
  expect(markup).toContain(`>${seconds}</text>`)
})
