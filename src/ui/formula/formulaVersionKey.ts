/** Names a formula by its blocks, for analytics. */
export const formulaVersionKey = (formula: readonly { type: string }[]) => formula.map(({ type }) => type).join('_')
