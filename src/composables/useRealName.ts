import { computed, ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../common'
import { certain } from '../common/certain'
import { passes, validate } from '../common/checks'
import { readUser } from '../common/user'
import { usePage } from '../platform/pages'
import { patchUser } from '../store/session'
import { storedUser } from '../store/state'

/** Proving who the user is. `identity` is what `components/account/RealNameRows` asks for. */
export function useRealName() {
  const user = computed(() => $store.user_store.userInfo)
  const isVerified = computed(() => Number(user.value.is_audited) === 1)
  const identity = ref({ real_name: '', id_card: '' })

  const send = certain(
    (data: typeof identity.value) => $ajax({ url: $api.addUserAudit, method: 'POST', data }, false),
    async () => (await readUser()) && isVerified.value,
    '认证成功',
  )

  /** Answers whether the user is verified now; what can't be right is told and not sent. */
  async function verify(): Promise<boolean> {
    // Phones type a small x.
    const sent = { ...identity.value, id_card: identity.value.id_card.toUpperCase() }
    if (!passes([[!sent.real_name || !validate('idCard', sent.id_card), '身份证或姓名不正确！']])) return false
    const { message } = await send(sent)
    $alert(message)
    // The record also holds the photo for the doors.
    patchUser({ is_audited: 1, extend: { ...user.value.extend, ...sent } })
    return true
  }

  return { isVerified, identity, verify }
}

/** For what only verified users may do: the result's call answers whether this one is, and sends anybody else to get verified. */
export function useVerifiedOnly() {
  const { openPage } = usePage()

  return function isVerified(): boolean {
    if (Number(storedUser().is_audited) === 1) return true
    $alert('请先实名认证!')
    openPage('/pages/mypage/real_name_auth')
    return false
  }
}
