/*
 * Wraps the German texts under the de key of MessageTables.
 */
import de from './de.json' with { type: 'json' }

export const tables = { de }
