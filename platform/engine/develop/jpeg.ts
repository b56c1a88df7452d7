import { partsIn } from '../pictures/read/jpeg.ts'

const NAME = 'ICC_PROFILE\0'

/** Returns an empty buffer if the picture has no profile. */
export function profileOfJpeg(jpeg: Uint8Array): Buffer {
  return Buffer.concat(profilesIn(jpeg).map(({ start, end }) => jpeg.subarray(start + 18, end)))
}

/**
 * Returns the picture with another colour profile, which must be shorter than 65,000 bytes. The pixels stay as they
 * are.
 */
export function withProfile(jpeg: Uint8Array, profile: Buffer): Uint8Array {
  const head = Buffer.alloc(18)
  head.writeUInt16BE(0xffe2)
  head.writeUInt16BE(profile.length + 16, 2)
  head.write(NAME, 4, 'latin1')
  head.fill(1, 16)
  const parts: Uint8Array[] = [jpeg.subarray(0, 2), head, profile]
  let from = 2
  for (const { start, end } of profilesIn(jpeg)) {
    parts.push(jpeg.subarray(from, start))
    from = end
  }
  return Buffer.concat([...parts, jpeg.subarray(from)])
}

/** Returns the places of the profile, of which large ones have several. */
function profilesIn(jpeg: Uint8Array) {
  const bytes = Buffer.from(jpeg.buffer, jpeg.byteOffset, jpeg.byteLength)
  return [...partsIn(bytes)].filter(
    ({ marker, start }) => marker === 0xe2 && bytes.toString('latin1', start + 4, start + 16) === NAME,
  )
}
