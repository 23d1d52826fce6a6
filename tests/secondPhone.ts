/*
 * Signs in under another role and returns a function that sends signed requests straight to the
 * back end. It goes past the app's own wire and storage, so the user signed in on the tested phone
 * stays as they are.
 */
import type { Backend } from '../backend'
import { roles, type Role } from '../backend/accounts'
import { sign, timestamp } from '../src/common/signature'

/** Somebody else with a phone on the same back end: `const worker = secondPhone(backend, 'repairer')`, then `await worker($api.addRepair, { id })`. */
export function secondPhone(backend: Backend, as: Role) {
  const { api_token } = backend.account.signIn(roles[as])
  return async (url: string, data: Record<string, unknown> = {}, method: 'GET' | 'POST' = 'POST') => {
    // The timestamp comes last and replaces one given by the caller. The signature covers exactly
    // the parameters that are sent.
    const parameters = { ...data, timestamp: timestamp() }
    const headers = { 'content-type': 'application/json', 'api-token': api_token, access: sign(parameters) }
    const query = new URLSearchParams(Object.entries(parameters).map(([name, value]) => [name, String(value)]))
    const response = await (method === 'GET'
      ? backend.app.request(`${url}?${query}`, { headers })
      : backend.app.request(url, { method, headers, body: JSON.stringify(parameters) }))
    return (await response.json()) as { status: number; message: string; data: unknown }
  }
}
