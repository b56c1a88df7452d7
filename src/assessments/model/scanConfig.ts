import type { Answer, Input } from '../../../platform/engine/contract.ts'

/** What the engine weighs when it scores images; null stands for its own default. */
export interface Zudav2OvivScanConfig {
  primarySubjectMidblinkPenalty: number | null
}

export function parseZudav2OvivConfig({ data }: Answer<'getRankingConfig'>): Zudav2OvivScanConfig {
  return { primarySubjectMidblinkPenalty: data.attributes.primarySubjectMidblinkPenalty }
}

export function buildZudav2OvivConfigDocument(attributes: Zudav2OvivScanConfig): Input<'updateRankingConfig'>['body'] {
  return { data: { type: 'zudav2oviv-config', id: 'current', attributes } }
}
