const SETTLING_MS = 10_000

/**
 * For what asks other programs about the machine, called once the first screen is there: it would take the processors
 * from the first photographs, and nobody waits for it.
 */
export const settled = (): Promise<void> => new Promise(done => setTimeout(done, SETTLING_MS))
