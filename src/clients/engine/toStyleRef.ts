import type { StyleRef } from '../../../platform/engine/contract.ts'

/** A style as the engine names it; without a model it takes the newest. */
export const toStyleRef = ({ styleId, modelId }: { styleId: string; modelId?: string | null }): StyleRef => ({
  style_id: styleId,
  ...(modelId && { model_id: modelId }),
})
