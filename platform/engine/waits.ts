const share = Number(process.env.QUORRIN_WAITS) || 1

/** Returns how long to wait before looking again, in milliseconds: the given time, or the share of it that tests ask for. */
export const untilNextLook = (ms: number): number => ms * share
