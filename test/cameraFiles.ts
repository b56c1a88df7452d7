import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** A directory as in TIFF files: numbers, texts, and the positions of data or other directories. */
export type Directory = [tag: number, value: number | string | Buffer | (number | Buffer)[] | Directory[]][]

/** Writes a file that is built like most RAW files: directories first, then all data in the given order. */
export function tiffLike(mark: string, directories: Directory[], inOrder = (data: Buffer[]) => data): Buffer {
  const little = mark.startsWith('I')
  const put = (data: Buffer, at: number, value: number, bytes = 4) =>
    little ? data.writeUIntLE(value, at, bytes) : data.writeUIntBE(value, at, bytes)
  const head = Buffer.from(`${mark}\0\0\0\0`, 'latin1')
  const blocks = [head]
  const data: Buffer[] = []
  const pointers: [from: Buffer, at: number, to: Buffer][] = []
  const add = (directory: Directory): Buffer => {
    const table = Buffer.alloc(2 + directory.length * 12 + 4)
    put(table, 0, directory.length, 2)
    blocks.push(table)
    for (const [index, [tag, given]] of directory.entries()) {
      const row = 2 + index * 12
      const values = typeof given === 'string' ? [...Buffer.from(`${given}\0`)] : [given].flat()
      const bytes = typeof given === 'string' ? 1 : 4
      put(table, row, tag, 2)
      put(table, row + 2, bytes === 1 ? 2 : 4, 2)
      put(table, row + 4, values.length)
      const isLong = values.length * bytes > 4
      const held = isLong ? Buffer.alloc(values.length * bytes) : table
      if (isLong) {
        blocks.push(held)
        pointers.push([table, row + 8, held])
      }
      for (const [place, value] of values.entries()) {
        const at = (isLong ? 0 : row + 8) + place * bytes
        if (typeof value === 'number') put(held, at, value, bytes)
        else pointers.push([held, at, Buffer.isBuffer(value) ? value : add(value)])
        if (Buffer.isBuffer(value)) data.push(value)
      }
    }
    return table
  }
  let last: [Buffer, number] = [head, 4]
  for (const directory of directories) {
    const table = add(directory)
    pointers.push([...last, table])
    last = [table, table.length - 4]
  }
  const places = new Map<Buffer, number>()
  let end = 0
  const file = [...blocks, ...inOrder(data)].flatMap(block => {
    places.set(block, end)
    end += block.length + (block.length % 2)
    return block.length % 2 ? [block, Buffer.alloc(1)] : [block]
  })
  for (const [from, at, to] of pointers) put(from, at, places.get(to)!)
  return Buffer.concat(file)
}

/** Makes files like those of each maker, with this sensor data and this JPEG. Most have the head of a real file. */
export const cameraFiles: Record<string, (sensor: Buffer, preview: Buffer) => Buffer> = {
  NEF: (sensor, preview) => {
    const head = headOf('nef')
    return joined(head, [preview, [0x201, 1120], [0x202, 29]], [sensor, [0x111, 1376], [0x117, 18]])
  },
  CR2: (sensor, preview) =>
    joined(headOf('cr2'), [preview, [0x111, 8680], [0x117, 26]], [sensor, [0x111, 8648], [0x117, 16]]),
  DNG: (sensor, preview) =>
    joined(headOf('dng'), [sensor, [0x144, 12_494], [0x145, 22]], [preview, [0x111, 13_070], [0x117, 29]]),
  RAF: (sensor, preview) => {
    const head = headOf('raf').subarray(0, 0x94)
    const end = head.length + preview.length + (4 - (preview.length % 4))
    const numbers = [head.length, preview.length, end, 4, end + 4, sensor.length]
    for (const [index, number] of numbers.entries()) head.writeUInt32BE(number, 84 + index * 4)
    head.fill(0, 108)
    return Buffer.concat([head, preview, Buffer.alloc(end - head.length - preview.length + 4), sensor])
  },
  CR3: (sensor, preview) => {
    const head = headOf('cr3')
    let at = 0
    for (const [index, data] of [preview, undefined, sensor].entries()) {
      const [sizes, offsets] = [head.indexOf('stsz', at), head.indexOf('co64', at)]
      at = offsets + 4
      head.writeUInt32BE(data?.length ?? 8, sizes + 8)
      if (!data) continue // a small picture made from the sensor data
      head.writeBigUInt64BE(BigInt(head.length + (index ? preview.length : 0)), offsets + 12)
    }
    const all = head.lastIndexOf('mdat')
    head.writeBigUInt64BE(BigInt(head.length - all + 4 + preview.length + sensor.length), all + 4)
    return Buffer.concat([head, preview, sensor])
  },
  RW2: sensor => joined(headOf('rw2'), [sensor, [0x118, 12_322], [0x117, 20_511_792]]),
  /** The sensor data lie in tiles, which hold more than the photograph of 7008 x 4672 pixels. */
  ARW: (sensor, preview) => {
    const tiles: Directory = [
      [0x100, 7168],
      [0x101, 5120],
      [0x142, 512],
      [0x74c8, [7008, 4672]],
    ]
    const inside: Directory[] = [[...pictureOf(sensor, 32_767, 32_803), ...tiles]]
    return tiffLike('II*\0', [[[0x10f, 'SONY'], [0x14a, inside], ...jpegOf(preview)]])
  },
  PEF: (sensor, preview) =>
    tiffLike('MM\0*', [[...pictureOf(sensor, 65_535, 32_803), [0x10f, 'PENTAX']], jpegOf(preview)]),
  ORF: sensor => {
    const half = Math.floor(sensor.length / 4) * 2 + 1
    return tiffLike('IIRO', [
      [...pictureOf([sensor.subarray(0, half), sensor.subarray(half)], 1, 1), [0x10f, 'OLYMPUS']],
    ])
  },
  /** Phones write a grid of tiles. This one has two. */
  HEIC: (picture, preview) => {
    const half = Math.floor(picture.length / 2)
    const parts = [preview, picture.subarray(0, half), picture.subarray(half)]
    const write = (start: number) => {
      let at = start
      const places = parts.flatMap(({ length }, index) => {
        at += length
        return [...short(index + 2), ...short(0), ...short(0), ...short(1), ...long(at - length), ...long(length)]
      })
      const kinds = ['grid', 'hvc1', 'hvc1', 'hvc1'].map((kind, index) =>
        box('infe', [2, 0, 0, 0, ...short(index + 1), ...short(0), ...Buffer.from(`${kind}\0`)]),
      )
      const grid = [...short(1), ...short(1), ...short(0), ...short(1), ...long(0), ...long(8)]
      const meta = [
        box('hdlr', [...long(0), ...long(0), ...Buffer.from('pict'), ...Buffer.alloc(13)]),
        box('pitm', [...long(0), ...short(1)]),
        box('iinf', [...long(0), ...short(4), ...Buffer.concat(kinds)]),
        box('iref', [
          ...long(0),
          ...box('thmb', [...short(2), ...short(1), ...short(1)]),
          ...box('dimg', [...short(1), ...short(2), ...short(3), ...short(4)]),
        ]),
        box('iloc', [1, 0, 0, 0, 0x44, 0, ...short(4), ...grid, ...places]),
        box('idat', [0, 0, 0, 1, 0, 64, 0, 32]),
      ]
      return Buffer.concat([
        box('ftyp', Buffer.from('heic\0\0\0\0mif1heic')),
        box('meta', [...long(0), ...Buffer.concat(meta)]),
      ])
    }
    const head = write(write(0).length + 8)
    return Buffer.concat([head, box('mdat', Buffer.concat(parts))])
  },
}

const long = (value: number) => [value >>> 24, (value >> 16) & 255, (value >> 8) & 255, value & 255]
const short = (value: number) => [value >> 8, value & 255]
const box = (kind: string, content: Uint8Array | number[]) =>
  Buffer.concat([Buffer.from(long(content.length + 8)), Buffer.from(kind), Buffer.from(content)])

/** Returns the entries of a picture stored in strips. `kind` says what its values mean. */
export function pictureOf(data: Buffer | Buffer[], compression: number, kind: number, isSmall = false): Directory {
  const strips = [data].flat()
  const lengths = strips.map(({ length }) => length)
  return [
    [0xfe, Number(isSmall)],
    [0x103, compression],
    [0x106, kind],
    [0x111, strips],
    [0x117, lengths],
  ]
}

const jpegOf = (jpeg: Buffer): Directory => [
  [0x201, jpeg],
  [0x202, jpeg.length],
]

const headOf = (type: string) => readFileSync(join(import.meta.dirname, `photographs/raw/head.${type}`))

type Entry = [tag: number, value: number]

/** Appends data to a head, and corrects the entries that contain its start and length. */
function joined(head: Buffer, ...added: [data: Buffer, start: Entry, length?: Entry][]): Buffer {
  const little = head[0] === 0x49
  let end = head.length
  const number = (value: number, bytes: number) => {
    const written = Buffer.alloc(bytes)
    if (little) written.writeUIntLE(value, 0, bytes)
    else written.writeUIntBE(value, 0, bytes)
    return written
  }
  for (const [data, start, length] of added) {
    let at = 0 // the length usually follows in the same directory
    for (const [entry, value] of [[start, end] as const, [length, data.length] as const]) {
      if (!entry) continue
      const row = Buffer.concat([number(entry[0], 2), number(4, 2), number(1, 4), number(entry[1], 4)])
      at = head.includes(row, at) ? head.indexOf(row, at) : head.indexOf(row)
      if (at < 0) throw new Error(`No entry ${entry}`)
      number(value, 4).copy(head, at + 8)
    }
    end += data.length
  }
  return Buffer.concat([head, ...added.map(([data]) => data)])
}
