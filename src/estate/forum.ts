import type { Discussed, ForumArticle, ForumComment, ForumPost, ForumRemark, ForumReply, PostCounts } from '../types/forum'
import { $ajax, $alert, $api, $store, RequestFailed, type Reply } from '../common'
import { certain } from '../common/certain'
import { recordOf } from '../common/lists'

/** What people talk about: "bbs" is a neighbour's post, "hot" an article of the estate. They differ only in these. */
export const itemKinds = {
  bbs: {
    details: $api.getForumDetails,
    comments: $api.getForumComment,
    comment: $api.addForumComment,
    praise: $api.addForumPraise,
    praises: $api.getForumPraiseList,
  },
  hot: {
    details: $api.getArticleDetails,
    comments: $api.getArticleComments,
    comment: $api.addArticleComments,
    praise: $api.addArticlePraised,
    praises: $api.getArticlePraises,
  },
}
export type ItemKind = keyof typeof itemKinds
export type ForumItem = ForumPost | ForumArticle

export const idOf = (item: ForumItem) => ('fid' in item ? item.fid : item.aid)

/** Flags arrive as 1 or true. */
export const isSet = (flag: unknown) => flag === true || Number(flag) === 1

/** Lets the lists that hold the post follow its counts; an article stands in none. */
export function shareCounts(item: ForumItem) {
  if (!('fid' in item)) return
  const { fid, comment_num, praise_num, is_praise }: PostCounts = item
  $store.friend_store.invitationObj = { fid, comment_num, praise_num, is_praise }
}

/** Whether a remark with this id is the comment or stands in its thread. */
export const isThreadOf =
  (remarkId: number) =>
  ({ id, children }: ForumComment) =>
    [id, ...(children ?? []).map((reply) => reply.id)].includes(remarkId)

/**
 * Puts what the user has written where it belongs: into the thread of the answered comment, or before all comments.
 * Nobody answers a comment of their own: what is written in its thread (`open`) is a new comment, and shows there, too.
 */
export function addRemark(item: ForumItem, comments: ForumComment[], added: ForumReply, answered: ForumRemark | null, open?: ForumComment) {
  const thread = answered && comments.find(isThreadOf(answered.id))
  if (thread) thread.children = [added, ...(thread.children ?? [])]
  else if (!answered) {
    if (open) open.children = [added, ...(open.children ?? [])]
    comments.unshift({ ...added })
  }
  item.comment_num = Number(item.comment_num) + 1
  shareCounts(item)
}

/** Deletes a post of the user's own. */
export const deletePost = certain(
  (fid: number) => $ajax({ url: $api.deleteForum, method: 'POST', data: { id: fid } }),
  async (fid) => {
    try {
      return !(await recordOf($ajax<ForumPost | null>({ url: $api.getForumDetails, data: { id: fid }, quiet: true })))
    } catch (failure) {
      // A post that has gone is refused.
      return failure instanceof RequestFailed && !failure.isUnknown
    }
  },
  '删除成功',
)

/**
 * A mark that the same tap sets and takes back; the answer says which. When that gets lost, the item itself tells, lest
 * the next tap undoes what the user wanted.
 */
export function toggle<Item extends ForumItem>(kind: ItemKind, isMarked: (item: Item) => boolean, request: (id: number) => Promise<Reply>) {
  const send = certain(
    (item: Item) => request(idOf(item)),
    async (item) => {
      const now = await recordOf($ajax<Item | null>({ url: itemKinds[kind].details, data: { id: idOf(item) } }, false))
      return now && isMarked(now) !== isMarked(item)
    },
    '操作成功!',
  )
  return async (item: Item) => {
    const { message, data } = await send(item)
    return { message, marked: data === null ? !isMarked(item) : isSet(data) }
  }
}

const praise = (kind: ItemKind) =>
  toggle(
    kind,
    ({ is_praise }) => isSet(is_praise),
    (id) => $ajax({ url: itemKinds[kind].praise, data: { id } }, false),
  )
const praises = { bbs: praise('bbs'), hot: praise('hot') }

const underWay = new Set<Discussed>()

/** Praises a post or an article, or takes that back: the server knows which. */
export async function togglePraise(kind: ItemKind, item: ForumItem) {
  if (underWay.has(item)) return
  underWay.add(item)
  try {
    const { marked: praised } = await praises[kind](item)
    if (praised) $alert('点赞成功')
    item.praise_num = Number(item.praise_num) + Number(praised) - Number(isSet(item.is_praise))
    item.is_praise = praised
    shareCounts(item)
  } finally {
    underWay.delete(item)
  }
}
