import { $api } from './api'

/** The address of a stored file; an absent one has none. */
export const fileUrl = (path?: string | null) => (!path ? '' : /^(https?:|blob:|data:)/.test(path) ? path : $api.baseUrl + path)
