import type { CloudAddresses } from '../../../platform/cloud/contract.ts'

/** The main process knows which cloud this build and this run talk to. */
export const cloudAddress = (name: keyof CloudAddresses): string => tessaryApi.environment[name]

/** What it is given then reaches nobody else, and no network is needed. */
export const isCloudHere = (): boolean => URL.parse(cloudAddress('coreGatewayApiUrl'))?.hostname === '127.0.0.1'
