/** 0 as long as nobody knows how much there is to do. */
export const percentOf = (done = 0, all = 0): number => (all > 0 ? (100 * done) / all : 0)
