import { connectSocket } from './socket'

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

/** A request that tells how far it has come, in bytes. */
export interface Transfer {
  url: string
  headers: Record<string, string>
  timeout: number
  onProgress: (done: number, total: number) => void
}

export const wire = {
  connectSocket,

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

  /** Sends a form with a file. Resolves with any answer of the server, as `request` does. */
  async upload({ body, onProgress, ...transfer }: Transfer & { body: FormData }): Promise<HttpReply> {
    const request = new XMLHttpRequest()
    request.upload.onprogress = ({ loaded, total }) => onProgress(loaded, total)
    await run(request, 'POST', transfer, body)
    return { status: request.status, text: request.responseText }
  },

  /** Fetches a file; resolves with the HTTP status. An error page counts as no progress. */
  async download({ onProgress, ...transfer }: Transfer): Promise<number> {
    const request = new XMLHttpRequest()
    request.responseType = 'blob'
    request.onprogress = ({ loaded, total }) => request.status === 200 && onProgress(loaded, total)
    await run(request, 'GET', transfer)
    return request.status
  },

  /** Starts the app anew; a browser thereby takes the newest build. */
  restart: () => location.reload(),
}

/** `fetch` can't tell the progress of an upload. */
function run(request: XMLHttpRequest, method: string, { url, headers, timeout }: Omit<Transfer, 'onProgress'>, body?: FormData) {
  return new Promise((resolve, reject) => {
    request.onload = resolve
    request.onerror = request.ontimeout = request.onabort = reject
    request.open(method, url)
    request.timeout = timeout
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.send(body)
  })
}
