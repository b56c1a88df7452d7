const SETTLING_MS = 10_000

/**
 * Waits until the start is surely over. Call it after the first screen is shown, before asking other programs about the
 * machine. That would slow down the first photographs, and nobody is waiting for it.
 */
export const settled = (): Promise<void> => new Promise(done => setTimeout(done, SETTLING_MS))
