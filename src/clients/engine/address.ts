/** Where the local engine answers. The host must read "localhost": the main process knows its answers by that name. */
export const quorrinBaseUrl = `http://localhost:${window.tessaryApi.environment.quorrinPort}`
