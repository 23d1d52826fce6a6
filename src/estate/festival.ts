/** What the pages of the new-year campaign share: its red envelope, and the link that invites people. */
import { $ajax, $alert, $api, RequestFailed } from '../common'
import { recordOf } from '../common/lists'
import { readUser } from '../common/user'
import { storedUser } from '../store/state'

type Amount = number | string

/** 20:00 of 24 January 2020 in China, by the phone's clock. */
export const envelopesOpen = 1579867200000

interface EnvelopeStatus {
  /** null while the user has none */
  receiveAmount?: Amount | null
  /** the envelopes that are left */
  surplus: Amount
}

export async function readEnvelope() {
  const status = await recordOf($ajax<EnvelopeStatus | null>({ url: $api.getMemberRedpackReceiveStatus }, false))
  return status && { received: status.receiveAmount ?? null, isEmpty: Number(status.surplus) <= 0 }
}

/** Opens the user's envelope and answers the amount. Without one the server has said why, and the user has been told. */
export async function receiveEnvelope(): Promise<Amount | null> {
  let amount: Amount | null = null
  let failed: RequestFailed | undefined
  try {
    const { data, message } = await $ajax<{ amount?: Amount } | null>({ url: $api.getMemberRedpackReceive }, false)
    amount = data?.amount ?? null
    if (amount === null) $alert(message)
  } catch (failure) {
    if (!(failure instanceof RequestFailed)) throw failure
    failed = failure
  }
  // This try may have opened it without an answer, or one before.
  amount ??= (await readEnvelope())?.received ?? null
  if (amount === null && failed) throw failed
  if (amount !== null) void readUser()
  return amount
}

/** Whoever registers there has been invited by the user. Without a user there is no link. */
export function registrationLink(): string | null {
  const { uid } = storedUser()
  return uid ? `${$api.ajax_url}/regist/regist.html?uid=${uid}` : null
}
