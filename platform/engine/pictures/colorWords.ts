import type { ColorLabel } from '../contract.ts'

/** Editing programs write the colours in the language that they are set to. */
const COLORS: Record<ColorLabel, string> = {
  Red: 'red rot rojo rouge rosso vermelho rood röd',
  Yellow: 'yellow gelb amarillo jaune giallo amarelo geel gul',
  Green: 'green grün verde vert groen grön',
  Blue: 'blue blau azul bleu blu blauw blå',
  Purple: 'purple lila violett púrpura morado violet viola roxo paars',
}
const colors = new Map(
  Object.entries(COLORS).flatMap(([color, words]) => words.split(' ').map(word => [word, color as ColorLabel])),
)
export function colorOf(label: string): ColorLabel | undefined {
  return colors.get(label.normalize('NFC').toLowerCase())
}
