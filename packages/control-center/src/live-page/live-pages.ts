import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { askedChoice, askedText } from '../asked.ts'
import type { UnknownRecord } from '../contract.ts'
import { loginOf } from '../creator.ts'
import liveScript from '../page/live.ts?script'
import { html } from '../pages/markup.ts'
import { Refusal } from '../refusal.ts'
import { json, type Reply, redirect, text } from '../reply.ts'
import { isOwnOrigin, type Service } from '../service.ts'
import { LIVE_BUNDLE } from './live-bundle.ts'
import type { LiveRoom } from './live-room.ts'

const COOKIE = 'sessionid'

function cookieOf({ headers }: IncomingMessage): string {
  const cookies = (headers.cookie ?? '').split(/;\s*/)
  return cookies.find((cookie) => cookie.startsWith(`${COOKIE}=`))?.slice(COOKIE.length + 1) ?? ''
}

/** The creator with this name on TikTok, or else the one whose computer was connected last. */
function roomOf(service: Service, handle: string): LiveRoom {
  const { creators, devices } = service.saved
  const creator =
    creators.find(({ name }) => loginOf(name) === handle.toLowerCase()) ??
    creators.find(({ id }) => id === devices.at(-1)?.creatorId) ??
    creators[0]!
  return service.feeds(creator).room
}

const shell = (title: string, content: ReturnType<typeof html>) =>
  text(
    html`<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${title}</title><link rel="icon" href="data:,"><style>
body { max-width: 44rem; margin: 2rem auto; padding: 0 1rem; font: 15px system-ui; color: #161823 }
[data-e2e="live-chat-list"] { max-height: 60vh; overflow: auto; line-height: 1.7 }
[data-e2e="message-owner-name"] { margin-right: .5em; font-weight: 600 }
</style></head><body>${content}</body></html>`.text,
    'text/html',
  )

/**
 * The creator's LIVE on TikTok, for a computer where there is none. It is built from the map by which the assistant finds
 * its way on the real page, and behaves as badly as one.
 */
export function createLivePages(service: Service) {
  function signIn(asked: UnknownRecord): Reply {
    const name = loginOf(askedText(asked, 'name', 60) || 'creator')
    const cookie = randomUUID()
    // Whoever signs in does so for every LIVE here, as on TikTok.
    for (const creator of service.saved.creators) service.feeds(creator).room.signedIn.set(cookie, name)
    const rules = 'Path=/; Secure; HttpOnly; SameSite=Lax; Max-Age=2592000'
    return { ...json({ name }), headers: { ...json({}).headers, 'set-cookie': `${COOKIE}=${cookie}; ${rules}` } }
  }

  function control(room: LiveRoom, cookie: string, asked: UnknownRecord): UnknownRecord {
    const account = room.signedIn.get(cookie)
    if (!account) return { ok: false, code: 'sign-in' }
    const action = askedChoice(asked, 'action', ['probe', 'send', 'mute', 'unmute', 'block'])
    const capabilities = { send: room.live, mute: true, unmute: true, block: true }
    if (action === 'probe') return { ok: true, actor: account, capabilities }
    if (asked.actor !== account) return { ok: false, code: 'permission' }
    if (action !== 'send') {
      const handle = askedText(asked, 'handle', 100)
      if (action === 'unmute') room.muted.delete(handle)
      else room.muted.add(handle)
      return { ok: true, actor: account }
    }
    const line = askedText(asked, 'message', 200)
    if (/\bblocked\b/i.test(line)) return { ok: false, code: 'blocked' }
    return { ok: true, actor: account, messageId: room.add('chat', account, line).id }
  }

  return {
    /** Nothing for an address that belongs to the control center's own pages. */
    async reply(
      request: IncomingMessage,
      { pathname, searchParams }: URL,
      asked: UnknownRecord,
    ): Promise<Reply | undefined> {
      const [, handle, rest] = /^\/@([\w.]{2,24})\/(live|news|control)$/.exec(pathname) ?? []
      if (pathname === LIVE_BUNDLE) return text(liveScript, 'text/javascript')
      if (pathname === '/foryou') return redirect('/login')
      if (pathname === '/login' && request.method === 'GET') {
        return shell(
          'Log in',
          html`<h1>Log in to TikTok</h1><p>This stands in for TikTok on this computer. Any name will do.</p>
<form id="login"><input name="name" value="creator" aria-label="Name"> <button>Log in</button></form><script src="${LIVE_BUNDLE}"></script>`,
        )
      }
      if (pathname === '/login' && isOwnOrigin(service, request.headers.origin)) return signIn(asked)
      if (!handle) return undefined
      const room = roomOf(service, handle)
      const cookie = cookieOf(request)
      if (rest === 'live') {
        return shell(`${handle} is LIVE`, html`<h1>@${handle}</h1><main></main><script src="${LIVE_BUNDLE}"></script>`)
      }
      if (rest === 'news') {
        const since = searchParams.get('since')
        return json(await room.news(since === null ? undefined : Number(since), cookie))
      }
      if (request.method !== 'POST' || !isOwnOrigin(service, request.headers.origin)) {
        throw new Refusal(403, 'Only the LIVE page itself may do that.')
      }
      return json(control(room, cookie, asked))
    },
  }
}
