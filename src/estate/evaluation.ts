import { storage } from '../platform/storage'
import type { Judgement, StaffComment } from '../types/community'
import { $ajax } from '../common/request'
import { $api } from '../common/api'

/** What residents say of the property's staff: praise or criticism. */
export const judgements: Record<Judgement, { name: string; key: string; icon: string }> = {
  1: { name: '表扬', key: 'ggc', icon: '/static/staff/icon/biaoyang.png' },
  2: { name: '批评', key: 'bbc', icon: '/static/staff/icon/piping.png' },
}

/** The phone keeps the ready-made words, so that they are there whenever somebody starts to write. */
export async function loadTags() {
  const { data } = await $ajax<{ praise: string[]; criticism: string[] } | null>({ url: $api.getwyCommentTags }, false)
  if (!data) return
  const keep = (type: Judgement, texts?: string[]) =>
    storage.set(
      judgements[type].key,
      (texts ?? []).map((content) => ({ content, ischoose: false })),
    )
  keep(1, data.praise)
  keep(2, data.criticism)
}

export const tagsOf = (type: Judgement) => (storage.get<{ content: string }[]>(judgements[type].key) ?? []).map(({ content }) => content)

/** "表扬ta", "批评ta"; another kind has no name. */
export const judgementOf = ({ type }: StaffComment) => (type in judgements ? `${judgements[type].name}ta` : '')
