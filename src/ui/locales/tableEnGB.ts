/*
 * Wraps the British English texts under MessageTables' enGB key.
 */
import enGB from './en-GB.json' with { type: 'json' }

export const tables = { enGB }
