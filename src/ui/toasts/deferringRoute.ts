/** Whether notices that can wait are held back on this route. On none so far. */
export const deferringRoute = (_path: string): boolean => false
