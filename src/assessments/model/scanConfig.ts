import type { Answer, Input } from '../../../platform/engine/contract.ts'

/** The weights with which the engine scores images. Null stands for its own default. */
export interface Zudav2OvivScanConfig {
  primarySubjectMidblinkPenalty: number | null
}

export function parseZudav2OvivConfig({ data }: Answer<'getZudav2OvivConfig'>): Zudav2OvivScanConfig {
  return { primarySubjectMidblinkPenalty: data.attributes.primarySubjectMidblinkPenalty }
}

export function buildZudav2OvivConfigDocument(
  attributes: Zudav2OvivScanConfig,
): Input<'patchZudav2OvivConfig'>['body'] {
  return { data: { type: 'zudav2oviv-config', id: 'current', attributes } }
}
