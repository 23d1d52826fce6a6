import { computed, ref } from 'vue'
import { $ajax, $api } from '../../common'
import { recordOf } from '../../common/lists'
import { useAnswer } from '../../composables/useAnswer'
import { useVerifiedOnly } from '../../composables/useRealName'
import { usePage } from '../../platform/pages'

type Numeric = number | string

interface Day {
  /** 0 past, 1 today, 2 to come */
  type: Numeric
  date: string
  /** what the day has earned; 0 without a sign-in */
  get_score: Numeric
  will_get_score: Numeric
}

interface Records {
  result?: Day[]
  /** days signed in a row */
  originSeriesCount: Numeric
}

const perRow = 5

/** Signing in for a day by publishing a post: the calendar, and the choice of what to publish. */
export function useSignIn() {
  const { openPage } = usePage()
  const isVerified = useVerifiedOnly()
  const { answer: records, failed, load } = useAnswer(() => recordOf($ajax<Records | null>({ url: $api.getSystemForumRecords }, false)), { fresh: true })

  const days = computed(() => {
    const result = records.value?.result ?? []
    const tomorrow = result.findIndex(({ type }) => Number(type) === 1) + 1
    return result.map((day, index) => {
      const type = Number(day.type)
      const score = type === 0 || (type === 1 && Number(day.get_score)) ? day.get_score : day.will_get_score
      const label = type === 1 ? '今天' : tomorrow > 0 && index === tomorrow ? '明天可领' : day.date
      return { type, label, score, hasEarned: type < 2 && Number(day.get_score) !== 0 }
    })
  })
  /** Empty boxes fill the last row. */
  const fillers = computed(() => (perRow - (days.value.length % perRow)) % perRow)
  const originSeriesCount = computed(() => records.value?.originSeriesCount ?? 0)

  const show2 = ref(false)
  function fnOpenSignToRelease(kind: 'image' | 'video') {
    show2.value = false
    if (isVerified()) openPage('/pages/friend/publish', { type: kind === 'image' ? 0 : 1 })
  }

  return { failed, load, days, fillers, originSeriesCount, show2, fnOpenSignToRelease }
}
