import type { Account } from '../accounts'
import type { Core } from '../core'
import type { festivalArea } from './festival'
import type { pointsArea } from './points'

interface Neighbours {
  festival: ReturnType<typeof festivalArea>
  points: ReturnType<typeof pointsArea>
}

/** What the first post of a day earns, outside the campaign. */
const everyday = 5

/** The first post of a day signs its author in. During the campaign, each day in a row earns ten points more than the one before. */
export function signInsArea(core: Core, { festival, points }: Neighbours) {
  const signed = new Map<number, Set<number>>([[101, new Set([0, 2, 3])]])
  const daysOf = (uid: number) => signed.get(uid) ?? new Set()

  /** How many days in a row end with this one. */
  function seriesTo(day: number, days: Set<number>) {
    let count = 0
    while (day - count >= 0 && days.has(day - count)) count++
    return count
  }

  /** Answers the points that it has earned: none for a second one on a day. */
  function add(user: Account): number {
    const today = festival.today()
    const days = daysOf(user.uid)
    if (days.has(today)) return 0
    signed.set(user.uid, days.add(today))
    const score = today >= 0 && today < festival.days ? seriesTo(today, days) * 10 : everyday
    points.change(user, score, '发帖签到')
    return score
  }

  core.get('/api/system/forum/records', ({ user: { uid } }) => {
    const today = festival.today()
    const days = daysOf(uid)
    const lastDay = days.has(today) ? today : today - 1
    const originSeriesCount = seriesTo(lastDay, days)
    const result = Array.from({ length: festival.days }, (_, day) => ({
      type: Math.sign(day - today) + 1,
      date: `1.${18 + day}`,
      get_score: seriesTo(day, days) * 10,
      will_get_score: (day > lastDay ? originSeriesCount + day - Math.max(lastDay, -1) : seriesTo(day - 1, days) + 1) * 10,
    }))
    return { result, originSeriesCount }
  })

  return { add, signed }
}
