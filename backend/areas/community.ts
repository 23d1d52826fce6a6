import type { Article, Banner, Notice, PassCheck, Vote } from '../../src/types/community'
import type { Account } from '../accounts'
import { pageOf } from '../core'
import type { Core } from '../index'

/** Where a record shows: in the estates that it names, or else in all that have been handed over. */
interface Local {
  hids?: number[]
}

/** Residents have only just got their keys to this one, and nothing has been published there yet. */
const newEstate = 4

/** The kinds of banners, as the app asks for them. */
const places = { home: 1, life: 3, popUp: 4 } as const

const page = { is_goods: 0, is_jump: 0, content: '' }
const opens = (content: string) => ({ ...page, is_jump: 2, content })

const banners: (Omit<Banner, 'id'> & Local & { type: number })[] = [
  { type: places.home, title: '物业费年付享98折', image: '/static/seed/banner/payment.jpg', ...opens('/pages/home/payment'), hids: [1, 2, 3] },
  { type: places.home, title: '周末邻里市集', image: '/static/seed/banner/market.jpg', ...opens('/pages/life/classify/food?scid=1&title=生鲜果蔬') },
  { type: places.home, title: '消防安全进小区', image: '/static/seed/banner/fire-safety.jpg', ...page },
  { type: places.home, title: '中心花园焕新开放', image: '/static/seed/banner/garden.jpg', ...page, hids: [1, 2] },
  { type: places.life, title: '陈记鲜果', image: '/static/seed/shop-banner/fruit.jpg', ...page, content: '1' },
  { type: places.life, title: '麦香烘焙坊', image: '/static/seed/shop-banner/bakery.jpg', ...page, content: '3' },
  { type: places.life, title: '花间集', image: '/static/seed/shop-banner/flowers.jpg', ...page, content: '7' },
  { type: places.popUp, title: '中心花园焕新开放', image: '/static/seed/banner/garden-day.jpg', ...opens('/pages/home/notice_list'), hids: [2] },
]

// Published so many days ago, at this hour.
const notices: [title: string, cover: string, days: number, hour: number, hids?: number[]][] = [
  ['本周六 9:00–12:00 清洗二次供水水箱，请提前储水', 'water-outage', 1, 9.5, [1]],
  ['3栋、5栋电梯年度检修安排', 'lift-service', 2, 15, [1]],
  ['云栖里东门人行通道恢复通行', 'tree-planting', 1, 10.25, [2]],
  ['地下车库新增12个充电车位，欢迎申请', 'ev-charging', 3, 14.5, [1, 2]],
  ['生活垃圾分类投放时间调整', 'waste-sorting', 6, 9],
  ['社区义诊日：免费测血压、血糖', 'health-day', 9, 11],
]

const votes: [title: string, favor: number, oppose: number, faces: number[], days: number, hour: number, hids?: number[]][] = [
  ['是否同意在3栋东侧增设非机动车充电棚？', 186, 23, [4, 1, 5], 1, 18.5, [1]],
  ['儿童游乐区地面翻新，是否同意使用公共收益？', 241, 12, [5, 3, 7], 3, 10, [1]],
  ['地下车库照明改为感应式，您赞成吗？', 98, 31, [2, 6, 8], 7, 16, [1]],
  ['是否同意晚间十点后关闭中心广场音乐喷泉？', 67, 40, [3, 4, 6], 2, 19, [2]],
]

const articles: [title: string, cover: string, days: number, hour: number][] = [
  ['一家人的用电安全：电动车充电“三要三不要”', 'ev-charging', 1, 8.5],
  ['社区读书角每晚开到九点，带孩子来坐坐吧', 'reading-room', 1, 7.75],
  ['独居老人如何预约上门助老服务？一张图看懂', 'health-day', 3, 16.5],
  ['厨余垃圾去哪儿了？跟着清运车走一趟', 'waste-sorting', 5, 9.25],
  ['元宵灯会回顾：八百盏灯，照亮回家的路', 'lantern-festival', 8, 20],
  ['认养一棵树：邻居们的春天计划', 'tree-planting', 12, 10.5],
]

const showsIn = ({ housing }: Account) => ({ hids }: Local) => (hids ? hids.includes(housing.hid) : housing.hid !== newEstate)

/** What the property office publishes in each estate, and the residents' entry passes. */
export function communityArea(core: Core) {
  /** Days and hours are those of China, wherever this runs. */
  const today = Math.floor(core.seconds() / 86_400 + 8 / 24)
  const at = (days: number, hour: number) => (today - days) * 86_400 + (hour - 8) * 3600
  const area = {
    banners: banners.map((banner, index): Banner & Local & { type: number } => ({ id: index + 1, ...banner })),
    notices: notices.map(([title, cover, days, hour, hids], index): Notice & Local => ({
      id: index + 1,
      title,
      image: `/static/seed/cover/${cover}.jpg`,
      created_at: at(days, hour),
      hids,
    })),
    votes: votes.map(([title, favor_count, oppose_count, faces, days, hour, hids], index): Vote & Local => ({
      vid: index + 1,
      title,
      favor_count,
      oppose_count,
      user_faces: faces.map((face) => `/static/seed/avatar/${face}.jpg`),
      created_at: at(days, hour),
      hids,
    })),
    articles: articles.map(([title, cover, days, hour], index): Article & Local => ({
      aid: index + 1,
      title,
      img: `/static/seed/cover/${cover}.jpg`,
      created_at: at(days, hour),
    })),
    /** by user */
    passes: new Map<number, PassCheck>(),
  }

  core.get('/api/system/manage/banners', ({ user, params }) => {
    const type = params.number('type')
    return area.banners.filter((banner) => banner.type === type).filter(showsIn(user))
  })
  core.get('/api/system/manage/notices', ({ user }) => area.notices.filter(showsIn(user)))
  core.get('/api/system/vote/index', ({ user, params }) => pageOf(area.votes.filter(showsIn(user)), params.number('page', 1)))
  core.get('/api/system/article/index', ({ user, params }) => pageOf(area.articles.filter(showsIn(user)), params.number('page', 1)))
  core.get('/api/member/pass_check/check', ({ user }) => area.passes.get(user.uid) ?? null)

  return area
}
