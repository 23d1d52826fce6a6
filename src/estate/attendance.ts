import { $ajax, $api, RequestFailed } from '../common'
import type { Position } from '../platform/location'

/** Metres between two places, along the ground. */
export function distance(one: Position, other: Position): number {
  const [from, to] = [one.lat, other.lat].map((degrees) => (degrees * Math.PI) / 180) as [number, number]
  const turn = ((one.lng - other.lng) * Math.PI) / 180
  const angle = 2 * Math.asin(Math.sqrt(Math.sin((from - to) / 2) ** 2 + Math.cos(from) * Math.cos(to) * Math.sin(turn / 2) ** 2))
  return Math.round(angle * 6378.137 * 10_000) / 10
}

/** The address of a place; nothing when the server doesn't know it. */
export async function addressAt({ lng, lat }: Position): Promise<string | undefined> {
  try {
    const { data } = await $ajax<string | null>(
      { url: $api.GetStaffUserSignGetLatToAddress, method: 'POST', data: { lng: String(lng), lat: String(lat) } },
      false,
    )
    return data ?? undefined
  } catch (failure) {
    if (failure instanceof RequestFailed) return undefined
    throw failure
  }
}

/** What punches are called, by their status; one that was never made has -1. */
export const punchStates: Record<number, string> = { [-1]: '缺勤/未打卡', 0: '正常', 1: '迟到', 2: '早退' }
