import type { Core } from '../core'
import { Refusal } from '../refusal'

/** What may be stored, by how such files begin; the name and type that the phone tells are not believed. */
const kinds: [RegExp, string, string][] = [
  [/^\xff\xd8\xff/, 'jpg', 'image/jpeg'],
  [/^\x89PNG/, 'png', 'image/png'],
  [/^GIF8/, 'gif', 'image/gif'],
  [/^RIFF.{4}WEBP/s, 'webp', 'image/webp'],
  [/^.{4}ftypqt/s, 'mov', 'video/quicktime'],
  [/^.{4}ftyp(?!hei|mif|msf|avif)/s, 'mp4', 'video/mp4'],
  [/^\x1aE\xdf\xa3/, 'webm', 'video/webm'],
  [/^OggS/, 'ogg', 'audio/ogg'],
  [/^RIFF.{4}WAVE/s, 'wav', 'audio/wav'],
  [/^(ID3|\xff[\xfb\xf3\xf2])/, 'mp3', 'audio/mpeg'],
]

const largest = 50 * 1024 * 1024

/**
 * The part of a file that a header such as "bytes=0-1" or "bytes=-500" asks for, up to but without its second number.
 * Players ask for parts. What isn't one part, or makes no sense, gets the whole file.
 */
function readRange(header = '', size: number): [number, number] | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  if (first) return last && Number(last) < Number(first) ? null : [Number(first), Math.min(size, Number(last || size) + 1)]
  return last ? [Math.max(0, size - Number(last)), size] : null
}

/** The file server: pictures, videos and recordings. */
export function filesArea(core: Core) {
  const files = new Map<string, Blob>()

  core.upload('/api/system/file/upload', async ({ params }) => {
    const { file } = params.all
    if (!(file instanceof Blob)) throw new Refusal('没有收到文件')
    if (file.size > largest) throw new Refusal('文件不能超过50MB')
    const start = String.fromCharCode(...new Uint8Array(await file.slice(0, 16).arrayBuffer()))
    const kind = kinds.find(([beginning]) => beginning.test(start))
    if (!kind) throw new Refusal('不支持这种文件格式')
    const [, extension, type] = kind
    const path = `/uploads/${crypto.randomUUID()}.${extension}`
    files.set(path, file.slice(0, file.size, type))
    return path
  })

  core.app.get('/uploads/:name', (context) => {
    const file = files.get(context.req.path)
    if (!file) return context.notFound()
    const headers = {
      'content-type': file.type,
      'x-content-type-options': 'nosniff',
      'cache-control': 'max-age=31536000, immutable',
      'accept-ranges': 'bytes',
    }
    const range = readRange(context.req.header('range'), file.size)
    if (!range) return new Response(file, { headers })
    const [from, to] = range
    if (from >= to) return new Response(null, { status: 416, headers: { 'content-range': `bytes */${file.size}` } })
    return new Response(file.slice(from, to), { status: 206, headers: { ...headers, 'content-range': `bytes ${from}-${to - 1}/${file.size}` } })
  })

  return { files }
}
