/*
 * Fills the messages of one resident, uid 101, at the start. It first goes through what other
 * areas already hold, makes a message about each matching thing and passes that thing's id along
 * as pk. Then it pads the list with fixed texts up to 45. The other areas must therefore have
 * their data before this one is called.
 */
import type { Core } from '../core'
import type { communityArea } from './community'
import type { forumArea } from './forum'
import type { Live } from './live'
import type { repairsArea } from './repairs'

interface Areas {
  live: Live
  community: ReturnType<typeof communityArea>
  forum: ReturnType<typeof forumArea>
  repairs: ReturnType<typeof repairsArea>
}

/** What else the seeded resident has been told, again and again: kind, text. */
const told: [kind: string, content: string][] = [
  ['payment', '您本月的物业费账单已出，点此查看并缴纳'],
  ['life_order_complete', '您在“陈记鲜果”的订单已完成，期待您的评价'],
  ['score_take', '您兑换的“棉麻收纳篮”已由工作人员揽收'],
  ['delivery_take', '骑手已取到您的餐品，正在送往海棠湾'],
  ['nb_water_take', '您的智能水表充值已受理，工作人员将尽快上门写入'],
  ['payment_car', '您的月租车位即将到期，请及时续费'],
  ['house_order_complete', '您预约的深度保洁已完成，感谢使用'],
  ['no_water', '您的水表余额不足10吨，请及时充值'],
  ['house_real_money', '您的入户维修费用已确认'],
]

/** The system messages of before, about things that there are. */
export function systemMessagesArea(core: Core, { live, community, forum, repairs }: Areas) {
  const resident = 101
  // Fractions of an hour are fine: 0.4 puts the message 1440 seconds back. Without a pk the extra
  // stays empty.
  const add = (content_type: string, content: string, hoursAgo: number, pk?: number) =>
    live.addNotice(resident, { content_type, content, extra: pk ? { pk } : {} }, core.seconds() - Math.round(hoursAgo * 3600), true)

  add('add_friends', '糖糖妈妈请求添加您为好友', 0.4)
  // A notice without hids counts for everybody.
  const notices = community.notices.filter(({ hids }) => !hids || hids.includes(1))
  for (const [index, { id, title }] of notices.entries()) add('notice', `小区公告：${title}`, 20 + index * 30, id)
  const posts = forum.posts.filter(({ uid }) => uid === resident)
  for (const [index, { fid, content }] of posts.entries()) add('comment', `邻居评论了您的帖子“${content.slice(0, 12)}…”`, 3 + index * 40, fid)
  const unpaid = repairs.orders.filter(({ uid, status }) => uid === resident && status === 3)
  for (const { id, price } of unpaid) add('repair_assign_amount', `维修金额已确定：￥${price.toFixed(2)}，请支付`, 2, id)

  // The count is taken anew on each turn, so the loop needs every add to show up in live.notices,
  // or it would not end. The texts repeat after nine turns, while the times keep going back by 17
  // hours.
  for (let index = 0; live.notices.filter(({ uid }) => uid === resident).length < 45; index++) {
    const [kind, content] = told[index % told.length]!
    add(kind, content, 5 + index * 17)
  }
  return {}
}
