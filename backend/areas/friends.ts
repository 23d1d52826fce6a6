/*
 * Keeps friendships and the requests for them in two arrays that last as long as the area. A
 * friendship is one pair whose order means nothing, so lookups test both ends, while a request
 * runs from one user to another. Applying adds a request; confirming removes it and, if accepted,
 * adds the pair. The arrays themselves are returned, so whoever holds them sees and changes the
 * same state.
 */
import { Answer, pageOf, type Core } from '../core'
import { Refusal } from '../refusal'
import type { Accounts } from './account'
import type { Live } from './live'

interface FriendRequest {
  from: number
  to: number
  created_at: number
}

/** Friendships and requests for them. */
export function friendsArea(core: Core, { account: { personOf }, live }: { account: Accounts; live: Live }) {
  const friendships: [number, number][] = [
    ...[902, 915, 911, 103, 912, 916, 913, 917, 918, 919, 914].map((uid): [number, number] => [101, uid]),
    [102, 902],
    [103, 903],
  ]
  const requests: FriendRequest[] = [
    { from: 903, to: 101, created_at: core.seconds() - 1500 },
    { from: 920, to: 101, created_at: core.seconds() - 93_000 },
  ]

  const profileOf = (uid: number) => {
    // A uid without an account gives empty strings, so one unknown person does not break a whole
    // list.
    const { nickname = '', face = '', sign = '' } = personOf(uid) ?? {}
    return { uid, nickname, face, sign }
  }
  // Each pair yields one uid or none: [101, 902] gives 902 for 101, 101 for 902 and nothing for
  // 103.
  const friendsOf = (uid: number) => friendships.flatMap(([one, other]) => (one === uid ? [other] : other === uid ? [one] : []))
  const areFriends = (one: number, other: number) => friendsOf(one).includes(other)
  const findRequest = (from: number, to: number) => requests.findIndex((request) => request.from === from && request.to === to)

  core.get('/api/member/friends/index', ({ user }) => {
    const friends = friendsOf(user.uid).map(profileOf)
    return { ...pageOf(friends, 1, 1000), to: friends.length }
  })

  core.get('/api/member/friends/applies', ({ user }) => {
    // filter makes a new array, so sorting it newest first leaves the order of requests alone.
    const own = requests.filter(({ to }) => to === user.uid).sort((one, other) => other.created_at - one.created_at)
    return pageOf(
      own.map(({ from, created_at }) => ({ ...profileOf(from), pivot: { created_at } })),
      1,
      1000,
    )
  })

  core.post('/api/member/friends/apply', ({ user, params }) => {
    const uid = params.number('uid')
    if (uid === user.uid) throw new Refusal('不能添加自己为好友')
    if (!personOf(uid)) throw new Refusal('该用户不存在')
    if (areFriends(uid, user.uid)) throw new Refusal('你们已经是好友了')
    // Looks in one direction only: a request the other way does not stop this one, and accepting
    // either clears both.
    if (findRequest(user.uid, uid) >= 0) throw new Refusal('已经发送过申请，请等待对方确认')
    requests.push({ from: user.uid, to: uid, created_at: core.seconds() })
    live.push(uid, { content_type: 'add_friends', content: `${user.nickname}请求添加您为好友` })
    return new Answer('好友申请已发送')
  })

  /** Accepts (1) or refuses (2) a request; a new friend's greeting opens the chat. */
  core.post('/api/member/friends/confirm', ({ user, params }) => {
    const [uid, status] = [params.number('uid'), params.number('status')]
    const index = findRequest(uid, user.uid)
    if (index < 0) throw new Refusal('该申请已处理')
    if (status !== 1 && status !== 2) throw new Refusal('参数 status 不正确')
    // Must come before the search for the opposite request, as a removal shifts the indexes behind
    // it. A wrong status has been refused by now, so it leaves the request in place.
    requests.splice(index, 1)
    if (status === 2) return new Answer('已拒绝')
    // Who have asked each other need no second answer.
    const own = findRequest(user.uid, uid)
    if (own >= 0) requests.splice(own, 1)
    friendships.push([user.uid, uid])
    live.push(uid, { content_type: 'confirm_friends', content: `${user.nickname}通过了您的好友申请` })
    live.say(uid, user.uid, { content_type: 'text', content: '我们已经是好友了，开始聊天吧' }, true)
    return new Answer('添加成功')
  })

  return { areFriends, friendsOf, requests, friendships }
}
