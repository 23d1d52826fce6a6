import { RequestFailed, type Reply } from './request'

/** The rows of a list that isn't paged. The server may also say "none" by a refusal that carries an empty list. */
export async function listOf<Row>(request: Promise<Reply<Row[] | null>>): Promise<Row[] | null> {
  try {
    return (await request).data
  } catch (failure) {
    if (failure instanceof RequestFailed && failure.hasEmptyList) return []
    throw failure
  }
}
