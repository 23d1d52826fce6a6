import { computed, ref } from 'vue'
import { $ajax, $alert, $api, $store } from '../common'
import { validate } from '../common/checks'
import { patchUser } from '../store/session'

/** Proving who the user is. `identity` is what `components/account/RealNameRows` asks for. */
export function useRealName() {
  const user = computed(() => $store.user_store.userInfo)
  const isVerified = computed(() => Number(user.value.is_audited) === 1)
  const identity = ref({ real_name: '', id_card: '' })
  const canSave = computed(() => Boolean(identity.value.real_name) && validate('idCard', identity.value.id_card))

  async function verify() {
    const sent = identity.value
    const { message } = await $ajax({ url: $api.addUserAudit, method: 'POST', data: sent }, false)
    $alert(message)
    // The record also holds the photo for the doors.
    patchUser({ is_audited: 1, extend: { ...user.value.extend, ...sent } })
  }

  return { isVerified, identity, canSave, verify }
}
