/*
 * Reads the wallet's amount and requests a payout to one of the shop's accounts. Opening the
 * dialog reads the accounts and fills in the full amount; confirming checks the input, sends the
 * request through chargeOnce, closes the dialog and reads the wallet again. A merchant without
 * accounts is sent to the binding page instead.
 */
import { computed, ref, watch } from 'vue'
import { $alert, $api, RequestFailed } from '../../../common'
import { passes } from '../../../common/checks'
import { sameId } from '../../../common/ids'
import { once } from '../../../common/once'
import { useAnswer } from '../../../composables/useAnswer'
import { useChargeOnce } from '../../../composables/useChargeOnce'
import { askAsShop, getPayoutAccounts, ownSid, payoutKind } from '../../../estate/merchant'
import { usePage } from '../../../platform/pages'
import { storedUser } from '../../../store/state'
import type { PayoutAccount } from '../../../types/merchant'

/**
 * How many accounts the dialog lists until showAll is set.
 */
const few = 3

/** The shop's wallet, and the dialog that takes money out of it to one of the shop's accounts. */
export function useWithdrawal() {
  const { options, openPage } = usePage()
  const { chargeOnce } = useChargeOnce()
  const uid = () => storedUser().uid

  const {
    answer: maxMoney,
    failed,
    load: initPage,
  } = useAnswer(async () => (await askAsShop<string | number | null>($api.postShopInfoShopWallet, { uid: uid() })).data)
  const money = ref('')
  // The watcher below calls this only while the field still holds the previous amount: when 80
  // becomes 50, '80' turns into '50' but a typed '30' stays.
  const fillIn = () => (money.value = String(maxMoney.value ?? ''))
  // What the merchant has typed stays.
  watch(maxMoney, (_, before) => money.value === String(before ?? '') && fillIn())

  const isOpen = ref(Boolean(options.status))
  const txList = ref<PayoutAccount[]>([])
  const showAll = ref(false)
  const showlist = computed(() => (showAll.value ? txList.value : txList.value.slice(0, few)))
  const hasMore = computed(() => txList.value.length > few)

  /** Known by its id, since the list may have changed when the dialog opens again. */
  const chosen = ref<PayoutAccount['id']>()
  // Falls back to the first account when none is chosen or the chosen one has left the list;
  // undefined when the list is empty.
  const account = computed(() => txList.value.find(({ id }) => sameId(id, chosen.value)) ?? txList.value[0])

  const fnOpenGetMoneyModal = once(async () => {
    const accounts = await getPayoutAccounts()
    if (!accounts.length) return openPage('/pages/business_page/personal/binding_account', { go: 1 })
    txList.value = accounts.filter(payoutKind)
    showAll.value = false
    fillIn()
    isOpen.value = true
  })

  const fnGetMoneyBtn = once(async () => {
    // The first check is negated so that text which is no number fails as well, since NaN > 0 is
    // false. While maxMoney is null the upper limit is skipped.
    const price = money.value.trim()
    const valid = passes([
      [!(Number(price) > 0), '请输入正确的提现金额'],
      [maxMoney.value !== null && Number(price) > Number(maxMoney.value), '提现金额不得大于可提现金额'],
      [!account.value, '请选择提现账号'],
    ])
    if (!valid) return
    // Stands until the server's answer replaces it.
    let message = '提现申请已提交'
    await chargeOnce(
      () => ({ kind: 'withdrawal', ids: [ownSid()], name: '店铺收入', cost: price }),
      () => account.value!.id,
      async (id) => void ({ message } = await askAsShop($api.postShopInfoCashApply, { uid: uid(), price, id }, true)),
    ).catch((failure: unknown) => {
      // Another phone may have been first.
      if (failure instanceof RequestFailed && failure.reply) void initPage()
      // Thrown on so that the dialog stays open with its input and no success message appears.
      throw failure
    })
    $alert(message)
    isOpen.value = false
    await initPage()
  })

  return { maxMoney, failed, initPage, money, isOpen, showlist, showAll, hasMore, account, chosen, fnOpenGetMoneyModal, fnGetMoneyBtn }
}
