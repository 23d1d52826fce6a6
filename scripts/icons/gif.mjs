// A small GIF89a encoder for looping pictures with a transparent ground.

const CLEAR = 0 // the palette's first entry is the transparent one

/** frames: RGBA buffers of w x h pixels; delay: hundredths of a second a frame. */
export function encodeGif(w, h, frames, delay) {
  const palette = commonColours(frames)
  // Remembers the entry found for each colour, because the search runs through up to 255 palette
  // colours and the same colour comes back in many pixels.
  const nearest = new Map()
  const indexOf = (r, g, b) => {
    const key = (r << 16) | (g << 8) | b
    if (!nearest.has(key)) {
      // Entry 0 of the file's table is the transparent one, so the colour at palette position 0 is
      // entry 1, hence the at + 1 here and in the table.
      let best = 1
      let bestGap = Infinity
      palette.forEach((colour, at) => {
        const gap = (r - (colour >> 16)) ** 2 + (g - ((colour >> 8) & 255)) ** 2 + (b - (colour & 255)) ** 2
        if (gap < bestGap) [best, bestGap] = [at + 1, gap]
      })
      nearest.set(key, best)
    }
    return nearest.get(key)
  }

  const table = Buffer.alloc(256 * 3)
  palette.forEach((colour, at) => table.writeUIntBE(colour, (at + 1) * 3, 3))
  // 0xf7 announces a global table of 256 entries, so the table keeps its 768 bytes even when fewer
  // colours occur. The loop count of 0 means repeating for ever.
  const parts = [
    Buffer.from('GIF89a'), words(w, h), Buffer.from([0xf7, CLEAR, 0]), table,
    Buffer.from([0x21, 0xff, 11]), Buffer.from('NETSCAPE2.0'), Buffer.from([3, 1, 0, 0, 0]),
  ]
  for (const pixels of frames) {
    const indexes = new Uint8Array(w * h)
    for (let i = 0; i < indexes.length; i++) {
      const at = i * 4
      indexes[i] = pixels[at + 3] < 128 ? CLEAR : indexOf(pixels[at], pixels[at + 1], pixels[at + 2])
    }
    // 0x09 joins the transparency flag with disposal 2, which clears a frame before the next;
    // otherwise old pixels would show through the clear ones.
    parts.push(
      Buffer.from([0x21, 0xf9, 4, 0x09]), words(delay), Buffer.from([CLEAR, 0]),
      Buffer.from([0x2c]), words(0, 0, w, h), Buffer.from([0, 8]), compress(indexes),
    )
  }
  return Buffer.concat([...parts, Buffer.from([0x3b])])
}

const words = (...values) => Buffer.from(values.flatMap((value) => [value & 255, value >> 8]))

/** The 255 colours that cover the most pixels. */
function commonColours(frames) {
  const counts = new Map()
  for (const pixels of frames) {
    for (let at = 0; at < pixels.length; at += 4) {
      if (pixels[at + 3] < 128) continue
      const colour = (pixels[at] << 16) | (pixels[at + 1] << 8) | pixels[at + 2]
      counts.set(colour, (counts.get(colour) ?? 0) + 1)
    }
  }
  return [...counts].sort((a, b) => b[1] - a[1]).slice(0, 255).map(([colour]) => colour)
}

/** GIF's LZW with 8-bit symbols, cut into blocks of at most 255 bytes. */
function compress(indexes) {
  const bytes = []
  let bits = 0
  let held = 0
  let width = 9
  const write = (code) => {
    bits |= code << held
    held += width
    for (; held >= 8; held -= 8, bits >>>= 8) bytes.push(bits & 255)
  }
  let codes = new Map()
  let next = 258
  write(256)
  let run = indexes[0]
  for (const index of indexes.subarray(1)) {
    const key = (run << 8) | index
    if (codes.has(key)) {
      run = codes.get(key)
      continue
    }
    write(run)
    // Codes end at 4095. The clear code must still go out 12 bits wide, before the width falls
    // back to 9.
    if (next === 4096) {
      write(256)
      codes = new Map()
      next = 258
      width = 9
    } else {
      // Code 512 is the first to need 10 bits, so the width grows as it is stored, after the run
      // before it went out in 9.
      if (next === 1 << width) width++
      codes.set(key, next++)
    }
    run = index
  }
  write(run)
  write(257)
  if (held > 0) bytes.push(bits & 255)

  const blocks = []
  for (let at = 0; at < bytes.length; at += 255) {
    const block = bytes.slice(at, at + 255)
    blocks.push(block.length, ...block)
  }
  return Buffer.from([...blocks, 0])
}
