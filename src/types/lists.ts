/** A page of a list, as the server sends it inside `data`. */
export interface Rows<T> {
  data: T[]
  next_page_url: string | null
}

/** What may come instead of it: plain rows, or nothing. */
export type Paged<T> = Rows<T> | T[] | null
