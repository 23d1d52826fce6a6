/*
 * Turns a fixed list of questions and answers into study entries and serves them to the staff at
 * two addresses. The entries are built once, when the area is set up, each with its position as
 * the source of its id and time. The index pages through them and leaves the content out; the
 * detail address hands out one entry whole, found by the id that the index gave.
 */
import type { StudyEntry } from '../../src/types/office'
import { pageOf, type Core } from '../core'
import { daysAgo } from '../days'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'

const steps = (...items: string[]) => `<ol>${items.map((text) => `<li>${text}</li>`).join('')}</ol>`
/**
 * The text goes in as it stands, so an answer can bring markup of its own, as the bold part of the
 * second one does.
 */
const p = (text: string) => `<p>${text}</p>`

/**
 * The order counts: a question put in the middle shifts the ids and times of all that follow.
 */
const questions: [title: string, content: string][] = [
  [
    '业主反映电梯困人，接到电话后第一步做什么？',
    p('先安抚，再救援。') +
      steps(
        '确认楼栋、电梯号和被困人数，提醒被困人员不要扒门',
        '立即通知维保单位，二十分钟内到场',
        '派人到轿厢外持续通话，直到救出',
        '事后填写困人记录，并当面回访',
      ),
  ],
  [
    '上门维修时，进门前后有哪些规矩？',
    p('敲门三声，自报姓名和来意，穿好鞋套再进门。') + p('<strong>工具放在自带的垫布上</strong>；完工后带走垃圾，请业主当面验收。'),
  ],
  [
    '业主情绪激动地来投诉，怎样接待才能既不激化矛盾，又把问题真正解决掉？',
    steps('请业主坐下，先听完，不打断', '复述一遍问题，确认没有听错', '说清楚谁来办、什么时候答复', '到了答复的时间，没有结果也要回电话'),
  ],
  ['发现消防通道被车辆堵塞怎么办？', p('先联系车主，十分钟内没有挪开的，报交警处理，并拍照留存。消防通道任何时候都不能停车。')],
  ['灭火器多久检查一次？看哪里？', p('每月一次。看压力表指针是否在绿区，铅封是否完好，喷管有没有开裂。')],
  ['停水、停电的通知应该提前多久发布？', p('计划内的提前 24 小时，同时在单元门口张贴。突发的，十分钟内在公告里说明原因和预计恢复时间。')],
  ['可以把业主的电话告诉其他业主吗？', p('不可以。请对方留下联系方式，由客服代为转达，业主同意后再联系。')],
  ['有人拾到钱包交到前台，怎样登记？', p('两人在场清点，登记物品、时间和拾到的地点，封存后在公告里发布招领信息，不写具体金额。')],
  ['暴雨预警发布后，各部门各做什么？', steps('工程部检查排水泵和地库挡水板', '秩序部提醒地库低洼处的车主挪车', '保洁清理雨水口', '客服发布提醒，安排值班')],
  ['老人独自在家，家属联系不上，请我们上门看看，该怎么做？', p('两人同行，先敲门、打电话。没有回应时联系家属和社区民警，一起决定是否开门。')],
  ['垃圾分类时业主问“大骨头是什么垃圾”？', p('大骨头不易腐烂，属于其他垃圾；鸡骨、鱼骨属于厨余垃圾。')],
  ['对讲机里怎样说话又快又清楚？', p('先说对方，再说自己，然后说地点和事情：“监控室，我是东门钱卫国，东门有外来货车需要登记。”')],
]

/** What the staff can read up on. */
export function studyArea(core: Core) {
  const at = daysAgo(core)
  // Each entry lies five days further back than the one before, and the hour starts over after
  // eight: index 0 gives at(1, 9), index 8 gives at(41, 9).
  const entries = questions.map(([title, content], index): StudyEntry => ({ id: index + 1, title, content, created_at: at(1 + index * 5, 9 + (index % 8)) }))

  core.get('/api/system/study_center/index', ({ user, params }) => {
    staffOnly(user)
    const page = pageOf(entries, params.number('page', 1))
    // The content is taken out under a name that is not used, so the rest of the entry goes out
    // without it.
    return { ...page, data: page.data.map(({ content: _, ...entry }) => entry) }
  })
  core.get('/api/system/study_center/detail', ({ user, params }) => {
    staffOnly(user)
    const entry = entries.find(({ id }) => id === params.number('id'))
    if (!entry) throw new Refusal('内容不存在或已下架')
    return entry
  })

  return { entries }
}
