// Writes colour profiles (ICC).

const WHITE = [0.9642, 1, 0.8249]

/** Returns a profile of these tags, keyed by name. */
export function profileWith(tags: Record<string, Buffer>): Buffer {
  const entries = Object.entries({ ...tags, wtpt: xyz(WHITE) })
  const index = Buffer.alloc(4 + entries.length * 12)
  index.writeUInt32BE(entries.length)
  let place = 128 + index.length
  for (const [at, [name, content]] of entries.entries()) {
    index.write(name, 4 + at * 12)
    index.writeUInt32BE(place, 8 + at * 12)
    index.writeUInt32BE(content.length, 12 + at * 12)
    place += content.length
  }
  const head = Buffer.alloc(128)
  head.writeUInt32BE(place)
  head.writeUInt32BE(0x04400000, 8) // version 4.4
  head.write('mntrRGB XYZ ', 12)
  head.write('acsp', 36)
  fixed(WHITE).copy(head, 68)
  return Buffer.concat([head, index, ...entries.map(([, content]) => content)])
}

export function curve(kind: number, parameters: number[]): Buffer {
  const head = Buffer.alloc(12)
  head.write('para')
  head.writeUInt16BE(kind, 8)
  return Buffer.concat([head, fixed(parameters)])
}
export const xyz = (values: readonly number[]) => Buffer.concat([Buffer.from('XYZ \0\0\0\0'), fixed(values)])
export function fixed(values: readonly number[]): Buffer {
  const written = Buffer.alloc(values.length * 4)
  for (const [at, value] of values.entries()) written.writeInt32BE(Math.round(value * 65_536), at * 4)
  return written
}
