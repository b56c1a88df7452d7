/*
 * Lets a developer tune the duplicate detection limits of the engine. The hook keeps the engine's
 * last answer apart from unsent edits, and the fields show both merged. Apply, reset and import
 * all go through one send function, which stores the engine's reply; edits are dropped only after
 * it succeeds. Rescan is separate and doesn't send pending edits first.
 */
import { Layers } from 'lucide-react'
import { type ChangeEvent, useEffect, useRef, useState } from 'react'
import { parse, stringify } from 'yaml'
import { getDuplicateDetectionConfig, patchDuplicateDetectionConfig } from '../../../clients/engine/tuning.ts'
import { log } from '../../../core/log.ts'
import { DebugSectionTitle } from '../../../ui/debug/DebugSections.tsx'
import { toast } from '../../../ui/toasts/toast.ts'
import { DebugButton } from '../DebugButton.tsx'
import { DebugNumberField } from '../DebugNumberField.tsx'
import { DebugPanelItem } from '../DebugPanelItem.tsx'
import { rederiveProject } from '../rederive.ts'
import {
  checkedThresholds,
  duplicateDetectionGates,
  exportedThresholds,
  mergeThresholdConfig,
  nullThresholdConfig,
  type ThresholdConfig,
  withoutThreshold,
  withThreshold,
} from './thresholds.ts'

/**
 * The editor is a child of the panel item, so it mounts, and fetches the limits afresh, each time
 * the panel is pinned.
 */
export const DuplicateDetectionDebugPanel = () => (
  <DebugPanelItem id="duplicateDetection" name="Duplicate detection" icon={<Layers size={14} />}>
    <DuplicateDetectionConfigEditor />
  </DebugPanelItem>
)

/** Edits the limits by which the engine recognises duplicates. They are stored only in the engine. */
function DuplicateDetectionConfigEditor() {
  const { config, edits, edit, reset, resetAll, apply, importYaml, exportYaml } = useDuplicateDetectionConfig()
  // The file input is hidden, so the Import button opens its file dialog through this ref.
  const picker = useRef<HTMLInputElement>(null)
  return (
    <>
      <h2 className="mb-2 font-semibold">Duplicate Detection</h2>
      {Object.entries(duplicateDetectionGates).map(([gate, { label, leaves }]) => (
        <div key={gate} className="mb-3">
          <DebugSectionTitle>{label}</DebugSectionTitle>
          {leaves.map(leaf => (
            <DebugNumberField
              key={leaf}
              label={leaf}
              value={config[gate]?.[leaf] ?? null}
              dirty={edits[gate] !== undefined && leaf in edits[gate]}
              onChange={value => edit(gate, leaf, value)}
              onReset={() => void reset(gate, leaf)}
            />
          ))}
        </div>
      ))}
      <div className="flex gap-1 border-gumboot border-t pt-2">
        <DebugButton isPrimary onClick={() => void apply()}>
          Apply
        </DebugButton>
        <DebugButton isPrimary onClick={() => void rederiveProject()}>
          Rescan
        </DebugButton>
        <DebugButton onClick={() => void resetAll()}>Reset all</DebugButton>
        <DebugButton onClick={exportYaml}>Export</DebugButton>
        <DebugButton onClick={() => picker.current!.click()}>Import</DebugButton>
        <input
          ref={picker}
          type="file"
          accept=".yaml,.yml"
          hidden
          data-testid="duplicate-detection-import-input"
          onChange={({ target }: ChangeEvent<HTMLInputElement>) => {
            // The list is empty when no file was chosen, and then nothing is imported.
            const [file] = target.files ?? []
            if (file) void importYaml(file)
            target.value = '' // allows choosing the same file again
          }}
        />
      </div>
    </>
  )
}

function useDuplicateDetectionConfig() {
  // The configuration as the engine last returned it. It is empty until the first answer arrives,
  // so the fields show no limit at first.
  const [loaded, setLoaded] = useState<ThresholdConfig>({})
  // Values typed but not yet accepted by the engine. A field is marked dirty when its leaf is
  // present here, even with the value null.
  const [edits, setEdits] = useState<ThresholdConfig>({})
  useEffect(() => {
    // Cleared on unmount, so that an answer arriving after the panel was closed is ignored.
    let isShown = true
    void getDuplicateDetectionConfig().then(config => isShown && setLoaded(config))
    return () => {
      isShown = false
    }
  }, [])

  /** Sends changes to the engine. If that fails, the typed values stay. */
  async function send(changes: ThresholdConfig, failure: string): Promise<boolean> {
    const { data, error } = await patchDuplicateDetectionConfig(changes)
    if (error) {
      log.warn(failure, error)
      // Not every error carries a response body, so each step is optional and the message falls
      // back to the general failure text.
      const reason = 'data' in error && (error.data as { errors?: { title?: string }[] })?.errors?.[0]?.title
      toast.error(reason ? `${failure}: ${reason}` : failure)
      return false
    }
    // The reply replaces the whole configuration, so it has to be complete and not just the
    // changed fields.
    setLoaded(data)
    return true
  }

  return {
    config: mergeThresholdConfig(loaded, edits),
    edits,
    // Uses the updater form, so that quick successive edits build on each other instead of on the
    // edits of the last render.
    edit: (gate: string, leaf: string, value: number | null) =>
      setEdits(edits => withThreshold(edits, loaded, gate, leaf, value)),
    async reset(gate: string, leaf: string) {
      // Null for this one leaf asks the engine to reset it. The local edit goes only after
      // success, and edits to other fields stay.
      if (await send({ [gate]: { [leaf]: null } }, 'Failed to reset duplicate-detection field'))
        setEdits(edits => withoutThreshold(edits, gate, leaf))
    },
    async resetAll() {
      // Builds the request from the loaded configuration, so unsent edits don't affect what is
      // reset; they are all discarded once it succeeds.
      if (await send(nullThresholdConfig(loaded), 'Failed to reset duplicate-detection config')) setEdits({})
    },
    async apply() {
      // Without edits there is nothing to change, so no request is made.
      if (!Object.keys(edits).length) return
      if (await send(edits, 'Failed to apply duplicate-detection config')) setEdits({})
    },
    exportYaml() {
      // Exports what the engine last returned; edits that haven't been applied are left out of the
      // file.
      const address = URL.createObjectURL(new Blob([stringify(exportedThresholds(loaded))], { type: 'text/yaml' }))
      Object.assign(document.createElement('a'), { href: address, download: 'duplicate-detection-config.yaml' }).click()
      // Releases the blob, which the address would otherwise keep in memory until the page is
      // closed.
      URL.revokeObjectURL(address)
    },
    async importYaml(file: File) {
      const failure = 'Failed to import duplicate-detection config'
      try {
        // The whole file is parsed and checked before anything is sent, so a malformed one throws
        // here and leaves both the engine and the edits untouched.
        const changes = checkedThresholds(parse(await file.text()))
        // Send reports its own failures and returns false, so a rejected import shows one message
        // and keeps the edits. The catch below handles unreadable or invalid files.
        if (await send(changes, failure)) setEdits({})
      } catch (error) {
        log.warn(failure, error)
        toast.error(`${failure}: ${(error as Error).message}`)
      }
    },
  }
}
