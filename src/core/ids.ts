/** Events of the engine write ids with dashes, its documents and the store without. */
export const stripDashes = (id: string): string => id.replaceAll('-', '')
