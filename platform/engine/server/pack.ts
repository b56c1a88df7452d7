import { Builder } from 'flatbuffers'

/**
 * Packs several pictures into one answer with FlatBuffers: a table with a list of tables, each holding the bytes of a
 * picture.
 */
export function packOf(jpegs: readonly Uint8Array[]): Uint8Array {
  const builder = new Builder(jpegs.reduce((sum, { length }) => sum + length + 64, 1024))
  const table = (field: number) => {
    builder.startObject(1)
    builder.addFieldOffset(0, field, 0)
    return builder.endObject()
  }
  const tables = jpegs.map(jpeg => table(builder.createByteVector(jpeg)))
  builder.startVector(4, tables.length, 4)
  for (const one of tables.toReversed()) builder.addOffset(one)
  builder.finish(table(builder.endVector()))
  return builder.asUint8Array()
}
