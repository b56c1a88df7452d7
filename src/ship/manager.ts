import { useSyncExternalStore } from 'react'
import { debugTools } from '../core/actionLog.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { ExternalStore } from '../core/externalStore.ts'
import type { ShipOperationType, ShipTransactionSnapshot } from './model/operations.ts'
import type { ShipTransaction } from './transaction.ts'

/** Holds the one transaction that is running or whose outcome the photographer can still read. */
class ShipManager extends ExternalStore<ShipTransactionSnapshot | undefined> {
  transaction: ShipTransaction | null = null

  getSnapshot = (): ShipTransactionSnapshot | undefined =>
    this.transaction ? this.stabiliseSnapshot(this.transaction.getSnapshot()) : undefined

  run(transaction: ShipTransaction): void {
    this.transaction?.cancel()
    this.transaction?.unsubscribe(this.notifySubscribers)
    this.transaction = transaction
    transaction.subscribe(this.notifySubscribers)
    transaction.run()
  }
  retryFrom(type: ShipOperationType): void {
    this.transaction?.retryFrom(type)
  }

  userCancel(): void {
    this.transaction?.cancel()
    this.#track('shipping_in_progress_cancelled_by_user')
  }
  userConfirm(): void {
    this.transaction?.userConfirm()
    this.#track('shipping_outcome_confirmed_by_user')
  }
  /** Closes a screen that only waits for the photographer. */
  userExit(): void {
    this.transaction?.cancel()
    this.transaction?.userConfirm()
    this.#track('shipping_sole_manual_task_cancelled_by_user')
  }

  #track(topic: `shipping_${'in_progress_cancelled' | 'outcome_confirmed' | 'sole_manual_task_cancelled'}_by_user`) {
    trackAnalyticsEvent({ topic, data: { transaction_id: this.transaction?.transactionId ?? 'unknown' } })
  }
}

export const shipManager = new ShipManager()
debugTools.shipManager = shipManager

export const useShipTransactionSnapshot = (): ShipTransactionSnapshot | undefined =>
  useSyncExternalStore(shipManager.subscribe, shipManager.getSnapshot)
