import { watch } from 'vue'
import { toast } from '../platform/overlays'
import { closeOnBack, topPage } from '../platform/pages'
import { once } from './once'

/** Shows pictures over the whole screen, the one at `start` first; a tap or the back key closes them. */
export const previewImages = once(async (urls: string[], start: number = 0) => {
  if (!urls.length) return
  const page = topPage()
  const loading = Promise.all([import('vant/es/image-preview'), import('../styles/image-preview.css')])
  const [vant] = await loading.catch(() => [])
  if (!vant) return toast('图片打开失败，请重试')
  if (topPage() !== page) return

  const preview = vant.showImagePreview({
    images: urls,
    startPosition: start,
    loop: false,
    closeOnPopstate: false,
    onClose() {
      forgetKey()
      forgetPage()
    },
  })
  const close = () => preview?.close()
  const forgetKey = closeOnBack(close)
  const forgetPage = watch(topPage, close)
})
