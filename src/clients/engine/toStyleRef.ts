import type { StyleRef } from '../../../platform/engine/contract.ts'

/** Converts a reference to an AI preset for the engine. Without a model, the engine takes the newest. */
export const toStyleRef = ({ styleId, modelId }: { styleId: string; modelId?: string | null }): StyleRef => ({
  style_id: styleId,
  ...(modelId && { model_id: modelId }),
})
