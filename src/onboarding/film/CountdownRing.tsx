/*
 * Draws a countdown number inside a ring whose dash offset shrinks as progress grows.
 */
import { useEffect, useRef } from 'react'

const RADIUS = 15
const CIRCUMFERENCE = 2 * Math.PI * RADIUS
/**
 * The radius of 15 plus half the stroke width gives 16.5, so the ring exactly fills the 33 unit
 * box.
 */
const circle = { cx: 16.5, cy: 16.5, r: RADIUS, strokeWidth: 3 }

/** Shows the remaining seconds of a video inside a ring that fills up. */
export function CountdownRing(props: { secondsRemaining: number; progressPercent: number }) {
  // Limited so that 150 percent gives a full ring with offset 0 instead of a negative offset.
  const progress = Math.min(Math.max(props.progressPercent, 0), 100)
  const before = useRef(progress)
  const isJumpBack = progress < before.current // not animated
  // Runs after each render, so the comparison above sees the previous progress. A seek backwards
  // thus jumps, and later progress is animated again.
  useEffect(() => {
    before.current = progress
  })
  return (
    <svg width={33} height={33} viewBox="0 0 33 33" fill="none" stroke="currentColor" role="timer">
      <circle {...circle} opacity={0.25} />
      <circle
        {...circle}
        strokeDasharray={CIRCUMFERENCE}
        strokeDashoffset={CIRCUMFERENCE - (progress / 100) * CIRCUMFERENCE}
        transform="rotate(-90 16.5 16.5)"
        style={{ transition: isJumpBack ? 'none' : 'stroke-dashoffset 500ms linear' }}
      />
      <text
        x={16.5}
        y={16.5}
        fontSize={11}
        stroke="none"
        fill="currentColor"
        textAnchor="middle"
        dominantBaseline="central"
      >
        {Math.max(props.secondsRemaining, 0)}
      </text>
    </svg>
  )
}
