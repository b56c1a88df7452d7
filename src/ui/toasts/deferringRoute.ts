/** Whether toasts that can wait are held back on this route. So far, no route does that. */
export const deferringRoute = (_path: string): boolean => false
