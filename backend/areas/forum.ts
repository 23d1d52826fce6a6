/*
 * Holds posts, remarks, praises, favourites, hidden posts and reports in arrays that live as long
 * as the server, and answers the forum, article and neighbour requests from them. Marks and
 * remarks carry a kind beside the id, because a post and an article may have the same number.
 * Requests for a single post pass through a check that also decides whether the reader may see it,
 * and the handlers for comments and praises are made once for posts and once for articles. Seeding
 * runs first, in the order that hands out the ids.
 */
import type { ForumComment, ForumPost, ForumReply, Neighbour, Profile } from '../../src/types/forum'
import type { Account } from '../accounts'
import { Answer, pageOf, type Core } from '../core'
import { withPictures } from '../news'
import { people } from '../people'
import { articleComments, columnPosts, posts as seedPosts } from '../posts'
import { Refusal } from '../refusal'
import { isStaff } from '../rights'
import type { Accounts } from './account'
import type { communityArea } from './community'
import type { filesArea } from './files'
import type { friendsArea } from './friends'
import type { housingArea } from './housing'
import type { liveArea } from './live'
import type { signInsArea } from './signIns'

/** "bbs" is a neighbour's post, "hot" an article. */
type Kind = 'bbs' | 'hot'
/** Which forum: the residents', or the column that the staff write. */
const forums = { residents: 1, column: 2 }

interface StoredPost {
  fid: number
  uid: number
  forum: number
  hid: number
  content: string
  imgs: string[]
  mp4_img: string
  created_at: number
}

/**
 * A comment or a reply to one. Threads are one level deep: root names the comment at the top, and
 * reply_uid the person who is answered, which may be the author of another reply.
 */
interface Remark {
  id: number
  kind: Kind
  /** the post's or article's id */
  of: number
  uid: number
  comment: string
  created_at: number
  /** the comment whose thread it belongs to; 0 for a comment */
  root: number
  reply_uid: number
}

/**
 * One user's praise, favourite or hiding of one post or article. Kind, id and user together
 * identify it, and toggle keeps at most one for each such combination.
 */
interface Mark {
  kind: Kind
  of: number
  uid: number
  at: number
}

const reasons = { 1: '广告骚扰', 2: '色情低俗', 3: '谣言或欺诈', 4: '辱骂、不友善', 5: '泄露他人隐私', 6: '其他' }
const isVideo = (path: string) => /\.(mp4|mov|webm)$/.test(path)

interface Areas {
  account: Accounts
  community: ReturnType<typeof communityArea>
  files: ReturnType<typeof filesArea>
  friends: ReturnType<typeof friendsArea>
  housing: ReturnType<typeof housingArea>
  live: ReturnType<typeof liveArea>
  signIns: ReturnType<typeof signInsArea>
}

/** The neighbourhood's posts; and the comments, praises and favourites of posts and articles alike. */
export function forumArea(
  core: Core,
  { account: { accounts, authorOf, personOf }, community, files: { files }, friends: { areFriends }, housing, live, signIns }: Areas,
) {
  const posts: StoredPost[] = []
  const remarks: Remark[] = []
  const praises: Mark[] = []
  const favourites: Mark[] = []
  /** which user has hidden which post */
  const hidden: Mark[] = []
  const reports: { uid: number; type: number; type_id: number; reason_id: number; content: string }[] = []
  const readers = new Map<number, number>()

  // Gives the position in the list, or -1 when there is no such mark, so that toggle can splice at
  // it.
  const find = (marks: Mark[], kind: Kind, of: number, uid: number) => marks.findIndex((mark) => mark.kind === kind && mark.of === of && mark.uid === uid)
  const has = (...mark: Parameters<typeof find>) => find(...mark) >= 0

  /** Sets a mark or takes it away; answers 1 when it stands now. */
  function toggle(marks: Mark[], kind: Kind, of: number, uid: number): 0 | 1 {
    const index = find(marks, kind, of, uid)
    if (index < 0) marks.push({ kind, of, uid, at: core.seconds() })
    else marks.splice(index, 1)
    return index < 0 ? 1 : 0
  }

  // ---- what was there before

  let lastId = 0
  // Returns the new id so that seeded replies can name their comment as root. The counter only
  // grows, and newestFirst uses ids to order remarks made in the same second.
  const remark = (fields: Omit<Remark, 'id'>) => {
    remarks.push({ id: ++lastId, ...fields })
    return lastId
  }

  function addComments(kind: Kind, of: number, from: number, comments: NonNullable<(typeof seedPosts)[0]['comments']>) {
    // Spreads the comments evenly between the start and now. For a post of 36,000 seconds ago with
    // two comments the step is 12,000, so they fall 12,000 and 24,000 seconds after it. The extra
    // one in the divisor keeps the last comment from landing on the present moment.
    const step = (core.seconds() - from) / (comments.length + 1)
    comments.forEach(([uid, comment, replies = []], index) => {
      const at = Math.floor(from + step * (index + 1))
      const root = remark({ kind, of, uid, comment, created_at: at, root: 0, reply_uid: 0 })
      // Replies divide the step after their comment in the same way, so they come before the next
      // comment: with a step of 12,000, a single reply follows after 6,000 seconds. A reply that
      // names nobody answers the comment's author.
      replies.forEach(([by, text, to = uid], place) =>
        remark({ kind, of, uid: by, comment: text, created_at: Math.floor(at + (step * (place + 1)) / (replies.length + 1)), root, reply_uid: to }),
      )
    })
  }

  // An id isn't given twice: what was said of a deleted post belongs to no other.
  let lastPost = 0
  // Takes the forum first and returns the function that stores one post. With a video, imgs holds
  // just the video and the first picture becomes its poster, so such a seed needs at least one
  // picture.
  const seed = (forum: number) => (post: (typeof seedPosts)[0]) => {
    const { by, hoursAgo, text, imgs = [], video, praises: praisedBy = [], comments = [], hid = 1 } = post
    const created_at = Math.floor(core.seconds() - hoursAgo * 3600)
    const pictures = imgs.map((path) => `/static/seed/${path}`)
    const fid = ++lastPost
    posts.push({
      fid,
      uid: by,
      forum,
      hid,
      content: text,
      imgs: video ? [`/static/seed/${video}`] : pictures,
      mp4_img: video ? pictures[0]! : '',
      created_at,
    })
    praisedBy.forEach((uid, index) => praises.push({ kind: 'bbs', of: fid, uid, at: created_at + (index + 1) * 60 }))
    addComments('bbs', fid, created_at, comments)
  }
  seedPosts.forEach(seed(forums.residents))
  columnPosts.forEach(seed(forums.column))
  community.articles.forEach(({ aid, created_at }, index) => {
    // Each article needs a starting count here, since the detail request adds to it without a
    // fallback. The counts begin at 320, 297 and 274. The praises below thin out likewise: five
    // for the first article, four for the second, down to one for the fifth, then five again.
    readers.set(aid, 320 - index * 23)
    ;[902, 915, 911, 918, 903].slice(index % 5).forEach((uid, place) => praises.push({ kind: 'hot', of: aid, uid, at: Number(created_at) + place * 600 }))
    addComments('hot', aid, Number(created_at), articleComments[index] ?? [])
  })
  // User 101 starts with the second, third and fourth article as favourites.
  for (const { aid } of community.articles.slice(1, 4)) toggle(favourites, 'hot', aid, 101)

  // ---- posts

  const countsOf = (kind: Kind, id: number, viewer: number) => ({
    comment_num: remarks.filter((each) => each.kind === kind && each.of === id).length,
    praise_num: praises.filter((each) => each.kind === kind && each.of === id).length,
    is_praise: has(praises, kind, id, viewer) ? 1 : 0,
  })

  /** A resident's own name makes nobody official. */
  const isOfficial = (uid: number) =>
    accounts.find((account) => account.uid === uid)?.type === 3 || people.some((person) => person.uid === uid && person.nickname.includes('物业'))

  // The author's details are looked up on each request, not stored with the post. The viewer
  // matters only for is_praise.
  const postFor = ({ uid: viewer }: Account, { fid, uid, content, imgs, mp4_img, created_at }: StoredPost): ForumPost => ({
    fid,
    ...authorOf(uid),
    is_main: isOfficial(uid) ? 1 : 0,
    content,
    imgs,
    mp4_img,
    created_at,
    ...countsOf('bbs', fid, viewer),
  })

  /** What is written in an estate is for those who live or work there, and for its author; the staff's column is not for residents. */
  function canSee(user: Account, { uid, forum, hid }: StoredPost) {
    // This comes before the exemption for authors, so even the writer of a column post can't see
    // it without an account of type 3.
    if (forum === forums.column && user.type !== 3) return false
    return uid === user.uid || [user.housing, ...housing.estatesOf(user)].some((estate) => estate.hid === hid)
  }

  // A post that is missing and one that this user may not see get the same refusal, so the answer
  // doesn't reveal that a post exists. It returns the stored object itself, which deletion relies
  // on to find its place in the list.
  function findPost(user: Account, fid: number): StoredPost {
    const post = posts.find((each) => each.fid === fid)
    if (!post || !canSee(user, post)) throw new Refusal('帖子不存在或已被删除')
    return post
  }

  core.get('/api/system/forum/index', ({ user, params }) => {
    // An other_uid of 0, the default, asks for the feed; any other value asks for the posts of
    // that user.
    const [forum, author] = [params.number('type', forums.residents), params.number('other_uid', 0)]
    const rows = posts
      .filter((post) => post.forum === forum && canSee(user, post) && !has(hidden, 'bbs', post.fid, user.uid))
      // Somebody's own page shows what they have written in all estates of the reader; the feed is that of the current one.
      .filter((post) => (author ? post.uid === author : post.hid === user.housing.hid))
      .sort((one, other) => other.created_at - one.created_at || other.fid - one.fid)
    const page = pageOf(rows, params.number('page', 1))
    return { ...page, data: page.data.map((post) => postFor(user, post)) }
  })

  core.get('/api/system/forum/detail', ({ user, params }) => postFor(user, findPost(user, params.number('id'))))

  core.post('/api/system/forum/publish', ({ user, params }) => {
    const content = params.text('content', '')
    const imgs = params.list('img')
    if (!content) throw new Refusal('请输入帖子内容')
    // Accepts just those paths that the file server holds at this moment, so a post can't point at
    // an outside address or at a seed picture.
    if (imgs.some((path) => !files.has(path))) throw new Refusal('图片或视频不存在，请重新上传')
    const video = imgs.find(isVideo)
    // One video makes the limit a single file, so a video can't be joined by pictures. Without a
    // video up to nine pictures pass, and none is fine too.
    if (imgs.length > (video ? 1 : 9)) throw new Refusal('图片或视频太多了')
    posts.push({
      fid: ++lastPost,
      uid: user.uid,
      // The office writes the column; whoever else lives here writes as a neighbour.
      forum: isStaff(user, { departments: [7] }) ? forums.column : forums.residents,
      hid: user.housing.hid,
      content,
      imgs,
      // A real server takes the poster from the video itself.
      mp4_img: video ? '/static/seed/video/ball.jpg' : '',
      created_at: core.seconds(),
    })
    return { score: signIns.add(user) }
  })

  core.post('/api/system/forum/delete', ({ user, params }) => {
    const post = findPost(user, params.number('id'))
    if (post.uid !== user.uid) throw new Refusal('只能删除自己发布的帖子')
    // Only the post goes. Its remarks and marks stay in their lists, which is why lastPost must
    // not step back: a new post with the old fid would inherit them.
    posts.splice(posts.indexOf(post), 1)
  })

  core.post('/api/system/tip_off/shield', ({ user, params }) => {
    const { fid, uid } = findPost(user, params.number('id'))
    if (uid === user.uid) throw new Refusal('不能屏蔽自己的帖子')
    // The check matters because a bare toggle would bring the post back on a second request.
    // Hiding twice leaves it hidden.
    if (!has(hidden, 'bbs', fid, user.uid)) toggle(hidden, 'bbs', fid, user.uid)
  })

  core.get('/api/system/tip_off/complaint', () => reasons)
  core.post('/api/system/tip_off/complaint', ({ user, params }) => {
    const [type, type_id] = [params.number('type'), params.number('type_id')]
    const reason_id = params.number('reason_id', 0)
    // Type 1 looks for a post; any other number looks for a comment or reply by its id, which is
    // unique across posts and articles.
    const exists = type === 1 ? posts.some(({ fid }) => fid === type_id) : remarks.some(({ id }) => id === type_id)
    if (!exists) throw new Refusal('举报的内容不存在或已被删除')
    // A missing reason arrives as 0, which is no key of the table, and is refused here.
    if (!(reason_id in reasons)) throw new Refusal('请选择举报原因')
    reports.push({ uid: user.uid, type, type_id, reason_id, content: params.text('content', '') })
    return new Answer('举报成功，我们会尽快核实处理')
  })

  // ---- neighbours

  core.get('/api/member/friends/nearby', ({ user, params }) => {
    // Leaves out the reader, staff accounts, and whoever has no age or an age of 0.
    const others = [...people, ...accounts.filter(({ type }) => type !== 3)].filter(({ uid, age }) => uid !== user.uid && age)
    // The distance is made up from the uid, so it stays the same between requests and lies from 0
    // to 5.9. For uid 101, 707 % 60 is 47, which gives 4.7.
    const rows = others.map(
      ({ uid, nickname, face, sex = 0, age = 0 }): Neighbour => ({
        uid,
        nickname,
        face,
        sex,
        age,
        distance: ((uid * 7) % 60) / 10,
        is_friend: areFriends(user.uid, uid) ? 1 : 0,
      }),
    )
    rows.sort((one, other) => Number(one.distance) - Number(other.distance))
    return pageOf(rows, params.number('page', 1)).data
  })

  core.get('/api/member/user/other_info', ({ user, params }) => {
    const person = personOf(params.number('uid'))
    if (!person) throw new Refusal('该用户不存在')
    const { uid, nickname, face, sign = '', sex = 0, age } = person
    return { uid, nickname, face, sign, sex, age, is_friends: areFriends(user.uid, uid) ? 1 : 0 } satisfies Profile
  })

  // ---- articles

  function findArticle(aid: number) {
    const article = community.articles.find((each) => each.aid === aid)
    if (!article) throw new Refusal('文章不存在或已下架')
    return article
  }

  core.get('/api/system/article/detail', ({ user, params, origin }) => {
    const article = findArticle(params.number('id'))
    const { aid } = article
    // Counts this request before the answer is built, so read_num includes it. Every request
    // counts, also repeated ones by the same user.
    readers.set(aid, readers.get(aid)! + 1)
    return {
      ...withPictures(article, origin),
      video: '',
      read_num: readers.get(aid),
      is_like: has(favourites, 'hot', aid, user.uid) ? 1 : 0,
      ...countsOf('hot', aid, user.uid),
    }
  })

  core.post('/api/member/like/article', ({ user, params }) => {
    // "Like" in these paths and in is_like means the favourites. Praise is a separate list with
    // its own request, and neither changes the other.
    const liked = toggle(favourites, 'hot', findArticle(params.number('id')).aid, user.uid)
    return new Answer(liked ? '收藏成功' : '已取消收藏', liked)
  })

  core.get('/api/member/like/articles', ({ user, params }) => {
    // Marks are appended, so reversing puts the latest favourite first. The filter has already
    // made a new array, so the shared list keeps its order.
    const own = favourites.filter(({ uid }) => uid === user.uid).reverse()
    return pageOf(
      own.map(({ of }) => findArticle(of)),
      params.number('page', 1),
    )
  })

  core.post('/api/member/like/del_articles', ({ user, params }) => {
    const ids = params.list<number | string>('id').map(Number)
    if (!ids.length) throw new Refusal('请选择要删除的收藏')
    // Toggling alone would add a favourite that isn't there. With the check, unknown ids and an id
    // given twice do nothing further.
    for (const aid of ids) if (has(favourites, 'hot', aid, user.uid)) toggle(favourites, 'hot', aid, user.uid)
    return new Answer('删除成功')
  })

  // ---- what people say of both, and who likes them

  const remarkFor = ({ id, uid, comment, created_at }: Remark) => ({ id, ...authorOf(uid), comment, created_at })

  const replyFor = (reply: Remark): ForumReply => ({
    ...remarkFor(reply),
    reply_uid: reply.reply_uid,
    reply_user_name: reply.reply_uid ? authorOf(reply.reply_uid).nickname : '',
  })

  // Times are whole seconds, so two remarks may share one; the higher id is then the newer.
  const newestFirst = (one: Remark, other: Remark) => other.created_at - one.created_at || other.id - one.id

  function commentFor(comment: Remark): ForumComment {
    // All replies of the thread come along, unpaged, whether they answer the comment or another
    // reply.
    const replies = remarks.filter(({ root }) => root === comment.id).sort(newestFirst)
    return { ...remarkFor(comment), children: replies.map(replyFor) }
  }

  /** Tells the author of a post, or whoever is answered, that there is something to read. */
  function tell({ kind, of, uid, comment }: Remark, answered?: Remark) {
    // With an answered remark its author is told, not the author of the post. The check of the
    // kind below is needed because an article's id may equal some post's fid, and the lookup here
    // would then find a stranger. Nobody is told of their own remark.
    const reader = answered?.uid ?? posts.find(({ fid }) => fid === of)?.uid
    if (kind !== 'bbs' || !reader || reader === uid) return
    const { nickname } = authorOf(uid)
    live.push(reader, { content_type: 'comment', content: `${nickname}${answered ? '回复了您' : '评论了您的帖子'}：${comment}`, extra: { pk: of } })
  }

  // Each check returns the id or throws a refusal, so the handlers below work with posts the user
  // may see and articles that exist.
  const kinds = [
    { kind: 'bbs', path: '/api/system/forum', check: (user: Account, id: number) => findPost(user, id).fid },
    { kind: 'hot', path: '/api/system/article', check: (_: Account, id: number) => findArticle(id).aid },
  ] as const

  for (const { kind, path, check } of kinds) {
    core.get(`${path}/comments`, ({ user, params }) => {
      const id = check(user, params.number('id'))
      // Pages count comments alone, whereas comment_num includes replies, so the two totals may
      // differ.
      const comments = remarks.filter((each) => each.kind === kind && each.of === id && !each.root).sort(newestFirst)
      const page = pageOf(comments, params.number('page', 1))
      return { ...page, data: page.data.map(commentFor) }
    })

    core.post(`${path}/comment`, ({ user, params }) => {
      const of = check(user, params.number('id'))
      const comment = params.text('comment', '')
      if (!comment.trim()) throw new Refusal('请输入评论内容')
      const answeredId = params.number('reply_id', 0)
      // The answered remark must belong to the same post or article; otherwise a reply could join
      // a thread that is shown elsewhere.
      const answered = remarks.find((each) => each.id === answeredId && each.kind === kind && each.of === of)
      if (answeredId && !answered) throw new Refusal('该评论不存在或已被删除')
      // A reply to a reply stands in the thread of the same comment.
      const root = answered ? answered.root || answered.id : 0
      // If comment 12 has reply 13, an answer to 13 gets root 12 and, as reply_uid, the author of
      // 13. A plain comment gets 0 for both.
      const id = remark({ kind, of, uid: user.uid, comment, created_at: core.seconds(), root, reply_uid: answered?.uid ?? 0 })
      const added = remarks.find((each) => each.id === id)!
      tell(added, answered)
      return answered ? replyFor(added) : commentFor(added)
    })

    // Praises or takes the praise back, and answers 1 or 0 for how it stands now.
    core.get(`${path}/praise`, ({ user, params }) => toggle(praises, kind, check(user, params.number('id')), user.uid))

    core.get(`${path}/praises`, ({ user, params }) => {
      const id = check(user, params.number('id'))
      const rows = praises.filter((each) => each.kind === kind && each.of === id).sort((one, other) => other.at - one.at)
      // The total comes after the spread, so it is the number of all praises whatever the page
      // holds.
      return {
        ...pageOf(
          rows.map(({ uid, at }) => ({ ...authorOf(uid), praise_time: at })),
          params.number('page', 1),
          20,
        ),
        total: rows.length,
      }
    })
  }

  // These are the live arrays, changed in place and never replaced, so whoever holds them sees
  // later posts and deletions.
  return { posts, remarks, praises, favourites, reports }
}
