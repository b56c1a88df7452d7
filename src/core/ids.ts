/** Removes the dashes that the engine's events put into ids. Its documents and the store write ids without them. */
export const stripDashes = (id: string): string => id.replaceAll('-', '')
