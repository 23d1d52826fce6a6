/*
 * Stores the weekly and monthly reports of the staff and lists them for their authors and for the
 * heads above them. Both the seeds and the two submit routes go through `add`, which puts each
 * report at the front, so the lists come out newest first without sorting. That holds only as long
 * as reports are added in order of time. On the way out `shown` drops the inner fields, and the
 * heads' list adds the author.
 */
import { levels, type DepartmentCode } from '../../src/estate/codes'
import type { Report } from '../../src/types/office'
import { Answer, pageOf, type Core } from '../core'
import { daysAgo } from '../days'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import { headsOf, memberOf, members } from '../staff'
import type { Accounts } from './account'
import type { filesArea } from './files'

/**
 * The keys become the ends of the submit paths; the values are what is stored and what the lists
 * expect as `type`.
 */
const kinds = { week: '1', month: '2' } as const
type Kind = (typeof kinds)[keyof typeof kinds]

interface StoredReport extends Omit<Report, 'user'> {
  uid: number
  kind: Kind
  created_at: number
}

type Words = [content: string, summary: string, plan: string, help?: string]

/** What the departments have had to report before. */
const written: Partial<Record<DepartmentCode, Words[]>> = {
  2: [
    [
      '完成入户保洁 23 单、家电清洗 6 单，客户满意度 98%。',
      '周末订单集中，提前排班后没有再出现迟到。',
      '培训新款油烟机的拆洗流程。',
      '需要补充两台蒸汽清洁机。',
    ],
    ['3栋、7栋楼道深度保洁，更换大堂地垫。', '', '准备节前大扫除的物料。'],
  ],
  4: [['核对物业费、车位费到账 412 笔，开具票据 96 张。', '两笔重复缴费已原路退回。', '月底前完成车位租赁对账。']],
  6: [
    [
      '1. 3栋、5栋电梯年度检修\n2. 更换地库照明 36 盏\n3. 处理入户报修 17 单',
      '报修平均 42 分钟到场，比上周快 6 分钟。',
      '二次供水水箱清洗；巡检配电房。',
      '水箱清洗当天需要客服提前通知住户。',
    ],
    ['处理漏水 5 起、门禁故障 3 起，更换单元门闭门器 2 个。', '老旧闭门器故障较多，建议统一更换。', '排查各单元门闭门器，列出更换清单。'],
  ],
  7: [['整理员工档案，组织新员工入职培训。', '4 人通过试用期考核。', '安排消防演练，更新值班表。']],
  10: [
    ['夜间巡逻 28 次，劝离乱停车辆 11 台，登记访客 340 人次。', '东门高峰期拥堵，已增加一名引导员。', '更换东门道闸遥控器，复查消防通道。'],
    ['配送社区团购订单 86 单，协助老人搬运物品 9 次。', '', '熟悉二期各单元的配送路线。'],
  ],
  11: [['接待来访 64 人次，处理投诉建议 12 件，办结 11 件。', '停水通知发布后咨询量明显下降。', '回访上月办结的投诉。', '噪音投诉需要秩序部夜间配合。']],
  17: [['抄表 1260 户，发现异常用水 4 户，均已上门核实。', '一户暗漏，已协助报修。', '为二期安装智能水表。']],
}

/** What the staff report each week and month: to read again, and for their heads. */
export function reportsArea(core: Core, { account: { accounts }, files: { files } }: { account: Accounts; files: ReturnType<typeof filesArea> }) {
  const at = daysAgo(core)
  const reports: StoredReport[] = []
  // The id is worked out before the report goes in, so the first gets 1 though it ends up last.
  const add = (report: Omit<StoredReport, 'id'>) => void reports.unshift({ id: reports.length + 1, ...report })

  const seed = (uid: number, kind: Kind, days: number, hour: number, [content, summary, plan, help = '']: Words, img = '') =>
    add({ uid, kind, content, summary, plan, help_or_support: help, remark: '', img, created_at: at(days, hour) })
  // Counts down so that the oldest are added first.
  for (const days of [30, 16, 9, 2]) {
    const authors = members.filter(({ job }) => job >= levels.head)
    authors.forEach(({ uid, oid }, index) => {
      // Every department with a head needs an entry in `written`; without one, picking the words
      // below throws at the start.
      const words = written[oid]!
      const picture = uid === 265 ? '/static/seed/cover/lift-service.jpg' : ''
      // The remainder varies the words from one round to the next. With two entries, the first
      // author gets entry 0 for 30 days ago, 0 for 16, 1 for 9 and 0 for 2. The hour grows with
      // the index, which keeps the authors of one day in order of time.
      seed(uid, days === 30 ? kinds.month : kinds.week, days, 16 + index / 10, words[(index + days) % words.length]!, picture)
    })
  }

  for (const [path, kind] of Object.entries(kinds)) {
    core.post(`/api/staff/report/${path}`, ({ user, params }) => {
      staffOnly(user)
      const [content, plan, img] = [params.text('content', ''), params.text('plan', ''), params.text('img', '')]
      if (!content || !plan) throw new Refusal('请填写完成工作和工作计划')
      // Splitting an empty text would give one empty path, and that would be looked up as a
      // picture.
      const pictures = img ? img.split(',') : []
      if (pictures.length > 4) throw new Refusal('最多上传4张图片')
      // Each path must be known to `files`; one unknown picture refuses the whole report.
      if (pictures.some((path) => !files.has(path))) throw new Refusal('图片不存在，请重新上传')
      const [summary, help_or_support, remark] = ['summary', 'help_or_support', 'remark'].map((name) => params.text(name, '')) as [string, string, string]
      add({ uid: user.uid, kind, content, summary, plan, help_or_support, remark, img, created_at: core.seconds() })
      return new Answer('提交成功')
    })
  }

  const ofKind = (kind: string) => reports.filter((report) => report.kind === kind)
  // The kind and the author's bare uid stay inside.
  const shown = ({ uid: _, kind: __, ...report }: StoredReport): Report => report

  core.get('/api/staff/report/index', ({ user, params }) => {
    staffOnly(user)
    return pageOf(
      ofKind(params.text('type'))
        .filter(({ uid }) => uid === user.uid)
        .map(shown),
      params.number('page', 1),
    )
  })

  /** Heads read the reports of everybody below them. */
  core.get('/api/staff/report/lists', ({ user, params }) => {
    staffOnly(user, { level: levels.head })
    // Goes by the author's heads, so a reader gets just the reports of people who have them as a
    // head.
    const rows = ofKind(params.text('type')).filter(({ uid }) => headsOf(uid).includes(user.uid))
    // Cut into pages first, so that accounts are searched only for the rows that are sent.
    const page = pageOf(rows, params.number('page', 1), params.number('page_size', 20))
    return {
      ...page,
      data: page.data.map((report): Report => ({ ...shown(report), user: memberOf(accounts.find(({ uid }) => uid === report.uid)!) })),
    }
  })

  return { reports }
}
