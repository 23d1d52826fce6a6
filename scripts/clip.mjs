// Records the clip of the seeded video post, public/static/seed/video/ball.webm: `node scripts/clip.mjs`.
import { writeFileSync } from 'node:fs'
import { dogWithBall } from './icons/seed.mjs'
import { openPhone } from './browser.mjs'

const [width, height, frames] = [640, 400, 40]
const pictures = Array.from({ length: frames }, (_, at) => {
  // The height follows |sin| over one full turn: 0 at picture 0, 1 at 10, 0 at 20, 1 at 30. That
  // makes two bounces, and picture 39 leads back to picture 0 when the clip repeats.
  const body = dogWithBall(width, height, Math.abs(Math.sin((at / frames) * Math.PI * 2)))
  return `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${body}</svg>`)}`
})

const { browser, context } = await openPhone()
const page = await context.newPage()
const clip = await page.evaluate(
  async ([pictures, width, height]) => {
    const images = await Promise.all(
      pictures.map(async (src) => {
        const image = Object.assign(new Image(), { src })
        // All pictures are decoded before the recording starts, so that drawing one never has to
        // wait for it.
        await image.decode()
        return image
      }),
    )
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const pen = canvas.getContext('2d')
    pen.drawImage(images[0], 0, 0)
    const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: 'video/webm;codecs=vp8', videoBitsPerSecond: 400_000 })
    const parts = []
    recorder.ondataavailable = ({ data }) => parts.push(data)
    // The stop event comes after the last piece of data, so the parts are complete once this
    // resolves.
    const ended = new Promise((resolve) => (recorder.onstop = resolve))
    recorder.start()
    for (const image of images) {
      pen.drawImage(image, 0, 0)
      // The recorder works in real time: 40 pictures of 50 ms make two seconds, at the 20 frames a
      // second asked for above.
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    recorder.stop()
    await ended
    // The bytes leave the page as a plain array of numbers, from which Buffer.from rebuilds them.
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
  },
  [pictures, width, height],
)
await browser.close()
writeFileSync(new URL('../public/static/seed/video/ball.webm', import.meta.url), Buffer.from(clip))
console.log(`${clip.length} bytes`)
