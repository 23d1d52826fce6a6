/*
 * Builds the banners, notices, articles and company notices once, when the area is created, and
 * serves them from memory. What residents read passes through showsIn, which compares a record's
 * hids with the estate of the account. Lists of notices and articles leave out the content, and
 * the detail routes fetch a record through find. Notices released by staff go to the front of the
 * same arrays, so they show from the next request on.
 */
import type { Article, Banner, Notice } from '../../src/types/community'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { daysAgo } from '../days'
import { articles, bannerStories, companyNotices, composedNotice, noticeTexts, withPictures } from '../news'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import type { filesArea } from './files'

/** Where a record shows: in the estates that it names, or else in all that have been handed over. */
export interface Local {
  hids?: number[]
}

/** Residents have only just got their keys to this one, and nothing has been published there yet. */
const newEstate = 4

/** The kinds of banners, as the app asks for them. */
const places = { home: 1, life: 3, popUp: 4 } as const

/**
 * Fields that the banners share. Those spread from opens carry a path in content and is_jump 2;
 * the others keep is_jump 0 unless a row overrides something after the spread.
 */
const page = { is_goods: 0, is_jump: 0, content: '' }
const opens = (content: string) => ({ ...page, is_jump: 2, content })

/**
 * A banner's id is its position here plus one, so a row inserted in the middle renumbers those
 * after it.
 */
const banners: (Omit<Banner, 'id'> & Local & { type: number })[] = [
  { type: places.home, title: '物业费年付享98折', image: '/static/seed/banner/payment.jpg', ...opens('/pages/home/payment'), hids: [1, 2, 3] },
  { type: places.home, title: '礼动新春', image: '/static/seed/banner/new-year.jpg', ...opens('/pages/activity/year_activity') },
  { type: places.home, title: '缴费有礼抽出惊喜', image: '/static/seed/banner/lucky-draw.jpg', ...opens('/pages/activity/activity') },
  { type: places.home, title: '周末邻里市集', image: '/static/seed/banner/market.jpg', ...opens('/pages/life/classify/food?scid=1&title=生鲜果蔬') },
  { type: places.home, title: '消防安全进小区', image: '/static/seed/banner/fire-safety.jpg', ...page },
  { type: places.home, title: '中心花园焕新开放', image: '/static/seed/banner/garden.jpg', ...page, hids: [1, 2] },
  { type: places.life, title: '陈记鲜果', image: '/static/seed/shop-banner/fruit.jpg', ...page, content: '1' },
  { type: places.life, title: '麦香烘焙坊', image: '/static/seed/shop-banner/bakery.jpg', ...page, content: '3' },
  { type: places.life, title: '花间集', image: '/static/seed/shop-banner/flowers.jpg', ...page, content: '7' },
  { type: places.popUp, title: '中心花园焕新开放', image: '/static/seed/banner/garden-day.jpg', ...opens('/pages/home/notice_list'), hids: [2] },
  { type: places.popUp, title: '礼动新春', image: '/static/seed/banner/new-year-poster.png', ...opens('/pages/activity/year_activity'), hids: [3] },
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

/**
 * Takes the account first so that the result can go straight into filter. A record with hids [2]
 * shows in estate 2 alone; one without hids shows in 1, 2 and 3 but not in 4. An empty array isn't
 * the same as none: it names no estate, so the record shows nowhere. To publish in the new estate,
 * a record has to name it.
 */
export const showsIn =
  ({ housing }: Account) =>
  ({ hids }: Local) =>
    hids ? hids.includes(housing.hid) : housing.hid !== newEstate

/** What the property office publishes in each estate. */
export function communityArea(core: Core, { files: { files } }: { files: ReturnType<typeof filesArea> }) {
  const at = daysAgo(core)
  // A notice whose cover has a text in noticeTexts gets that text and is_pc 1; the others share
  // composedNotice with is_pc 0. Company notices have no dates of their own and are spaced by
  // their index: 1, 7, 13 days ago and so on, at 9.
  const area = {
    banners: banners.map((banner, index): Banner & Local & { type: number } => ({ id: index + 1, ...banner })),
    notices: notices.map(([title, cover, days, hour, hids], index): Notice & Local => ({
      id: index + 1,
      title,
      image: `/static/seed/cover/${cover}.jpg`,
      created_at: at(days, hour),
      hids,
      ...(cover in noticeTexts ? { is_pc: 1, content: noticeTexts[cover]! } : { is_pc: 0, content: composedNotice }),
    })),
    articles: articles.map(([title, cover, days, hour, content], index): Article & Local => ({
      aid: index + 1,
      title,
      img: `/static/seed/cover/${cover}.jpg`,
      created_at: at(days, hour),
      content,
    })),
    companyNotices: companyNotices.map((notice, index): Notice & Local => ({
      id: index + 1,
      ...notice,
      image: '',
      created_at: at(index * 6 + 1, 9),
      is_pc: 1,
    })),
  }

  core.dev('poster', () => {
    // Type and title are both needed, as a banner of the home page has the same title.
    const poster = area.banners.find(({ type, title }) => type === places.popUp && title === '礼动新春')!
    // Each call switches over. The poster starts with [3], the first call removes its hids so that
    // showsIn falls back to its default, and the second restores [3].
    poster.hids = poster.hids ? undefined : [3]
    return `The new-year poster opens over the home ${poster.hids ? 'only of 青禾苑' : 'of every estate'}`
  })

  /** One of the records that the user can see. */
  function find<T extends Local>(records: T[], user: Account, wanted: (record: T) => boolean) {
    // Filtering before the search gives a record of another estate the same refusal as an id that
    // doesn't exist.
    const record = records.filter(showsIn(user)).find(wanted)
    if (!record) throw new Refusal('内容不存在或已下架')
    return record
  }

  core.get('/api/system/manage/banners', ({ user, params }) => {
    const type = params.number('type')
    return area.banners.filter((banner) => banner.type === type).filter(showsIn(user))
  })
  core.get('/api/system/manage/banners/detail', ({ user, params, origin }) => {
    // Stories are keyed by title and not by id, so banners with the same title share one, and a
    // renamed banner loses its story unless the key is renamed too. Without a story the content is
    // empty.
    const { title } = find(area.banners, user, ({ id }) => id === params.number('id'))
    return withPictures({ content: bannerStories[title] ?? '' }, origin)
  })
  core.get('/api/system/manage/notices', ({ user }) => area.notices.filter(showsIn(user)).map(({ content: _, ...notice }) => notice))
  core.get('/api/system/manage/notices/detail', ({ user, params, origin }) =>
    withPictures(
      find(area.notices, user, ({ id }) => id === params.number('id')),
      origin,
    ),
  )
  core.get('/api/system/article/index', ({ user, params }) => {
    // The page is cut first, so content is stripped only from the rows that are sent.
    const { data, next_page_url } = pageOf(area.articles.filter(showsIn(user)), params.number('page', 1))
    return { data: data.map(({ content: _, ...article }) => article), next_page_url }
  })

  core.get('/api/staff/company_notice/notices', ({ user }) => {
    staffOnly(user)
    return area.companyNotices
  })
  core.get('/api/staff/company_notice/detail', ({ user, params }) => {
    staffOnly(user)
    return find(area.companyNotices, user, ({ id }) => id === params.number('id'))
  })

  /** A notice that the service desk has written on the phone. */
  function release(list: (Notice & Local)[], params: Params, more: Partial<Notice & Local> = {}) {
    const [title, content] = [params.text('title', ''), params.text('content', '')]
    // The content must already be the composer's JSON; plain text is refused just like a missing
    // title.
    if (!title || !hasBlocks(content)) throw new Refusal('请输入标题/内容')
    // The 0 lets an empty list start with id 1. more is spread last so that its image replaces the
    // empty one; without more the notice has no picture and no hids.
    list.unshift({ id: Math.max(0, ...list.map(({ id }) => id)) + 1, title, content, image: '', created_at: core.seconds(), is_pc: 0, ...more })
    return new Answer('发布成功')
  }
  core.post('/api/staff/company_notice/release', ({ user, params }) => {
    staffOnly(user, { departments: [11] })
    return release(area.companyNotices, params)
  })
  core.post('/api/system/manage/release', ({ user, params }) => {
    staffOnly(user, { departments: [11] })
    const image = params.text('image', '')
    // The cover must be a path that the files area knows, so it has to be uploaded before the
    // notice is released.
    if (!files.has(image)) throw new Refusal('请上传封面图')
    // Naming the writer's own estate keeps the notice there. It also makes it visible in the new
    // estate, where records without hids don't show.
    return release(area.notices, params, { image, hids: [user.housing.hid] })
  })

  return area
}

/** Whether a text is a list of the composer's blocks, with anything in it. */
function hasBlocks(content: string) {
  try {
    // Text that isn't JSON, the empty text included, throws here and counts as no blocks. An
    // object such as {"a":1} parses but is no array, and [] is an array with nothing in it, so
    // both give false as well.
    const blocks: unknown = JSON.parse(content)
    return Array.isArray(blocks) && blocks.length > 0
  } catch {
    return false
  }
}
