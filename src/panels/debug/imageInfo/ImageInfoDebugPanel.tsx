/*
 * Puts together the debug panel for the active photograph: cloud timing, assessment sections, hot
 * point and duplicate diagnostics. Shift-clicking the icon copies the data as JSON, and
 * meta-clicking the content switches between the sections and the raw image. The copy makes its
 * own request for the diagnostics, while the displayed ones are requested after the selection has
 * rested. The hot point toggles and the marked point are shared through the store in `panels.ts`,
 * not through props.
 */
import { Bug } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { getDuplicateDiagnostics } from '../../../clients/engine/tuning.ts'
import type { AppStore, RootState } from '../../../core/store.ts'
import { selectSceneMetadataById } from '../../../filters/scenes.ts'
import type { Asset } from '../../../images/model/image.ts'
import { getRotatedHotPoint } from '../../../images/model/rotation.ts'
import { selectActiveImage } from '../../../images/select.ts'
import { copyJson } from '../../../ui/debug/copyJson.ts'
import { DebugRow, DebugSections, DebugSectionTitle } from '../../../ui/debug/DebugSections.tsx'
import { ToggleSwitch } from '../../../ui/forms/formParts.tsx'
import { selectLoadedAsset } from '../../../viewer/select.ts'
import { DebugPanelItem } from '../DebugPanelItem.tsx'
import { showInDebugPanels, useDebugPanels } from '../panels.ts'
import { CloudTimingSummary, useCloudTiming } from './CloudTimingSummary.tsx'
import { DuplicateDiagnosticsTable } from './DuplicateDiagnosticsTable.tsx'
import { type DiagnosticRow, diagnosticRows } from './diagnostics.ts'
import { inDisplayFrame } from './hotPoint.ts'
import { imageSections } from './sections.ts'

/**
 * Reads the sections once from a given state, for the copy. `ImageInfo` subscribes to the same
 * warnings by itself, so a change to the lookup belongs in both places.
 */
const selectSections = (state: RootState, image: Asset) =>
  imageSections(image, selectSceneMetadataById(state).get(image.sceneId ?? '')?.anyImageAssessmentWarnings)

/** Shows what the engine knows about the current photograph. */
export function ImageInfoDebugPanel() {
  const store = useStore() as AppStore
  const timing = useCloudTiming()
  // Reads the state at the time of the click. The image is taken before the request, so
  // diagnostics and sections describe the same photograph even if the selection moves while
  // waiting.
  async function copy(): Promise<void> {
    const image = selectActiveImage(store.getState())
    if (!image) return
    const duplicate_diagnostics = diagnosticRows(await getDuplicateDiagnostics(image.id))
    const sections = selectSections(store.getState(), image)
    // Spreading null adds nothing, so `cloud_timing` is left out when there is no timing.
    await copyJson({ ...sections, duplicate_diagnostics, ...(timing && { cloud_timing: timing }) })
  }
  return (
    <DebugPanelItem
      id="imageInfo"
      name="Image information"
      icon={<Bug size={14} />}
      onClick={({ shiftKey }) => {
        // The copy is started but not awaited. The returned value tells the item whether shift was
        // held.
        if (shiftKey) void copy()
        return shiftKey
      }}
    >
      {timing && <CloudTimingSummary timing={timing} />}
      <ImageInfo />
    </DebugPanelItem>
  )
}

/**
 * Shows the active photograph, either as sections or as raw JSON. The hooks come before the check
 * for a missing image, so they have to cope with having none.
 */
function ImageInfo() {
  const image = useSelector(selectActiveImage)
  // Selects the bare warnings and not the finished sections. `imageSections` builds a new object
  // at each call, which `useSelector` would take for a change after each action.
  const hasWarnings = useSelector(
    (state: RootState) => selectSceneMetadataById(state).get(image?.sceneId ?? '')?.anyImageAssessmentWarnings,
  )
  const [isRaw, setRaw] = useState(false)
  const { showHotPoints, showHotPointHeat } = useDebugPanels()
  const rows = useDuplicateDiagnostics(image)
  if (!image) return null
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for developers
    // biome-ignore lint/a11y/useKeyWithClickEvents: a shortcut for developers
    <div onClick={event => event.metaKey && setRaw(!isRaw)}>
      {isRaw ? (
        <>
          <DebugSectionTitle>IMAGE JSON</DebugSectionTitle>
          <pre className="my-2 whitespace-pre-wrap text-11">{JSON.stringify(image, null, 2)}</pre>
          <p>Meta-click to show the assessments</p>
        </>
      ) : (
        <>
          <DebugSections sections={imageSections(image, hasWarnings)} />
          <DebugRow label="Show Hot Points">
            <ToggleSwitch
              id="debug-hp-toggle"
              aria-label="Show Hot Points"
              checked={showHotPoints}
              onChange={showHotPoints => showInDebugPanels({ showHotPoints })}
            />
          </DebugRow>
          <DebugRow label="Show Hot Point Heat">
            <ToggleSwitch
              id="debug-hp-heat-toggle"
              aria-label="Show Hot Point Heat"
              checked={showHotPointHeat}
              onChange={showHotPointHeat => showInDebugPanels({ showHotPointHeat })}
            />
          </DebugRow>
          <HotPointTable image={image} />
          <DuplicateDiagnosticsTable rows={rows} />
          <p className="text-tyranus">Meta-click to show the raw image JSON</p>
        </>
      )}
      <p className="text-tyranus">Shift-click the bug icon to copy this panel as JSON</p>
    </div>
  )
}

/** A held key passes a hundred photographs per second, and nobody can read about them. */
const REST_MS = 150

/**
 * Requests the diagnostics once the same photograph has been active for `REST_MS`. Until its
 * answer arrives, the result is empty.
 */
function useDuplicateDiagnostics(image: Asset | null | undefined): readonly DiagnosticRow[] {
  const id = image?.id
  // The id is stored with the rows, so an answer can be matched to its photograph.
  const [known, setKnown] = useState<{ id?: string; rows: DiagnosticRow[] }>({ rows: [] })
  useEffect(() => {
    if (!id) return
    // Clearing the timer cannot stop a request that has already been sent. This flag discards its
    // answer if the photograph has changed or the panel has closed.
    let isAwaited = true
    const timer = setTimeout(async () => {
      const rows = diagnosticRows(await getDuplicateDiagnostics(id))
      if (isAwaited) setKnown({ id, rows })
    }, REST_MS)
    // Moving on within 150 ms cancels the timer before anything is requested. Later, it is the
    // flag that counts.
    return () => {
      isAwaited = false
      clearTimeout(timer)
    }
  }, [id])
  // Hides the rows of the previous photograph in the very render that changes the id. After a move
  // from A to B, `known.id` is still A, so the list is empty until B is answered.
  return known.id === id ? known.rows : []
}

/**
 * Shows the hot point as it is stored and as it is displayed, and marks it on the photograph while
 * the pointer is over the table.
 */
function HotPointTable({ image }: { image: Asset }) {
  const loaded = useSelector(selectLoadedAsset)
  const shown = getRotatedHotPoint(image)
  // Runs just at unmounting. A table that vanishes under the pointer may get no leave event, and
  // the mark would then stay on the photograph.
  useEffect(() => () => showInDebugPanels({ pointedAt: null }), [])
  if (!image.hotPoint || !shown) return null
  // The crop can be applied only with the stored size, so the rotated point is shown without it
  // until the asset is loaded. The mark uses `shown` instead, because `pointedAt` refers to the
  // uncropped photograph.
  const display = loaded ? inDisplayFrame(shown, image, loaded.storedSize) : shown
  return (
    <table
      className="my-3 w-full text-right tabular-nums"
      onPointerEnter={() => showInDebugPanels({ pointedAt: shown })}
      onPointerLeave={() => showInDebugPanels({ pointedAt: null })}
    >
      <caption className="mb-1 text-left font-semibold text-10 text-tyranus uppercase">Image Hot Point</caption>
      <thead className="text-tyranus">
        <tr>
          <th className="text-left">space</th>
          <th>hp.x</th>
          <th>hp.y</th>
          <th>heat</th>
        </tr>
      </thead>
      <tbody>
        {Object.entries({ 'sensor (stored)': image.hotPoint, 'display (marker)': display }).map(([space, { x, y }]) => (
          <tr key={space}>
            <td className="text-left">{space}</td>
            {[x, y, image.hotPoint!.heat].map((value, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
              <td key={at}>{value.toFixed(3)}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
