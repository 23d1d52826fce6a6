import { RequestFailed, type Reply } from './request'

/** The rows of a list that isn't paged. The server may also say "none" by a refusal that carries an empty list. */
export async function listOf<Row>(request: Promise<Reply<Row[] | null>>): Promise<Row[] | null> {
  try {
    return (await request).data
  } catch (failure) {
    const data = failure instanceof RequestFailed && failure.reply?.data
    if (Array.isArray(data) && !data.length) return []
    throw failure
  }
}
