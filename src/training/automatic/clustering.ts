import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { type Connection, connect, readMessage } from '../../clients/connection.ts'
import { quorrinBaseUrl } from '../../clients/engine/address.ts'
import { selectActiveAccountId } from '../../clients/signIn/select.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import { platform } from '../../core/platform.ts'
import { appStore } from '../../core/store.ts'
import { selectLocale } from '../../preferences/select.ts'
import { styleQueries } from '../../styles/profiles.ts'
import { automaticCreationMaxImages } from '../../styles/remembered.ts'
import { translatorFor } from '../../ui/locales/plainText.ts'
import { catalogListStore, useCatalogList } from '../catalogs/catalogList.ts'
import { type PresetType, trackTraining } from '../events.ts'
import { allPresetTypes, chooseCatalogsToCluster, nextPresetNumber } from '../model/sufficiency.ts'
import { minimumImages } from './minimums.ts'

/** When a drive is connected, a request that is younger than this is sent again. */
export const CLUSTER_RESUBMIT_WINDOW_MS = 300_000
const READY_AFTER_MS = 300_000
const LOST = 'Websocket connection error'

type ClusterMessage =
  | { type: 'InitialClusters'; payload: { cluster_count: number; cluster_sizes: number[] } }
  | { type: 'Completion'; payload: { style_ids: string[] } }
  | { type: 'Error'; payload?: { description?: string } }

interface Clustering {
  status: 'idle' | 'loading' | 'success' | 'error'
  error: string | null
  /** In milliseconds since 1970, or 0 for never. */
  clusterLastSubmittedAt: number
  clusterSizes: readonly number[]
  /** The styles that clustering has created. */
  profileIds: readonly string[]
}
const idle: Clustering = { status: 'idle', error: null, clusterLastSubmittedAt: 0, clusterSizes: [], profileIds: [] }

interface Submission {
  presetTypes?: readonly PresetType[]
  force?: boolean
  styleCreationId?: string
}

/** Lets the engine find the photographer's looks in the catalogs and make a style of each. */
class StyleClusteringClient extends ExternalStore<Clustering> {
  private state = idle
  /** Changes with each request and each end, so that late answers to earlier requests are ignored. */
  private turn = 0
  private connection: Connection | undefined
  private whenDone: readonly ((styleIds: readonly string[]) => void)[] = []
  private whenFailed: readonly ((error: string | null) => void)[] = []

  getSnapshot = () => this.stabiliseSnapshot(this.state)

  /** Submits the ready catalogs, as many as are needed. */
  submitCluster = async ({
    presetTypes = allPresetTypes,
    force = false,
    styleCreationId,
  }: Submission = {}): Promise<void> => {
    if (this.state.status === 'loading' && !force) return
    const { catalogs } = catalogListStore.getSnapshot()
    const chosen = chooseCatalogsToCluster(catalogs, presetTypes, automaticCreationMaxImages.get())
    const isBwOnly = presetTypes.length === 1 && presetTypes[0] === 'bw'
    const minimum = minimumImages()[isBwOnly ? 'bw' : 'colour']
    const history_step_filter = chosen.totalExportedImages >= minimum ? 'EditedAndExported' : 'Edited'
    const lrcats = chosen.catalogPathsToCluster

    this.closeWebSocket()
    const turn = this.turn
    this.change({ ...idle, status: 'loading', clusterLastSubmittedAt: Date.now() })
    const eventData = { preset_types: presetTypes, history_step_filter, style_creation_id: styleCreationId }
    trackTraining('asc_clustering_started', { num_catalogs: lrcats.length, ...eventData })
    const names = await nameNewStyles()
    if (turn !== this.turn) return // cancelled or restarted meanwhile
    const payload = {
      lrcats,
      ...names,
      history_step_filter,
      colour_type: presetTypes.length === 1 ? presetTypes[0]! : null,
      account_id: selectActiveAccountId(appStore.getState()) ?? '',
    }
    const connection = connect(`${quorrinBaseUrl.replace('http', 'ws')}/edit/submit_cluster`, {
      opened() {
        log.info(`[Clustering] Submitting cluster: ${lrcats.length} catalogs, presetTypes=[${presetTypes}]`, lrcats)
        const auth = `Bearer ${authTokenStore.getToken()}`
        connection.send(JSON.stringify({ type: 'Submit', payload: { ...payload, auth } }))
      },
      received: text => this.handleMessage(text, styleCreationId),
      closed: () => this.fail(LOST),
    })
    this.connection = connection
  }

  /** Stops listening for results, but keeps the rest of the state. */
  quietlyCancel = (): void => {
    this.closeWebSocket()
    this.state = { ...this.state, profileIds: [], clusterSizes: [] }
  }
  reset = (): void => {
    this.closeWebSocket()
    this.change(idle)
  }

  addClusteringSuccessCallback = (callback: (styleIds: readonly string[]) => void): void =>
    void (this.whenDone = [...this.whenDone, callback])
  removeClusteringSuccessCallback = (callback: (styleIds: readonly string[]) => void): void =>
    void (this.whenDone = this.whenDone.filter(other => other !== callback))
  addClusteringErrorCallback = (callback: (error: string | null) => void): void =>
    void (this.whenFailed = [...this.whenFailed, callback])
  removeClusteringErrorCallback = (callback: (error: string | null) => void): void =>
    void (this.whenFailed = this.whenFailed.filter(other => other !== callback))

  private handleMessage(text: string, style_creation_id: string | undefined): void {
    const message = readMessage<ClusterMessage>(text)
    if (!message) return
    log.info(`[Clustering] WebSocket message received: type=${message.type}`, message.payload)
    if (message.type === 'Error') this.fail(message.payload?.description ?? null)
    if (message.type === 'InitialClusters') {
      const { cluster_count, cluster_sizes } = message.payload
      this.change({ clusterSizes: cluster_sizes })
      trackTraining('asc_clustering_result_received', { num_clusters: cluster_count, cluster_sizes, style_creation_id })
    }
    if (message.type === 'Completion') {
      const style_ids = message.payload.style_ids ?? []
      if (!style_ids.length) return void this.fail(null)
      trackTraining('asc_clustering_completed', { style_ids, num_styles_created: style_ids.length, style_creation_id })
      this.closeWebSocket()
      this.change({ status: 'success', profileIds: style_ids })
      for (const callback of this.whenDone) callback(style_ids)
    }
  }

  private fail(description: string | null): void {
    log.error(`[Clustering] Failed: ${description}`)
    this.closeWebSocket()
    this.change({ status: 'error', error: description ?? 'WebSocket error' })
    for (const callback of this.whenFailed) callback(description)
  }
  private closeWebSocket(): void {
    this.turn++
    this.connection?.close()
    this.connection = undefined
  }
  private change(change: Partial<Clustering>): void {
    this.state = { ...this.state, ...change }
    this.notifySubscribers()
  }
}
export const styleClusteringClient = new StyleClusteringClient()

/** Whether catalogs may be submitted: none is being read, or reading has gone on for five minutes. */
class ClusteringReadiness extends ExternalStore<boolean> {
  private isAnyLoading = false
  private isReady = true
  private waiting: ReturnType<typeof setTimeout> | undefined

  constructor() {
    super()
    catalogListStore.subscribe(this.look)
  }
  getSnapshot = () => this.isReady

  private look = (): void => {
    const { isAnyCatalogLoading } = catalogListStore.getSnapshot()
    if (isAnyCatalogLoading === this.isAnyLoading) return
    this.isAnyLoading = isAnyCatalogLoading
    clearTimeout(this.waiting)
    if (isAnyCatalogLoading) this.waiting = setTimeout(() => this.set(true), READY_AFTER_MS)
    this.set(!isAnyCatalogLoading)
  }
  private set(isReady: boolean): void {
    this.isReady = isReady
    this.notifySubscribers()
  }
}
export const clusteringReadiness = new ClusteringReadiness()

/** Returns the catalogs that automatic styles learn from. */
export function useCatalogsToCluster(presetTypes: readonly PresetType[] = allPresetTypes) {
  const { catalogs } = useCatalogList().catalogList
  return useMemo(
    () => chooseCatalogsToCluster(catalogs, presetTypes, automaticCreationMaxImages.get()),
    [catalogs, presetTypes],
  )
}

export function useStyleClustering({
  onClusteringSuccess,
  onClusteringError,
}: {
  onClusteringSuccess?: (styleIds: readonly string[]) => void
  onClusteringError?: (error: string | null) => void
} = {}) {
  useEffect(() => {
    if (!onClusteringSuccess) return
    styleClusteringClient.addClusteringSuccessCallback(onClusteringSuccess)
    return () => styleClusteringClient.removeClusteringSuccessCallback(onClusteringSuccess)
  }, [onClusteringSuccess])
  useEffect(() => {
    if (!onClusteringError) return
    styleClusteringClient.addClusteringErrorCallback(onClusteringError)
    return () => styleClusteringClient.removeClusteringErrorCallback(onClusteringError)
  }, [onClusteringError])
  const { submitCluster, quietlyCancel, reset } = styleClusteringClient
  return {
    ...useSyncExternalStore(styleClusteringClient.subscribe, styleClusteringClient.getSnapshot),
    readyToSubmitCluster: useSyncExternalStore(clusteringReadiness.subscribe, clusteringReadiness.getSnapshot),
    submitCluster,
    quietlyCancel,
    reset,
  }
}

const MOST_STYLES = 3

/** Returns names in the photographer's language, as for styles they start themselves, and continues the numbers. */
async function nameNewStyles(): Promise<{ start_index: number; names: string[] }> {
  const { getProfiles } = styleQueries.endpoints
  const { data = [] } = await appStore.dispatch(getProfiles.initiate(undefined, { subscribe: false }))
  const t = await translatorFor(selectLocale(appStore.getState()), platform)
  const nameOf = (count: number) => String(t({ id: 'profiles.new.name.default', values: { count } }))
  const start_index = nextPresetNumber(
    data.map(({ name }) => name),
    nameOf,
  )
  return { start_index, names: Array.from({ length: MOST_STYLES }, (_, at) => nameOf(start_index + at)) }
}
