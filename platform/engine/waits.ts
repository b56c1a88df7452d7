const share = Number(process.env.QUORRIN_WAITS) || 1

/** Returns how long to wait before looking again, in milliseconds. Tests can shorten the given time. */
export const untilNextLook = (ms: number): number => ms * share
