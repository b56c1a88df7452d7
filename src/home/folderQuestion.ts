/** Asks in the photographer's language; nothing when he wants none after all. */
export const folderQuestion: {
  ask?: () => Promise<string | undefined>
  askForPackage?: () => Promise<string | undefined>
} = {}
