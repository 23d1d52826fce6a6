import { reactive } from 'vue'
import { $alert, $api } from '../../common'
import { certain } from '../../common/certain'
import { sameId } from '../../common/ids'
import { isAmount } from '../../common/money'
import { useFormSend } from '../../composables/useFormSend'
import { askAsShop, findPromotion } from '../../estate/merchant'
import { raise } from '../../platform/events'
import type { Promotion } from '../../types/shops'

const isMissing = (value: unknown) => !value || !isAmount(String(value).trim())

/** The merchant's form for a promotion: a new one, or the changes of one that there is. */
export function usePromotion(known?: Promotion) {
  const form = reactive({
    title: known?.title ?? '',
    type: Number(known ? known.type : 1),
    reduct_num: known?.reduct_num ?? '',
    reduct_val: known?.reduct_val ?? '',
    dicount_val: known?.dicount_val ?? '',
  })

  type Sent = typeof form & { aid: unknown }
  const save = certain((data: Sent) => askAsShop($api.PostShopInfoAddActivity, data, true), {
    async like({ aid, ...sent }) {
      const isThis = (saved: Promotion) => (!aid || sameId(saved.aid, aid)) && (Object.keys(sent) as (keyof typeof form)[]).every((name) => String(saved[name] ?? '') === String(sent[name]))
      const found: { id: unknown }[] = []
      await findPromotion((saved) => isThis(saved) && !found.push({ id: saved.aid }))
      return found
    },
    change: ({ id }, data) => ({ ...data, aid: id }),
  })

  /** From the sending on; only a failure opens the form again. */
  let isLocked = false
  const send = useFormSend({
    checks: () => [
      [!known && !form.title, '请输入活动名称后进行提交'],
      [form.type === 1 && isMissing(form.reduct_num), known ? '折扣条件不能为空' : '满减条件金额不能为空'],
      [form.type === 1 && isMissing(form.reduct_val), known ? '折扣金额不能为空' : '满减金额不能为空'],
      [form.type === 2 && Number(form.dicount_val) > 10, '折扣不能大于10折'],
      [form.type === 2 && !(Number(form.dicount_val) > 0), known ? '折扣不能小于0折' : '折扣不能小于等于0折'],
    ],
    request() {
      isLocked = true
      return save({ ...form, aid: known?.aid ?? '' })
    },
    done() {
      raise('changeActivityList')
      return '提交成功'
    },
  })

  async function postActivity() {
    if (isLocked) return $alert('请等待返回结果再进行提交。')
    try {
      await send()
    } catch (failure) {
      isLocked = false
      throw failure
    }
  }

  return { form, postActivity }
}
