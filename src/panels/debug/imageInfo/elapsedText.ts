/**
 * Cuts a duration to whole seconds and treats negative ones as zero: 3,725,000 ms become
 * "1:02:05". Null becomes a dash.
 */
export function elapsedText(milliseconds: number | null): string {
  if (milliseconds === null) return '—'
  const seconds = Math.floor(Math.max(0, milliseconds) / 1000)
  const [h, m, s] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  const two = (part: number) => String(part).padStart(2, '0')
  return h ? `${h}:${two(m)}:${two(s)}` : `${m}:${two(s)}`
}
