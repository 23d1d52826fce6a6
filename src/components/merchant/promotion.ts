/*
 * Keeps the fields of a promotion in a reactive form and sends them to the shop's server.
 * `postActivity` holds the lock and starts `submit`, which is given the checks, the request, the
 * success text and the way out. The request goes through `add` or `change`, depending on whether a
 * `known` promotion was passed; both come with a lookup that compares saved promotions with what
 * was sent.
 */
import { reactive } from 'vue'
import { $alert, $api } from '../../common'
import { certain } from '../../common/certain'
import { sameId, sameValue } from '../../common/ids'
import { isAmount, splitsCents } from '../../common/money'
import { useFormSend } from '../../composables/useFormSend'
import { askAsShop, findPromotion } from '../../estate/merchant'
import { raise } from '../../platform/events'
import { usePage } from '../../platform/pages'
import type { Promotion } from '../../types/shops'

/**
 * Null, '' and the number 0 count as missing at once; the rest is judged as trimmed text, so ' 12
 * ' is read as '12'.
 */
const isMissing = (value: unknown) => !value || !isAmount(String(value).trim())

/** The merchant's form for a promotion: a new one, or the changes of one that there is. */
export function usePromotion(known?: Promotion) {
  const { back } = usePage()
  // `type` is made a number because the checks compare it with `===`; a stored '2' would otherwise
  // match neither kind.
  const form = reactive({
    title: known?.title ?? '',
    type: Number(known ? known.type : 1),
    reduct_num: known?.reduct_num ?? '',
    reduct_val: known?.reduct_val ?? '',
    dicount_val: known?.dicount_val ?? '',
  })

  type Sent = typeof form & { aid: unknown }
  const send = (data: Sent) => askAsShop($api.PostShopInfoAddActivity, data, true)
  // Compares the form's fields only. `aid` stays out, since a new promotion is sent with an empty
  // one.
  const isAs = (saved: Promotion, sent: Sent) => (Object.keys(form) as (keyof typeof form)[]).every((name) => sameValue(saved[name], sent[name]))
  const add = certain(send, {
    async like(sent) {
      const found: { id: unknown }[] = []
      await findPromotion((saved) => {
        if (isAs(saved, sent)) found.push({ id: saved.aid })
        return false // the others count, too
      })
      return found
    },
    change: ({ id }, data) => ({ ...data, aid: id }),
  })
  // The id alone would match before the change was stored too, so the values have to agree as
  // well.
  const change = certain(send, (sent) => findPromotion((saved) => sameId(saved.aid, sent.aid) && isAs(saved, sent)))

  /** From the sending on; only a failure opens the form again. */
  let isLocked = false
  const submit = useFormSend({
    // With type 2, a `dicount_val` of 10 passes and 10.5 doesn't; blank text becomes 0 and is
    // refused like 0 itself.
    checks: () => [
      [!known && !form.title, '请输入活动名称后进行提交'],
      [form.type === 1 && isMissing(form.reduct_num), known ? '折扣条件不能为空' : '满减条件金额不能为空'],
      [form.type === 1 && isMissing(form.reduct_val), known ? '折扣金额不能为空' : '满减金额不能为空'],
      [form.type === 1 && [form.reduct_num, form.reduct_val].some(splitsCents), '金额最多两位小数'],
      [form.type === 2 && Number(form.dicount_val) > 10, '折扣不能大于10折'],
      [form.type === 2 && !(Number(form.dicount_val) > 0), known ? '折扣不能小于0折' : '折扣不能小于等于0折'],
    ],
    // The spread copies the form, so typing after this point alters neither what is sent nor what
    // the lookup compares.
    request() {
      isLocked = true
      return known ? change({ ...form, aid: known.aid }) : add({ ...form, aid: '' })
    },
    done: '提交成功',
    leave() {
      // Not before: a list that can't be read now would say so in the place of the success.
      raise('changeActivityList')
      back()
    },
  })

  // After a success the lock stays, so another tap while the page closes gets the notice and sends
  // nothing.
  async function postActivity() {
    if (isLocked) return $alert('请等待返回结果再进行提交。')
    try {
      await submit()
    } catch (failure) {
      isLocked = false
      throw failure
    }
  }

  return { form, postActivity }
}
