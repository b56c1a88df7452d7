/** Returns 0 as long as the total is unknown. */
export const percentOf = (done = 0, all = 0): number => (all > 0 ? (100 * done) / all : 0)
