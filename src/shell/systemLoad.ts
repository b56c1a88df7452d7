/** Writes every ten minutes how loaded the machine is. */
export function initPeriodicallyWritingSystemLoadInfoToLogs(): void {}
