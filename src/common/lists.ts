/**
 * What a server answers that has something to give, or nothing. It says "nothing" in three ways: by success with null,
 * by success with an empty list, and by a refusal that carries an empty list. These readers know them all.
 */
import type { Paged } from '../types/lists'
import { RequestFailed, type Reply } from './request'

/** The rows of a list that isn't paged. */
export async function listOf<Row>(request: Promise<Reply<Row[] | null>>): Promise<Row[]> {
  const data = await dataOf(request)
  return Array.isArray(data) ? data : []
}

/**
 * How a list tells its end, and what it is asked by. Most name the address of the next page (`named`). Others say nothing:
 * they go on until an empty page, asked for by its number (`untilEmpty`) or by the number of rows before it (`offset`).
 */
export type Paging = 'named' | 'untilEmpty' | 'offset'

/** One page of a list, and whether another follows. Rows that come without their page can't name another one. */
export async function rowsOf<Row>(request: Promise<Reply<Paged<Row>>>, paging: Paging = 'named'): Promise<{ rows: Row[]; more: boolean }> {
  const data = await dataOf(request)
  const rows = Array.isArray(data) ? data : Array.isArray(data?.data) ? data.data : []
  const isNamed = paging === 'named' && !Array.isArray(data)
  return { rows, more: isNamed ? Boolean(data?.next_page_url) : rows.length > 0 }
}

/** Looks for a row through all pages. `ask` gets what the next one is asked by: its number, or the number of rows before it. */
export async function findRow<Row>(
  ask: (place: number) => Promise<Reply<Paged<Row>>>,
  isWanted: (row: Row) => boolean,
  paging: Paging = 'named',
): Promise<Row | undefined> {
  for (let place = paging === 'offset' ? 0 : 1; ; ) {
    const { rows, more } = await rowsOf(ask(place), paging)
    const found = rows.find(isWanted)
    if (found || !more) return found
    place += paging === 'offset' ? rows.length : 1
  }
}

/** A list that comes whole, for `usePagedList`: it has one page. */
export async function onePage<Row>(request: Promise<Reply<Row[] | null>>): Promise<Reply<Paged<Row>>> {
  return { status: 200, message: '', data: { data: await listOf(request), next_page_url: null } }
}

/** A single record, or null. */
export async function recordOf<T extends object>(request: Promise<Reply<T | null>>): Promise<T | null> {
  const data = await dataOf(request)
  return data && typeof data === 'object' && !Array.isArray(data) ? data : null
}

async function dataOf<T>(request: Promise<Reply<T>>): Promise<T | null> {
  try {
    return (await request).data
  } catch (failure) {
    if (failure instanceof RequestFailed && failure.hasEmptyList) return null
    throw failure
  }
}
