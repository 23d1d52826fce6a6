/**
 * What a server answers that has something to give, or nothing. It says "nothing" in three ways: by success with null,
 * by success with an empty list, and by a refusal that carries an empty list. These readers know them all.
 */
import type { Rows } from '../types/lists'
import { RequestFailed, type Reply } from './request'

/** The rows of a list that isn't paged. */
export async function listOf<Row>(request: Promise<Reply<Row[] | null>>): Promise<Row[]> {
  const data = await dataOf(request)
  return Array.isArray(data) ? data : []
}

/** One page of a list. */
export async function rowsOf<Row>(request: Promise<Reply<Rows<Row> | null>>): Promise<Rows<Row>> {
  const page = await recordOf(request)
  return { data: Array.isArray(page?.data) ? page.data : [], next_page_url: page?.next_page_url || null }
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
