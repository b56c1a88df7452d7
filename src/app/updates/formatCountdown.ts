/** Formats seconds: 299 is "0:04:59". */
export function formatCountdown(seconds: number): string {
  const left = Math.max(seconds, 0)
  // 7325 gives minutes 122 % 60 = 2 and rest 5: "2:02:05".
  const [minutes, rest] = [Math.floor(left / 60) % 60, left % 60].map(part => String(part).padStart(2, '0'))
  return `${Math.floor(left / 3600)}:${minutes}:${rest}`
}
