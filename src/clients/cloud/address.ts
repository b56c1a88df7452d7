import type { CloudAddresses } from '../../../platform/cloud/contract.ts'

/** Returns the address of a cloud service. The main process knows which cloud this build and this run use. */
export const cloudAddress = (name: keyof CloudAddresses): string => tessaryApi.environment[name]

/** Whether the cloud runs on this machine. Then nothing leaves it, and no network is needed. */
export const isCloudHere = (): boolean => URL.parse(cloudAddress('coreGatewayApiUrl'))?.hostname === '127.0.0.1'
