/** Asks for a folder in the photographer's language. Returns undefined if the photographer cancels. */
export const folderQuestion: {
  ask?: () => Promise<string | undefined>
  askForPackage?: () => Promise<string | undefined>
} = {}
