/*
 * Keeps votes and their counts in memory and takes one ballot from each user on each vote. The
 * handlers first narrow the votes with showsIn, so one that is not meant for the user is answered
 * like one that does not exist. A ballot raises a count on the vote itself and leaves a key in
 * ballots, from which the detail address works out is_vote for whoever asks.
 */
import type { Vote } from '../../src/types/community'
import { pageOf, type Core } from '../core'
import { proposals } from '../news'
import { Refusal } from '../refusal'
import { daysAgo } from '../days'
import { showsIn, type Local } from './community'

/**
 * The position gives the vid and picks the text from proposals, so both lists must keep the same
 * order.
 */
const votes: [title: string, favor: number, oppose: number, faces: number[], days: number, hour: number, hids?: number[]][] = [
  ['是否同意在3栋东侧增设非机动车充电棚？', 186, 23, [4, 1, 5], 1, 18.5, [1]],
  ['儿童游乐区地面翻新，是否同意使用公共收益？', 241, 12, [5, 3, 7], 3, 10, [1]],
  ['地下车库照明改为感应式，您赞成吗？', 98, 31, [2, 6, 8], 7, 16, [1]],
  ['是否同意晚间十点后关闭中心广场音乐喷泉？', 67, 40, [3, 4, 6], 2, 19, [2]],
]

/** Votes, with one ballot a person. */
export function votesArea(core: Core) {
  const at = daysAgo(core)
  const area = {
    votes: votes.map(([title, favor_count, oppose_count, faces, days, hour, hids], index): Omit<Vote, 'is_vote'> & Local => ({
      vid: index + 1,
      title,
      favor_count,
      oppose_count,
      user_faces: faces.map((face) => `/static/seed/avatar/${face}.jpg`),
      created_at: at(days, hour),
      content: proposals[index]!,
      hids,
    })),
    /** Who has voted on what: "vid uid". */
    ballots: new Set<string>(),
  }

  core.get('/api/system/vote/index', ({ user, params }) => pageOf(area.votes.filter(showsIn(user)), params.number('page', 1)))

  core.get('/api/system/vote/detail', ({ user, params }) => {
    const vote = area.votes.filter(showsIn(user)).find(({ vid }) => vid === params.number('id'))
    if (!vote) throw new Refusal('没有找到这个投票')
    return { ...vote, is_vote: area.ballots.has(`${vote.vid} ${user.uid}`) ? 1 : 0 }
  })

  core.post('/api/system/vote/vote', ({ user, params }) => {
    const [id, type] = [params.number('id'), params.number('type')]
    const vote = area.votes.filter(showsIn(user)).find(({ vid }) => vid === id)
    if (!vote) throw new Refusal('没有找到这个投票')
    if (type !== 1 && type !== 2) throw new Refusal('请选择赞成或反对')
    const ballot = `${id} ${user.uid}`
    if (area.ballots.has(ballot)) throw new Refusal('您已经投过票了')
    // All refusals lie above this line, so a refused request leaves ballots, counts and faces as
    // they were.
    area.ballots.add(ballot)
    const side = type === 1 ? 'favor_count' : 'oppose_count'
    // Number makes sure that the plus adds, even if the count were held as text.
    vote[side] = Number(vote[side]) + 1
    // The latest voter comes first. Somebody without a picture is counted but not shown.
    if (user.face) vote.user_faces.unshift(user.face)
  })

  return area
}
