import { computed, ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../common'
import { certain } from '../common/certain'
import { validate } from '../common/checks'
import { readUser } from '../common/user'
import { usePage } from '../platform/pages'
import { patchUser } from '../store/session'
import { storedUser } from '../store/state'

/** Proving who the user is. `identity` is what `components/account/RealNameRows` asks for. */
export function useRealName() {
  const user = computed(() => $store.user_store.userInfo)
  const isVerified = computed(() => Number(user.value.is_audited) === 1)
  const identity = ref({ real_name: '', id_card: '' })
  const canSave = computed(() => Boolean(identity.value.real_name) && validate('idCard', identity.value.id_card))

  const send = certain(
    (data: typeof identity.value) => $ajax({ url: $api.addUserAudit, method: 'POST', data }, false),
    async () => (await readUser()) && isVerified.value,
    '认证成功',
  )

  async function verify() {
    const sent = identity.value
    const { message } = await send(sent)
    $alert(message)
    // The record also holds the photo for the doors.
    patchUser({ is_audited: 1, extend: { ...user.value.extend, ...sent } })
  }

  return { isVerified, identity, canSave, verify }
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
