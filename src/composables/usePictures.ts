import { computed, ref } from 'vue'
import type { Check } from '../common/checks'

export interface Picture {
  /** As the server stores it, for the form's request. */
  path: string
  /** What the phone shows: its own copy, or the stored file's address. */
  local: string
}

/**
 * The pictures, or the video, of a form, which may hand in those it has kept. It isn't sent while any are on their way
 * up: `arriving` belongs among its checks.
 *
 *   const { pictures, uploading, paths, arriving } = usePictures()
 *   <PictureGrid v-model="pictures" v-model:uploading="uploading" :max="4" />
 */
export function usePictures(kind = '图片', pictures = ref<Picture[]>([])) {
  const uploading = ref(false)
  const paths = computed(() => pictures.value.map(({ path }) => path))
  const arriving = (): Check => [uploading.value, `${kind}上传中，请稍后`]
  return { pictures, uploading, paths, arriving }
}
