import additions from './additions.json' with { type: 'json' }
import de from './de.json' with { type: 'json' }

export const tables = { de: { ...de, ...additions.de } }
