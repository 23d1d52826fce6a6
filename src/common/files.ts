import { $api } from './api'

/** The address of a stored file; an absent one has none. */
export const fileUrl = (path?: string | null) => (!path ? '' : /^(https?:|blob:|data:)/.test(path) ? path : $api.baseUrl + path)

/** The same for somebody's picture; whoever has none gets the usual one. */
export const faceUrl = (path?: string | null) => fileUrl(path) || $api.defaultAvatar
