import { Hono, type Context } from 'hono'
import type { Account } from './accounts'
import { Params } from './params'
import { Refusal } from './refusal'
import { isSigned } from './signature'

export type Method = 'GET' | 'POST'

/** One call as the areas see it; `user` is the caller's account. */
export interface Call<User = Account> {
  params: Params
  user: User
  token: string
  /** the address that the app has asked, such as "https://example.com" */
  origin: string
}

/**
 * How a test makes the next calls of a path end. With 'lost' the server acts, and only its answer gets lost; with 'cut'
 * the network is gone after that, until `reconnect`.
 */
export type Fault = { refuse: string; data?: unknown } | { status: number } | { http: number; body?: string } | 'silence' | 'lost' | 'cut'

export interface Hosting {
  /** Prints a line for the developer, such as an SMS code. */
  log: (line: string) => void
}

/**
 * What every area of the stand-in back end stands on: signed calls with their session, the reply envelope,
 * the clock, and faults on demand.
 */
export function createCore(host: Hosting) {
  const app = new Hono()
  const sessions = new Map<string, Account>()
  const faults = new Map<string, Fault[]>()
  const calls: { path: string; params: Record<string, unknown> }[] = []
  const switches = new Map<string, (query: Params) => string>()
  let offset = 0
  let isCut = false
  app.use(async (context, next) => (isCut ? noAnswer(context) : next()))

  const core = {
    app,
    sessions,
    /** Every call that arrived, the newest last. */
    calls,
    log: host.log,

    /** Unix time in milliseconds, with what a test added. */
    now: () => Date.now() + offset,
    seconds: () => Math.floor(core.now() / 1000),
    advance: (milliseconds: number) => void (offset += milliseconds),

    /** Makes the next call of a path end this way. */
    fail(path: string, fault: Fault, times = 1) {
      const key = path.replace(/^https?:\/\/[^/]+/, '')
      faults.set(key, [...(faults.get(key) ?? []), ...Array<Fault>(times).fill(fault)])
    },
    /** The network goes, and comes back; after a 'cut', too. */
    disconnect: () => void (isCut = true),
    reconnect: () => void (isCut = false),
    isCut: () => isCut,

    /** Has a call of a path act, and end as a test wants it. */
    async end(path: string, context: Context, act: () => Response | Promise<Response>): Promise<Response> {
      const fault = faults.get(path)?.shift()
      if (!fault) return act()
      if (fault !== 'lost' && fault !== 'cut') return answerFault(context, fault)
      await act()
      isCut = fault === 'cut'
      return noAnswer(context)
    },

    /** A switch for the developer: /dev/<name>?… on the development server; answers the line to print. */
    dev: (name: string, handler: (query: Params) => string) => void switches.set(name, handler),
    switches,

    openSession(user: Account): string {
      const token = crypto.randomUUID().replaceAll('-', '')
      sessions.set(token, user)
      return token
    },

    get: (path: string, handler: (call: Call) => unknown) => register('GET', path, handler),
    post: (path: string, handler: (call: Call) => unknown) => register('POST', path, handler),
    /** A call that needs no session; `user` is absent. */
    open: (method: Method, path: string, handler: (call: Call<undefined>) => unknown) =>
      register(method, path, handler as unknown as (call: Call) => unknown, false),
    /** A call whose form brings a file along; the file is one of the parameters. */
    upload: (path: string, handler: (call: Call) => unknown) => register('POST', path, handler, true, 'upload'),
    /** A call of the web pages that the app shows in a frame: they have the session's token, but sign nothing. */
    unsigned: (path: string, handler: (call: Call) => unknown) => register('GET', path, handler, true, 'unsigned'),
  }

  function register(method: Method, path: string, handler: (call: Call) => unknown, needsSession = true, kind: 'request' | 'upload' | 'unsigned' = 'request') {
    app.on(method, path, async (context) => {
      const params = await readParams(context)
      calls.push({ path, params })
      if (calls.length > 500) calls.shift()
      return core.end(path, context, () => act(context, params))
    })

    async function act(context: Context, params: Record<string, unknown>): Promise<Response> {
      if (kind !== 'unsigned' && !isSigned(context.req.header('access') ?? '', params, kind)) return reply(context, 400, '签名错误')
      const token = context.req.header('api-token') ?? ''
      const user = sessions.get(token)
      if (needsSession && !user) return reply(context, 401, '登录已失效，请重新登录')
      try {
        const { origin } = new URL(context.req.url)
        return reply(context, 200, '操作成功', await handler({ params: new Params(params), user: user as Account, token, origin }))
      } catch (error) {
        if (error instanceof Refusal) return reply(context, error.status, error.message, error.data)
        throw error
      }
    }
  }

  return core
}

export type Core = ReturnType<typeof createCore>

async function readParams({ req }: Context): Promise<Record<string, unknown>> {
  if (req.method === 'GET') return req.query()
  if (req.header('content-type')?.startsWith('multipart/form-data')) return req.parseBody()
  const body: unknown = await req.json().catch(() => ({}))
  return typeof body === 'object' && body ? (body as Record<string, unknown>) : {}
}

const reply = (context: Context, status: number, message: string, data: unknown = null) =>
  context.json(data instanceof Answer ? { status, message: data.message, data: data.data } : { status, message, data })

/** What a handler returns when the app shows the server's own words. */
export class Answer {
  constructor(
    readonly message: string,
    readonly data: unknown = null,
  ) {}
}

/** What a phone gets in the place of an answer that was lost on the way. */
const noAnswer = (context: Context) => context.text('', 504)

function answerFault(context: Context, fault: Exclude<Fault, 'lost' | 'cut'>): Response | Promise<Response> {
  if (fault === 'silence') return new Promise<Response>(() => undefined)
  if ('http' in fault) return context.text(fault.body ?? '', fault.http as 500)
  if ('status' in fault) return reply(context, fault.status, '')
  return reply(context, 400, fault.refuse, fault.data)
}

/** One page of a list, as every paged answer has it. */
export function pageOf<T>(rows: T[], page: number, size = 10) {
  return {
    data: rows.slice((page - 1) * size, page * size),
    next_page_url: rows.length > page * size ? `?page=${page + 1}` : null,
  }
}
