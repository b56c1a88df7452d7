/*
 * Wraps the Spanish texts under the es key of MessageTables.
 */
import es from './es.json' with { type: 'json' }

export const tables = { es }
