/*
 * Lets a whole set of thresholds be chosen from presets, copied, pasted or reset. The component
 * keeps no thresholds itself: it reports a new set through `onChoose` or drops the overrides
 * through `onReset`, and the owner passes the result back as `config`. The selected preset is
 * derived from that config in each render.
 */
import { dequal } from 'dequal'
import { copyJson } from '../../../ui/debug/copyJson.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DebugButton } from '../DebugButton.tsx'

interface ConfigSourceProps<Config> {
  testId: string
  config: Config
  presets: Readonly<Record<string, Config>>
  /** Whether the current thresholds can equal one of the presets. */
  isComparable: boolean
  /**
   * Shown as it is, below the list of presets.
   */
  source: string
  /**
   * Enables the reset button.
   */
  hasOverrides: boolean
  /** The name of what "Reset to Defaults" restores. */
  resetsTo: string
  /**
   * Decides whether a pasted value is a `Config`. Nothing else checks it before `onChoose`.
   */
  isValid: (value: unknown) => boolean
  onChoose: (config: Config) => void
  /**
   * Also called when "None" is chosen in the list, but without the toast of the button.
   */
  onReset: () => void
}

/** Shows where the thresholds come from. Whole sets can be copied and pasted. */
export function ConfigSource<Config>(props: ConfigSourceProps<Config>) {
  const { testId, config, presets, isComparable, source, hasOverrides, resetsTo, isValid, onChoose, onReset } = props
  // Compares by content, so a pasted set that equals a preset selects its name. The first match
  // wins, and without a match the list shows "None".
  const chosen = isComparable ? Object.keys(presets).find(name => dequal(presets[name], config)) : undefined
  async function paste(): Promise<void> {
    // A refused read becomes null, which differs from an empty clipboard. Empty text goes on and
    // fails as invalid JSON.
    const text = await navigator.clipboard.readText().catch(() => null)
    if (text === null) return toast.error('Failed to read from clipboard')
    let value: unknown
    try {
      value = JSON.parse(text)
    } catch {
      return toast.error('Invalid JSON in clipboard')
    }
    // Valid JSON can still be a number, a list or null, so the cast below relies on this check.
    if (!isValid(value)) return toast.error('Invalid configuration format')
    onChoose(value as Config)
    toast.success('Configuration applied successfully', { duration: 750 })
  }
  return (
    <div className="mt-3 flex flex-col gap-1">
      <select
        data-testid={testId}
        aria-label="Preset"
        value={chosen ?? ''}
        onChange={({ target: { value } }) => (value ? onChoose(presets[value]!) : onReset())}
        className="rounded-3 bg-gumboot p-1"
      >
        <option value="">None</option>
        {Object.keys(presets).map(name => (
          <option key={name}>{name}</option>
        ))}
      </select>
      <span className="rounded-3 bg-black/40 p-1 text-center font-mono text-11">{source}</span>
      <Tooltip
        orientation="right"
        text={<pre className="max-w-[400px] whitespace-pre-wrap">{JSON.stringify(config, null, 2)}</pre>}
      >
        <DebugButton className="w-full" onClick={() => void copyJson(config)}>
          Copy Configuration
        </DebugButton>
      </Tooltip>
      <DebugButton onClick={() => void paste()}>Paste Configuration</DebugButton>
      <DebugButton
        disabled={!hasOverrides}
        onClick={() => {
          onReset()
          toast.success(`Reset to ${resetsTo} config`, { duration: 750 })
        }}
      >
        Reset to Defaults
      </DebugButton>
    </div>
  )
}
