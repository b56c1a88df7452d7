import { ExternalStore } from '../../core/externalStore.ts'
import { isCloudHere } from './address.ts'

/**
 * Whether the cloud can be reached, as far as the system knows. A slow engine says nothing about it, and a cloud on
 * this machine needs no network.
 */
class NetworkStatus extends ExternalStore<boolean> {
  private network = hasNetwork()
  private navigator = hasNetwork()

  get isOffline(): boolean {
    return !(this.network && this.navigator)
  }
  getSnapshot = (): boolean => this.isOffline

  setNetworkOnline = (): void => this.change({ network: true })
  setNetworkOffline = (): void => this.change({ network: false })
  setNavigatorOnline = (): void => this.change({ navigator: true })
  setNavigatorOffline = (): void => this.change({ navigator: false })

  private change(flags: { network?: boolean; navigator?: boolean }): void {
    Object.assign(this, flags)
    this.notifySubscribers()
  }
}

const hasNetwork = () => isCloudHere() || globalThis.navigator?.onLine !== false
export const networkStatus = new NetworkStatus()

/** The network may come and go while the page lives. Without these listeners, an offline start would stay offline. */
globalThis.addEventListener?.('online', () => {
  networkStatus.setNetworkOnline()
  networkStatus.setNavigatorOnline()
})
globalThis.addEventListener?.('offline', () => hasNetwork() || networkStatus.setNavigatorOffline())
