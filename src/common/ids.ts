/** Ids arrive as numbers or as their text; both name the same record. */
export const sameId = (one: unknown, other: unknown) => one != null && other != null && String(one) === String(other)
