import { estates } from './estates'

export interface Person {
  uid: number
  nickname: string
  face: string
  sign?: string
  /** 1 male, 2 female */
  sex?: number
  age?: number
}

/** Who does what a resident has ordered. Those without a uid belong to what happened before the accounts. */
export interface Worker {
  uid: number
  nickname: string
  phone: string
}

/** Under which number the people below can be called. */
export const phoneOfNeighbour = (uid: number) => `1390000${String(uid).padStart(4, '0')}`

const avatar = (number: number) => `/static/seed/avatar/${number}.jpg`

/** Each estate's own service desk. */
export const serviceOf = (hid: number): Person | undefined => {
  const estate = estates.find((estate) => estate.hid === hid)
  return estate && { uid: hid === 1 ? 901 : 940 + hid, nickname: `${estate.name}物业服务中心`, face: avatar(hid === 1 ? 8 : 14) }
}

/** Those who help merchants. */
export const merchantService: Person[] = [
  { uid: 931, nickname: '商家经理 小舟', face: avatar(14) },
  { uid: 932, nickname: '结算专员 阿宁', face: avatar(9) },
  { uid: 933, nickname: '活动运营 大可', face: avatar(10) },
]

/** Neighbours and service desks that residents deal with; nobody signs in as one of them. */
export const people: Person[] = [
  { uid: 901, nickname: '海棠湾物业服务中心', face: '/static/seed/avatar/8.jpg' },
  { uid: 902, nickname: '5栋 赵叔叔', face: '/static/seed/avatar/4.jpg', sign: '阳台上种了三十盆月季', sex: 1, age: 63 },
  { uid: 903, nickname: '糖糖妈妈', face: '/static/seed/avatar/5.jpg', sign: '今天也要早睡', sex: 2, age: 34 },
  { uid: 904, nickname: '平台客服小禾', face: '/static/seed/avatar/7.jpg' },
  { uid: 905, nickname: '缴费顾问小满', face: '/static/seed/avatar/6.jpg' },
  { uid: 911, nickname: '曾小满', face: avatar(9), sign: '会做戚风蛋糕，偶尔塌', sex: 2, age: 29 },
  { uid: 912, nickname: '阿木', face: avatar(10), sign: '周末一起骑车吗', sex: 1, age: 31 },
  { uid: 913, nickname: '毛豆的铲屎官', face: avatar(11), sign: '遛狗时间：早七点，晚八点', sex: 1, age: 27 },
  { uid: 914, nickname: '樱花味的风', face: avatar(12), sign: '', sex: 2, age: 25 },
  { uid: 915, nickname: '王阿姨（8栋）', face: avatar(3), sign: '广场舞每晚七点半，欢迎新朋友加入我们，一起健康一起美', sex: 2, age: 58 },
  { uid: 916, nickname: 'Leo', face: avatar(13), sign: 'Basketball & code', sex: 1, age: 22 },
  { uid: 917, nickname: '12-3-902', face: avatar(7), sign: '求推荐靠谱的空调清洗', sex: 1, age: 40 },
  { uid: 918, nickname: '乐乐爸', face: avatar(2), sign: '娃比我会安排时间', sex: 1, age: 36 },
  { uid: 919, nickname: '🌻李向阳', face: avatar(8), sign: '向阳而生', sex: 2, age: 45 },
  { uid: 920, nickname: '橘子汽水', face: avatar(6), sign: '猫比人重要', sex: 2, age: 26 },
  ...estates.flatMap(({ hid }) => (hid === 1 ? [] : (serviceOf(hid) ?? []))),
  ...merchantService,
]
