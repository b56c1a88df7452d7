import { readFile } from 'node:fs/promises'
import path from 'node:path'

interface PageAnswer {
  status: number
  headers: Record<string, string>
  body: Buffer
}

/** Answers a request of the page, only with files from the folder of the built page. */
export async function answerFromFolder(folder: string, address: string, range?: string): Promise<PageAnswer> {
  const file = path.join(folder, decodeURIComponent(new URL(address).pathname))
  const content = file.startsWith(folder + path.sep) ? await readFile(file).catch(() => null) : null
  if (!content) return { status: 404, headers: {}, body: Buffer.alloc(0) }
  const headers = { 'content-type': TYPES[path.extname(file)] ?? 'application/octet-stream' }
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(range ?? '') ?? []
  if (from === undefined) return { status: 200, headers, body: content }
  // Films can only be rewound if the server can send parts of a file.
  const last = Math.min(to ? Number(to) : content.length - 1, content.length - 1)
  return {
    status: 206,
    headers: { ...headers, 'content-range': `bytes ${from}-${last}/${content.length}` },
    body: content.subarray(Number(from), last + 1),
  }
}

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.webm': 'video/webm',
  '.mp4': 'video/mp4',
}
