import { nextTick, ref } from 'vue'
import { $ajax, $api, $store } from '../../common'
import { listOf } from '../../common/lists'
import type { Banner } from '../../types/community'

/** What meets the user at the start and in another estate: one of its posters. */
export function useWelcome() {
  const poster = ref<Banner>()
  const showPoster = ref(false)

  function welcome() {
    void $store.dispatch('get_bind_house_list')
    void nextTick(async () => {
      const posters = await listOf($ajax<Banner[] | null>({ url: $api.getBanner, data: { type: 4 } }, false))
      if (!posters.length) return
      poster.value = posters[Math.floor(Math.random() * posters.length)]
      showPoster.value = true
    })
  }

  return { poster, showPoster, welcome }
}
