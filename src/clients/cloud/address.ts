import type { CloudAddresses } from '../../../platform/cloud/contract.ts'

/** The main process knows which cloud this build and this run talk to. */
export const cloudAddress = (name: keyof CloudAddresses): string => tessaryApi.environment[name]
