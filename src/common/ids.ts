/** Ids arrive as numbers or as their text; both name the same record. */
export const sameId = (one: unknown, other: unknown) => one != null && other != null && String(one) === String(other)

/** Whether two values mean the same: 5, "5" and "5.00" do, and nothing is 0. */
export const sameValue = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '') || Number(one ?? '') === Number(other ?? '')
