/** Neighbours and service desks that residents deal with; nobody signs in as one of them. */
export const people = [
  { uid: 901, nickname: '海棠湾物业服务中心', face: '/static/seed/avatar/8.jpg' },
  { uid: 902, nickname: '5栋 赵叔叔', face: '/static/seed/avatar/4.jpg' },
  { uid: 903, nickname: '糖糖妈妈', face: '/static/seed/avatar/5.jpg' },
  { uid: 904, nickname: '平台客服小禾', face: '/static/seed/avatar/7.jpg' },
  { uid: 905, nickname: '缴费顾问小满', face: '/static/seed/avatar/6.jpg' },
]
