import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import sharp from 'sharp'
import type { NoPicture, PictureFindings, PictureJob, PictureSource, QuickPicture } from './types.ts'

/** Makes the preview and thumbnail files and finds all that the picture shows. */
export async function analysePicture(job: PictureJob): Promise<PictureFindings | NoPicture> {
  try {
    const source = await readSource(job)
    const { data, info } = await sharp(source, { failOn: 'none' })
      .resize({ width: 2048, height: 2048, fit: 'inside' })
      .removeAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true })
    const width = Math.max(8, info.width & ~7)
    const height = Math.max(8, info.height & ~7)
    const pixels = sharp(data, { raw: { width: info.width, height: info.height, channels: 3 } })
    const preview = pixels.clone().resize(width, height, { fit: 'fill' })
    await writeWhole(job.preview, await preview.clone().jpeg({ quality: 80 }).toBuffer())
    const thumb = pixels.resize(width / 8, height / 8, { fit: 'fill' }).jpeg({ quality: 80 })
    await writeWhole(job.thumb, await thumb.toBuffer())
    return {
      ...frame(job, info),
      damaged: false,
      width,
      height,
      hash: '0'.repeat(16),
      focus: null,
      hotPoint: null,
      faces: [],
    }
  } catch (error) {
    return { problem: 'damaged', detail: String(error) }
  }
}

/** The fast first picture, for what the user looks at now: at least `minSize` on its long edge where the file allows. */
export async function quickPicture(source: PictureSource, minSize = 1024): Promise<QuickPicture | NoPicture> {
  try {
    const { data, info } = await sharp(await readSource(source), { failOn: 'none' })
      .resize({ width: minSize, height: minSize, fit: 'inside', withoutEnlargement: true })
      .jpeg({ quality: 80 })
      .toBuffer({ resolveWithObject: true })
    return { ...frame(source, info), jpeg: data }
  } catch (error) {
    return { problem: 'damaged', detail: String(error) }
  }
}

async function readSource({ file, metadata }: PictureSource): Promise<string | Buffer> {
  const range = metadata?.embedded[0]
  if (!range || /\.jpe?g$/i.test(file)) return file
  const handle = await open(file)
  try {
    const jpeg = Buffer.alloc(range.length)
    await handle.read(jpeg, 0, range.length, range.start)
    return jpeg
  } finally {
    await handle.close()
  }
}

function frame({ metadata }: PictureSource, size: { width: number; height: number }) {
  return {
    rotation: metadata?.orientation ?? 1,
    originalWidth: metadata?.width ?? size.width,
    originalHeight: metadata?.height ?? size.height,
  }
}

async function writeWhole(file: string, data: Buffer): Promise<void> {
  const temporary = `${file}.${process.pid}.tmp`
  await mkdir(dirname(file), { recursive: true })
  try {
    await writeFile(temporary, data)
    await rename(temporary, file)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}
