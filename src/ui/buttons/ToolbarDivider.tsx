/**
 * Draws a thin vertical line that keeps its width in a crowded row.
 */
export const ToolbarDivider = () => <span className="h-6 w-px shrink-0 bg-cinderBlock dark:bg-white/10" />
