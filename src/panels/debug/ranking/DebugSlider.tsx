/*
 * Shows a slider for one knob, whose value lives in the store. While the slider moves, a local
 * value is displayed, and it reaches the store once the slider has rested. After that, or after a
 * reset, the store's value is shown again.
 */
import { useRef, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import type { AppStore } from '../../../core/store.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DebugButton } from '../DebugButton.tsx'
import type { Knob } from './knobs.ts'

/** Every change ranks all photographs again, so it is applied only after a pause. */
const REST_MS = 300

export function DebugSlider({ knob }: { knob: Knob }) {
  const { label, min, max, step, help, select, turn, reset } = knob
  const store = useStore() as AppStore
  const current = useSelector(select)
  // The position that is not yet applied, or null when the store's value counts.
  const [turned, setTurned] = useState<number | null>(null)
  // A ref keeps the timer across renders without causing one.
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  const value = turned ?? current
  return (
    <div className="mb-2">
      <div className="flex items-center justify-between gap-2">
        <Tooltip text={help} orientation="right">
          <span className="underline decoration-dotted">{label}</span>
        </Tooltip>
        <span className="font-mono">{Number(value.toFixed(2))}</span>
      </div>
      <div className="flex items-center gap-2">
        <input
          type="range"
          aria-label={label}
          min={min}
          max={max}
          step="any" // keeps a value between two steps until the slider is moved
          value={value}
          className="grow"
          onChange={event => {
            // Snaps to the nearest step and removes floating-point noise. With a step of 0.05,
            // 0.337 gives 7 steps, and 0.35000000000000003 becomes 0.35.
            const value = Number((Math.round(Number(event.target.value) / step) * step).toFixed(4))
            setTurned(value)
            // Each movement starts the pause again, so just the last value is applied.
            clearTimeout(rest.current)
            rest.current = setTimeout(() => {
              // The state is read when the timer fires, so changes made during the pause are
              // included.
              turn(value, store.dispatch, store.getState())
              setTurned(null)
            }, REST_MS)
          }}
        />
        <DebugButton
          onClick={() => {
            // Without this, a value still waiting would be applied after the reset and undo it.
            clearTimeout(rest.current)
            setTurned(null)
            reset(store.dispatch, store.getState())
          }}
        >
          Reset
        </DebugButton>
      </div>
    </div>
  )
}
