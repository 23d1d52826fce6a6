/*
 * Keeps the complaints of residents in one list in memory, newest first, seeded from two tables. A
 * resident's new complaint goes to the front and is announced to department 11, whose staff page
 * through all of them and answer each once. The answer changes the record in place, so the
 * resident finds it in their own list, and a message is pushed to them as well. Status and its
 * text come from stateOf, which derives both from the remark.
 */
import type { Complaint, ComplaintType } from '../../src/types/community'
import { Answer, pageOf, type Core } from '../core'
import { Refusal } from '../refusal'
import { daysAgo } from '../days'
import { staffOnly } from '../rights'
import type { Accounts } from './account'
import type { filesArea } from './files'
import type { Live } from './live'

/**
 * The ftid is the position plus one, and the seeds refer to types by that number, so new types
 * belong at the end.
 */
const types: ComplaintType[] = ['物业服务', '环境卫生', '安全秩序', '设施设备', '邻里噪音', 'APP使用建议'].map((tname, index) => ({ ftid: index + 1, tname }))

/**
 * An empty remark marks a complaint that is still open. These rows are given to user 101 below.
 */
const seeds: [type: number, content: string, remark: string, pictures: string[], days: number][] = [
  [4, '3栋2单元门口的路灯已经两天不亮了，晚上老人出门看不清台阶，麻烦尽快安排维修。', '', [], 0.5],
  [
    2,
    '垃圾房旁边有人堆放旧家具，已经一个星期了，气味比较大，希望清理并加个提示牌。',
    '已联系清运公司，当天下午清理完毕，并在垃圾房旁加装了提示牌。',
    ['cover/waste-sorting'],
    4,
  ],
  [6, '缴费记录能不能按年份筛选？每年报销的时候要翻很久，谢谢！', '感谢您的建议，已转交产品团队。', [], 9],
  [5, '楼上周末早上七点就开始装修，影响休息，希望提醒一下施工时间。', '已上门提醒，装修时间调整为 8:30 以后。', [], 15],
  [
    3,
    '南门的访客登记最近比较松，外卖车直接骑进了小区，注意安全。',
    '已对南门岗位重新培训，外卖车辆统一停放在门外。',
    ['cover/ev-charging', 'cover/lift-service'],
    22,
  ],
  [1, '前台的小沈服务很耐心，帮我联系了开锁师傅，特地来表扬一下。', '谢谢您的认可，我们会转告小沈。', [], 31],
  [4, '地下车库 B1 层 086 车位上方漏水，滴在车上留下水渍，请看一下。', '为消防管道接头渗水，已更换垫圈。', ['cover/water-outage'], 40],
  [2, '电梯轿厢里的消毒液用完了，已经三天没有补充。', '已补充，并改为每天检查。', [], 52],
  [1, '快递柜经常满，能不能在北门再加一组？', '已与快递公司沟通，北门将于下月新增一组。', [], 66],
  [4, '健身区的漫步机左边踏板松动，孩子差点摔倒。', '已停用并更换踏板。', [], 80],
  [3, '地库出口的反光镜歪了，转弯看不到行人。', '已调整固定。', [], 95],
  [5, '广场舞的音响晚上九点半还在响，能否协调音量？', '已与领队约定九点结束。', [], 120],
]

interface Needs {
  account: Accounts
  files: ReturnType<typeof filesArea>
  live: Live
}

/**
 * uid ties a complaint to its writer, for their own list and for the message when it is answered.
 * updated_at starts equal to created_at and moves with the answer.
 */
type OwnComplaint = Complaint & { uid: number; updated_at: number }

/** What neighbours have said, for the service desk. */
const neighbours: [uid: number, type: number, content: string, remark: string, pictures: string[], days: number][] = [
  [903, 2, '儿童乐园的沙池里有碎玻璃，孩子光脚玩很危险，请尽快清理。', '', ['cover/waste-sorting', 'cover/lift-service'], 0.01],
  [915, 5, '6栋楼下有人凌晨还在打麻将，开着窗户声音特别大，睡不着觉。', '', [], 0.25],
  [917, 4, '12栋3单元的门禁刷卡经常没反应，晚上回家进不了门，希望检查一下读卡器。', '', ['cover/lift-service'], 1],
  [912, 3, '北门非机动车道被外来车辆占用，骑车只能走机动车道。', '', [], 2],
  [913, 2, '建议在草坪边上加两个宠物便袋箱，方便大家遛狗。', '已在中心花园和北门各加一个。', [], 3],
]

/** Complaints and suggestions of the residents, and their answers. */
export function complaintsArea(core: Core, { files: { files }, account: { authorOf }, live }: Needs) {
  const at = daysAgo(core)
  const stateOf = (remark: string) => ({ remark, status: remark ? 1 : 0, status_text: remark ? '已处理' : '待处理' })
  // Putting 101 in front gives the seeds the same shape as the neighbours' rows, with days at
  // position 5. Fewest days first means newest first, the order that unshift keeps later.
  const all = [...seeds.map((seed) => [101, ...seed] as const), ...neighbours].sort((one, other) => one[5] - other[5])
  const complaints = all.map(([uid, type, content, remark, pictures, days], index): OwnComplaint => {
    // Parts of a day are counted back from now: 0.25 is 21,600 seconds ago. Whole days get an hour
    // from the position, so that times vary: 20, 17.75, 15.5, 13.25, 11, then 20 again.
    const created_at = days < 1 ? core.seconds() - days * 86_400 : at(Math.floor(days), 20 - (index % 5) * 2.25)
    const imgs = pictures.map((name) => `/static/seed/${name}.jpg`)
    // Ids count down, so the newest of the 17 rows gets 17 and the oldest 1. A new complaint takes
    // the length plus one, here 18, which stays unique as long as none are removed.
    return { id: all.length - index, uid, type: types[type - 1]!, content, imgs, created_at, updated_at: created_at, ...stateOf(remark) }
  })

  core.get('/api/system/manage/ftype', () => types)

  core.get('/api/system/manage/my_feedback', ({ user, params }) => {
    // Status 0 is a real choice, the open ones, so null has to stand for not asked.
    const status = params.has('status') ? params.number('status') : null
    const own = complaints.filter((complaint) => complaint.uid === user.uid && (status === null || complaint.status === status))
    return pageOf(own, params.number('page', 1), params.number('page_size', 10))
  })

  // Takes in a new complaint, although the route is a GET: each call that passes the checks adds
  // one.
  core.get('/api/system/manage/feedback', ({ user, params }) => {
    const type = types.find(({ ftid }) => ftid === params.number('ftid'))
    const [content, imgs] = [params.text('content', ''), params.list('img')]
    if (!type) throw new Refusal('请选择投诉类型')
    if (content.length < 15) throw new Refusal('请详细描述问题，不低于15字')
    // Pictures are optional, but each path must be known to the files area, so uploads come before
    // this call.
    if (imgs.length > 4 || imgs.some((path) => !files.has(path))) throw new Refusal('图片不正确，请重新上传')
    complaints.unshift({
      id: complaints.length + 1,
      uid: user.uid,
      type,
      content,
      imgs,
      created_at: core.seconds(),
      updated_at: core.seconds(),
      ...stateOf(''),
    })
    live.pushDepartment(11, { content_type: 'feedback', content: `新的意见反馈：${content.slice(0, 20)}` })
    return new Answer('提交成功')
  })

  // ---- the service desk

  function answer(complaint: OwnComplaint, remark: string) {
    // stateOf turns a remark into status 1, which closes the complaint to a second answer. The
    // record keeps the whole remark, while the message carries its first 50 characters.
    Object.assign(complaint, { ...stateOf(remark), updated_at: core.seconds() })
    live.push(complaint.uid, { content_type: 'feedback_done', content: `您的反馈已处理：${remark.slice(0, 50)}` })
  }

  core.get('/api/staff/customer_service/feedback', ({ user, params }) => {
    staffOnly(user, { departments: [11] })
    // The pictures go out twice, as an array and as one text joined by commas. The writer's uid is
    // replaced by what authorOf gives for it.
    const rows = complaints.map(({ id, uid, status, content, imgs, updated_at }) => ({
      id,
      status,
      content,
      img: imgs.join(','),
      imgs,
      updated_at,
      user: authorOf(uid),
    }))
    return pageOf(rows, params.number('page', 1))
  })

  core.post('/api/staff/customer_service/handle_feedback', ({ user, params }) => {
    staffOnly(user, { departments: [11] })
    const complaint = complaints.find(({ id }) => id === params.number('id'))
    if (!complaint) throw new Refusal('没有找到该反馈')
    // Refusing here keeps a first answer from being overwritten and the resident from being told
    // twice.
    if (complaint.status) throw new Refusal('该反馈已处理')
    answer(complaint, params.text('remark'))
    return new Answer('处理成功')
  })

  return { complaints, types }
}
