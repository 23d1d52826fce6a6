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
 * One page of a list, and whether another follows. Most lists name the next page's address; the ones that come as plain
 * rows go on until a page is empty.
 */
export async function rowsOf<Row>(request: Promise<Reply<Paged<Row>>>): Promise<{ rows: Row[]; more: boolean }> {
  const data = await dataOf(request)
  if (Array.isArray(data)) return { rows: data, more: data.length > 0 }
  return { rows: Array.isArray(data?.data) ? data.data : [], more: Boolean(data?.next_page_url) }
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
