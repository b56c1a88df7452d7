/** Saves the logs, the machine's data and the databases for support into a folder that the user chooses. */
export async function downloadSupportPack(): Promise<void> {}

/** Registers the upload of the small pack. */
export function initSupportPack(): void {}
