import { useEffect, useState } from 'react'
import { buildZudav2OvivConfigDocument, parseZudav2OvivConfig } from '../../../assessments/model/scanConfig.ts'
import { request } from '../../../clients/engine/request.ts'
import { log } from '../../../core/log.ts'
import { cn } from '../../../ui/cn.ts'
import { DebugSectionTitle } from '../../../ui/debug/DebugSections.tsx'
import { toast } from '../../../ui/toasts/toast.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DebugButton } from '../DebugButton.tsx'
import { rederiveProject } from '../rederive.ts'

const HELP =
  "Caps the ranking score of a shot whose primary subject is caught mid-blink: the score is clamped to this value minus the blink probability, so it can only ever be lowered. More negative caps harder. Even 0 still penalises, since a face only counts as mid-blink once its probability clears Quorrin's threshold."

/** Edits the only threshold of the ranking that the engine itself applies, while it analyses photographs. */
export function MidblinkPenalty() {
  const [loaded, setLoaded] = useState<number | null>(null)
  const [pending, setPending] = useState<number | null>(null)
  useEffect(() => {
    let isShown = true
    void request('getZudav2OvivConfig', {}).then(({ data, error }) => {
      if (error) log.warn('The settings of the ranking could not be read', error)
      else if (isShown) setLoaded(parseZudav2OvivConfig(data).primarySubjectMidblinkPenalty)
    })
    return () => {
      isShown = false
    }
  }, [])
  async function send(primarySubjectMidblinkPenalty: number | null, failure: string): Promise<void> {
    const { data, error } = await request('patchZudav2OvivConfig', {
      body: buildZudav2OvivConfigDocument({ primarySubjectMidblinkPenalty }),
    })
    if (error) {
      log.warn(failure, error)
      toast.error(failure)
      return
    }
    setLoaded(parseZudav2OvivConfig(data).primarySubjectMidblinkPenalty)
    setPending(null)
  }
  const value = pending ?? loaded
  return (
    <div className="border-gumboot border-t pt-2">
      <DebugSectionTitle>Zudav2Oviv Scan-Time</DebugSectionTitle>
      <p className="mb-1 text-tyranus">
        Thresholds Quorrin applies while scanning, not while ranking. Apply saves the value; it only affects images once
        they are rescanned.
      </p>
      <div className="flex justify-between">
        <Tooltip text={HELP} orientation="right">
          <span className="underline decoration-dotted">Primary Subject Mid-Blink Penalty</span>
        </Tooltip>
        <span className={cn('font-mono', pending !== null && 'text-yellow-300')}>{value?.toFixed(2) ?? '—'}</span>
      </div>
      <input
        type="range"
        aria-label="Primary Subject Mid-Blink Penalty"
        data-testid="l2r-midblink-penalty-slider"
        min={-5}
        max={0}
        step="any"
        value={value ?? 0}
        disabled={value === null}
        className="w-full"
        onChange={event => {
          const value = Number((Math.round(Number(event.target.value) / 0.05) * 0.05).toFixed(2))
          setPending(value === loaded ? null : value)
        }}
      />
      <div className="flex gap-1">
        <DebugButton
          isPrimary
          onClick={() => pending !== null && void send(pending, 'Failed to apply mid-blink penalty')}
        >
          Apply
        </DebugButton>
        <DebugButton onClick={() => void send(null, 'Failed to reset mid-blink penalty')}>Reset</DebugButton>
        <DebugButton isPrimary onClick={() => void rederiveProject()}>
          Rescan
        </DebugButton>
      </div>
    </div>
  )
}
