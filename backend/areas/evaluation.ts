/*
 * Keeps residents' praise and criticism of staff in one in-memory list, newest first, and serves
 * it by department and by staff member. The seeds and the posting route both write through the
 * same helper, which gives the list its order. The readers filter that list on each request, so
 * counts, previews and pages show a new comment at once. Staff are the accounts of type 3, looked
 * up afresh each time.
 */
import { departments, type DepartmentCode } from '../../src/estate/codes'
import type { Department, EvaluatedStaff, Judgement, StaffComment } from '../../src/types/community'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { daysAgo } from '../days'
import { Refusal } from '../refusal'
import type { Accounts } from './account'

/** As residents know them: those whom they meet most stand first. */
const listed: DepartmentCode[] = [11, 6, 10, 2, 17, 4, 7]

const tags = {
  praise: ['态度热情', '响应及时', '专业负责', '仪容整洁', '耐心细致', '主动帮忙'],
  criticism: ['态度冷淡', '响应慢', '问题没解决', '不按约定时间', '沟通不清楚'],
}

const said: [worker: number, type: Judgement, content: string, author: number][] = [
  [314, 1, '态度热情,耐心细致,帮我联系了开锁师傅', 0],
  [314, 1, '响应及时', 1],
  [314, 1, '主动帮忙,搬家那天帮忙按了一上午电梯', 2],
  [314, 2, '响应慢,中午前台没有人', 3],
  [102, 1, '专业负责,十分钟就修好了水龙头', 0],
  [102, 1, '响应及时,仪容整洁', 2],
  [265, 2, '不按约定时间,晚到了一个小时', 1],
  [304, 1, '主动帮忙,夜里帮老人找到了家', 3],
  [226, 1, '厨房擦得像新的一样，辛苦了', 1],
  [226, 1, '仪容整洁,耐心细致', 0],
]
const authors = ['5栋 赵叔叔', '糖糖妈妈', '陈记鲜果', '7栋 老顾'].map((nickname, index) => ({
  nickname,
  face: `/static/seed/avatar/${[4, 5, 3, 8][index]}.jpg`,
}))

/** What residents say of the property's staff. */
export function evaluationArea(core: Core, { account }: { account: Accounts }) {
  const at = daysAgo(core)
  const comments: (StaffComment & { worker: number })[] = []
  // Unshifting keeps the newest in front, which the previews and pages rely on because nothing
  // sorts later. The id comes from the length before the insert, so ids stay unique only as long
  // as no comment is removed.
  const add = (worker: number, type: Judgement, content: string, user: StaffComment['user'], created_at: number) =>
    void comments.unshift({ id: comments.length + 1, worker, type, content, user, created_at })

  // The most praised member of staff has more than one page.
  const thanks = Array.from({ length: 14 }, (_, index) => [314, 1, tags.praise[index % 6]!, index % 4] as const)
  // Goes from oldest to newest. The second table is written newest first, so it is reversed here,
  // and its first row is added last and ends up at the front.
  const seeds = [...thanks, ...said.toReversed()]
  // With 24 seeds, the first gets at(24, 9) and the last at(1, 14), so the day argument falls by
  // one with each seed.
  seeds.forEach(([worker, type, content, author], index) => add(worker, type, content, authors[author]!, at(seeds.length - index, 9 + (index % 9))))

  const of = (worker: number) => comments.filter((comment) => comment.worker === worker)

  function describe({ uid, nickname, face }: Account): EvaluatedStaff {
    const own = of(uid)
    const count = (wanted: Judgement) => own.filter(({ type }) => type === wanted).length
    // The preview is the three newest comments, while both counts cover everything said of this
    // person.
    return { uid, nickname, face, praise_count: count(1), criticism_count: count(2), property_comments: own.slice(0, 3) }
  }

  const staff = () => account.accounts.filter(({ type }) => type === 3)
  const isStaff = (uid: number) => staff().some((person) => person.uid === uid)
  // The name and picture are copied into the comment, so it keeps those its author had when
  // writing.
  const authorOf = ({ nickname, face }: Account) => ({ nickname, face })

  core.get('/api/staff/org/index', (): Department[] => listed.map((oid) => ({ oid, oname: departments[oid] })))
  core.get('/api/member/property_comment/index', ({ params }) =>
    staff()
      .filter(({ oid }) => oid === params.number('oid'))
      .map(describe),
  )
  core.get('/api/member/property_comment/tags', () => tags)
  core.get('/api/member/property_comment/detail', ({ params }) => {
    const uid = params.number('worker_uid')
    if (!isStaff(uid)) throw new Refusal('没有找到这位员工')
    return { comments: pageOf(of(uid), params.number('page', 1), params.number('page_size', 10)) }
  })
  core.post('/api/member/property_comment/comment', ({ user, params }) => {
    const [uid, type, content] = [params.number('worker_uid'), params.number('type'), params.text('content', '')]
    if (!isStaff(uid)) throw new Refusal('没有找到这位员工')
    if (uid === user.uid) throw new Refusal('不能评价自己')
    // Besides refusing other codes, this narrows the number to a Judgement, which the call below
    // needs.
    if (type !== 1 && type !== 2) throw new Refusal('请选择表扬或批评')
    if (!content) throw new Refusal('请输入评论内容')
    add(uid, type, content, authorOf(user), core.seconds())
    return new Answer('评价成功')
  })

  return { comments, tags }
}
