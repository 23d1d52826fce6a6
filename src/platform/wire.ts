/**
 * How the app reaches its servers. Tests replace these functions to stand between the app and the network.
 */
export interface HttpRequest {
  url: string
  method: string
  headers: Record<string, string>
  body?: string
  timeout: number
}

export interface HttpReply {
  status: number
  text: string
}

export const wire = {
  /** Resolves with any answer of the server; rejects when none came in time. */
  async request({ timeout, url, ...init }: HttpRequest): Promise<HttpReply> {
    const abort = new AbortController()
    const timer = setTimeout(() => abort.abort(), timeout)
    try {
      const response = await fetch(url, { ...init, signal: abort.signal })
      return { status: response.status, text: await response.text() }
    } finally {
      clearTimeout(timer)
    }
  },
}
