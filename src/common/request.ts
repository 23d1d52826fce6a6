import { relaunch, stack, topPage } from '../platform/pages'
import { showBusy, toast } from '../platform/overlays'
import { wire } from '../platform/wire'
import { endSession, holdSession } from '../store/session'
import { state, storedUser } from '../store/state'
import { $api } from './api'
import { Quiet } from './quiet'
import { sign, timestamp } from './signature'

export interface Reply<T = unknown> {
  status: number
  message: string
  data: T
}

export interface AjaxOptions {
  url: string
  data?: Record<string, unknown>
  method?: 'GET' | 'POST'
  /** A question of the app's own, whose refusal is an answer and no matter for the user. */
  quiet?: boolean
}

/**
 * A request that ended without success: refused, with the server's `reply`, or without a readable answer. The user has
 * been told, so nobody has to catch it.
 */
export class RequestFailed extends Quiet {
  constructor(readonly reply?: Reply) {
    super(reply?.message || 'request failed')
    this.name = 'RequestFailed'
  }

  /** No answer says what became of the request, so the server may have done what it asks. */
  get isUnknown(): boolean {
    return !this.reply
  }

  /** The server sends an empty list along when it has none to give, or when a form is to show its words. */
  get hasEmptyList(): boolean {
    const { status, data } = this.reply ?? {}
    return status === 400 && Array.isArray(data) && data.length === 0
  }
}

const timeout = 8000
const silentRefusals: string[] = [$api.postShopInfoGetGoods, $api.GetStaffUserSignGetLatToAddress]
const silentFailures: string[] = [$api.updateApp, $api.getMyInfo]

/** Reads what the server answered; throws when it is no reply. */
export function readReply<T = unknown>(text: string): Reply<T> {
  const reply = JSON.parse(text) as Reply<T>
  if (typeof reply !== 'object' || !reply) throw new Error('not a reply')
  return { ...reply, status: Number(reply.status) }
}

/**
 * Sends one signed request. Resolves when the server answers with success, and only then. The answer to somebody who
 * has signed out meanwhile is dropped.
 */
export async function $ajax<T = unknown>({ url, data, method = 'GET', quiet = false }: AjaxOptions, showLoading = true): Promise<Reply<T>> {
  const token = storedUser().api_token ?? ''
  const stillSignedIn = holdSession()
  const busy = showLoading ? showBusy('加载中', true) : null
  try {
    const reply = await send(url, method, { ...data, timestamp: timestamp() }, token, stillSignedIn)
    if (reply.status === 200) return reply as Reply<T>
    if (reply.status === 401) loseSession(token)
    if (reply.status === 400 && !quiet && !silentRefusals.includes(url) && reply.message !== '地址解析失败') toast(reply.message, 2000)
    throw new RequestFailed(reply)
  } finally {
    busy?.hide()
  }
}

async function send(url: string, method: string, parameters: Record<string, unknown>, token: string, stillSignedIn: () => void): Promise<Reply> {
  const headers = { 'content-type': 'application/json;charset=UTF-8', 'api-token': token, access: sign(parameters) }
  let answered = false
  try {
    const { status, text } = await wire.request(
      method === 'GET'
        ? { url: `${url}?${queryOf(parameters)}`, method, headers, timeout }
        : { url, method, headers, timeout, body: JSON.stringify(parameters) },
    )
    answered = true
    stillSignedIn()
    if (status !== 200) throw new Error(`HTTP ${status}`)
    return readReply(text)
  } catch {
    stillSignedIn()
    if (!silentFailures.includes(url)) toast(failureText(answered))
    throw new RequestFailed()
  }
}

function queryOf(parameters: Record<string, unknown>): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(parameters)) {
    if (value !== undefined) query.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  return query.toString()
}

function failureText(answered: boolean): string {
  if (state.user_store.hasNetwork) return '网络错误，请检查网络'
  return answered ? '网络请求超时:请重新打开该页面' : '网络请求超时，请检查网络;'
}

/** Ends the session on the phone, unless the refused one has been replaced or ended already. */
function loseSession(token: string) {
  if (token !== (storedUser().api_token ?? '')) return
  endSession()
  if (stack.length !== 1 || topPage()?.path !== 'pages/login/sms_login') relaunch('/pages/login/sms_login')
}
