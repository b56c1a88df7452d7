import additions from './additions.json' with { type: 'json' }
import es from './es.json' with { type: 'json' }

export const tables = { es: { ...es, ...additions.es } }
