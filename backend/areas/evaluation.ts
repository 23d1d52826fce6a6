import type { Department, EvaluatedStaff, Judgement, StaffComment } from '../../src/types/community'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { Refusal } from '../refusal'
import type { Accounts } from './account'
import { daysAgo } from '../days'

/** Their ids are the staff accounts' `oid`. */
const departments: Department[] = [
  { oid: 11, oname: '客服中心' },
  { oid: 6, oname: '工程维修部' },
  { oid: 10, oname: '秩序维护部' },
  { oid: 8, oname: '环境保洁部' },
  { oid: 9, oname: '绿化养护部' },
  { oid: 4, oname: '财务部' },
  { oid: 7, oname: '行政人事部' },
]

const staff: [uid: number, oid: number, nickname: string, face: number][] = [
  [811, 11, '沈佳', 1],
  [812, 11, '客服经理 顾敏', 5],
  [102, 6, '周建国', 2],
  [813, 6, '水电工 吴强', 4],
  [814, 10, '队长 马洪亮', 2],
  [815, 10, '南门岗 丁大海', 4],
  [816, 8, '保洁 王秀兰', 3],
  [817, 9, '园艺师 何青', 8],
  [818, 4, '收费员 梁静', 5],
]

const tags = {
  praise: ['态度热情', '响应及时', '专业负责', '仪容整洁', '耐心细致', '主动帮忙'],
  criticism: ['态度冷淡', '响应慢', '问题没解决', '不按约定时间', '沟通不清楚'],
}

const said: [worker: number, type: Judgement, content: string, author: number][] = [
  [811, 1, '态度热情,耐心细致,帮我联系了开锁师傅', 0],
  [811, 1, '响应及时', 1],
  [811, 1, '主动帮忙,搬家那天帮忙按了一上午电梯', 2],
  [811, 2, '响应慢,中午前台没有人', 3],
  [102, 1, '专业负责,十分钟就修好了水龙头', 0],
  [102, 1, '响应及时,仪容整洁', 2],
  [813, 2, '不按约定时间,晚到了一个小时', 1],
  [814, 1, '主动帮忙,夜里帮老人找到了家', 3],
  [816, 1, '楼道每天都很干净，辛苦了', 1],
  [816, 1, '仪容整洁,耐心细致', 0],
]
const authors = ['5栋 赵叔叔', '糖糖妈妈', '陈记鲜果', '7栋 老顾'].map((nickname, index) => ({ nickname, face: `/static/seed/avatar/${[4, 5, 3, 8][index]}.jpg` }))

/** The property's departments and staff, and what residents say of them. */
export function evaluationArea(core: Core, { account }: { account: Accounts }) {
  const at = daysAgo(core)
  const comments: (StaffComment & { worker: number })[] = []
  const add = (worker: number, type: Judgement, content: string, user: StaffComment['user'], created_at: number) =>
    void comments.unshift({ id: comments.length + 1, worker, type, content, user, created_at })

  // The most praised member of staff has more than one page.
  const thanks = Array.from({ length: 14 }, (_, index) => [811, 1, tags.praise[index % 6]!, index % 4] as const)
  const seeds = [...thanks, ...said.toReversed()]
  seeds.forEach(([worker, type, content, author], index) => add(worker, type, content, authors[author]!, at(seeds.length - index, 9 + (index % 9))))

  const of = (worker: number) => comments.filter((comment) => comment.worker === worker)

  function describe([uid, , nickname, face]: (typeof staff)[number]): EvaluatedStaff {
    const own = of(uid)
    const count = (wanted: Judgement) => own.filter(({ type }) => type === wanted).length
    return {
      uid,
      nickname,
      face: account.accounts.find((person) => person.uid === uid)?.face ?? `/static/seed/avatar/${face}.jpg`,
      praise_count: count(1),
      criticism_count: count(2),
      property_comments: own.slice(0, 3),
    }
  }

  const isStaff = (uid: number) => staff.some(([known]) => known === uid)
  const authorOf = ({ nickname, face }: Account) => ({ nickname, face })

  core.get('/api/staff/org/index', () => departments)
  core.get('/api/member/property_comment/index', ({ params }) => staff.filter(([, oid]) => oid === params.number('oid')).map(describe))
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
    if (type !== 1 && type !== 2) throw new Refusal('请选择表扬或批评')
    if (!content) throw new Refusal('请输入评论内容')
    add(uid, type, content, authorOf(user), core.seconds())
    return new Answer('评价成功')
  })

  return { departments, staff, comments, tags }
}
