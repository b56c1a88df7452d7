/*
 * Builds packs with the FlatBuffers library and reads them back, to check the hand-written reader
 * against real buffers.
 */
import { Builder } from 'flatbuffers'
import { expect, test } from 'vitest'
import { readThumbnailPack } from './thumbnailPack.ts'

/** Builds a table with one field, which may be missing. */
function table(builder: Builder, field: number | undefined): number {
  builder.startObject(1)
  // A field that isn't added is absent from the table, which the reader must tell from a present
  // one.
  if (field !== undefined) builder.addFieldOffset(0, field, 0)
  return builder.endObject()
}

test('a pack gives its pictures in order, without those that have no bytes', async () => {
  const builder = new Builder()
  const previews = [[1, 2, 3], undefined, [4]].map(bytes =>
    table(builder, bytes && builder.createByteVector(Uint8Array.from(bytes))),
  )
  // The builder fills a vector from its end, so the offsets are added in reverse to be read in
  // order.
  builder.startVector(4, previews.length, 4)
  for (const preview of previews.toReversed()) builder.addOffset(preview)
  builder.finish(table(builder, builder.endVector()))
  const pictures = readThumbnailPack(builder.asUint8Array())
  expect(await Promise.all(pictures.map(async blob => [...(await blob.bytes())]))).toEqual([[1, 2, 3], [4]])

  const empty = new Builder()
  empty.finish(table(empty, undefined))
  expect(readThumbnailPack(empty.asUint8Array())).toEqual([])
})
