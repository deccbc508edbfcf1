/*
 * Plays a LIVE page from the news of a room. On a page with a main element, follow fetches news in
 * an endless loop and hands each answer to draw, which picks the view, updates the viewer count
 * and passes new rows to place. Rows are delivered unevenly on purpose: some are completed late
 * and some appear twice. The chat list, the rows by id and the row counter are shared between
 * calls. Without a main element only the login form is served.
 */
import { tiktokPageMap as map } from '../../../../app/src/chat/tiktok-live/page-map.ts'
import { roomGifts } from '../live-page/room-gifts.ts'
import type { RoomNews, RoomRow } from '../live-page/room-news.ts'

/** The LIVE page: everything that the assistant looks for is made here from the same map. */

const MOST_ROWS = 60
const PIECE_PAUSE = 80
const actor = 'a'
/**
 * currentScript is set only while the script first runs, so the address is read now and kept for
 * follow.
 */
const bundle = (document.currentScript as HTMLScriptElement).src
const page = window as unknown as Record<string, unknown>

/** An element that a selector of the map finds. */
function make(selector: string, words = '', ...inside: Node[]): HTMLElement {
  // Only the form [name="value"] is understood; any other selector gives null here and throws.
  const [, name, value] = /^\[([\w-]+)="([^"]+)"\]$/.exec(selector)!
  const made = document.createElement('div')
  made.setAttribute(name!, value!)
  made.append(words, ...inside)
  return made
}

/**
 * Objects missing on the way are created and existing ones kept: the path a, b with the value 1
 * turns {} into {a: {b: 1}}.
 */
function putAt(target: Record<string, unknown>, path: readonly string[], value: unknown): void {
  const last = path.at(-1)!
  let place = target
  for (const name of path.slice(0, -1)) {
    place[name] ??= {}
    place = place[name] as Record<string, unknown>
  }
  place[last] = value
}

function recordOf({ id, at, userId, handle, name, gift }: RoomRow, roomId: string): object {
  const { root, fields } = map.record
  const values = {
    messageId: id,
    roomId,
    createdAt: String(at),
    userId,
    handle,
    name,
    ...(gift && {
      giftId: gift.id,
      giftName: gift.name,
      giftType: 1,
      giftCoins: gift.coins,
      quantity: gift.quantity,
      finished: gift.finished ? 1 : 0,
      streakId: gift.streak,
    }),
  }
  const message = {}
  // Each key in values must also be a key of the map's fields, which gives the path where the
  // value belongs.
  for (const [name, value] of Object.entries(values)) putAt(message, fields[name as keyof typeof fields], value)
  const holder = {}
  putAt(holder, root, message)
  return holder
}

const main = document.querySelector('main')
const shown = new Map<string, HTMLElement>()
let list: HTMLElement | undefined
let rowsMade = 0

/** A row comes in pieces: its name, then its words, then the record behind it. Some come twice. */
function place(row: RoomRow, roomId: string): void {
  const name = make(map.shown.name, row.name)
  const element = make(map.rows[row.kind], '', name)
  const fill = () => {
    if (row.gift) {
      element.replaceChildren(
        name,
        make(map.shown.gift, row.gift.name),
        make(map.shown.quantity, `x${row.gift.quantity}`),
      )
    } else element.replaceChildren(name, make(map.shown.text, row.text || 'joined'))
  }
  const know = () => Object.assign(element, { [`${map.record.holder}live`]: recordOf(row, roomId) })
  rowsMade += 1
  // Every third row is filled after 80 ms and gets its record after 160 ms. Every seventh is
  // copied after 240 ms, so row 21, which is both, is complete before its copy is made.
  const late = rowsMade % 3 === 0
  if (late) setTimeout(fill, PIECE_PAUSE)
  else fill()
  if (late) setTimeout(know, 2 * PIECE_PAUSE)
  else know()

  const before = shown.get(row.id)
  // A row with a known id takes the place of the earlier one while that is still on the page;
  // otherwise it goes to the end.
  if (before?.isConnected) before.replaceWith(element)
  else list?.append(element)
  shown.set(row.id, element)
  if (rowsMade % 7 === 0)
    setTimeout(() => list?.append(Object.assign(element.cloneNode(true), know())), PIECE_PAUSE * 3)
  while (list && list.childElementCount > MOST_ROWS) list.firstElementChild!.remove()
}

function draw({ live, signedIn, viewers, mood, rows, ended, roomId }: RoomNews): void {
  const { views, summary } = map
  if (!signedIn || !live) {
    // Forgetting the list makes the next live news build a fresh chat view.
    list = undefined
    const figures = Object.entries(ended ?? {}).map(([name, value]) => {
      return make(summary[name as keyof typeof summary], String(value))
    })
    if (!signedIn) main!.replaceChildren(make(views.signIn, 'Log in to watch this LIVE.', signInLink()))
    else if (ended) main!.replaceChildren(make(views.ended, 'LIVE has ended', ...figures))
    else main!.replaceChildren(make(views.offline, 'This creator isn’t LIVE now.'))
    return
  }
  if (!list) {
    list = make(views.chat)
    main!.replaceChildren(make(map.viewers, String(viewers)), list)
  }
  const count = main!.querySelector(map.viewers)!
  // From 10,000 on the count is shortened: 12,345 shows as 12.3K, while 9,999 stays 9999. A stuck
  // count keeps its last text.
  if (!mood.stuckCount) count.textContent = viewers >= 10_000 ? `${(viewers / 1000).toFixed(1)}K` : String(viewers)
  // The list is only taken off the page. Rows are still added to it, and it returns with them when
  // the mood changes.
  if (mood.hideChat) list.remove()
  else if (!list.isConnected) main!.append(list)
  for (const row of rows) place(row, roomId)
}

function signInLink(): HTMLElement {
  const link = document.createElement('a')
  link.href = '/login'
  link.textContent = ' Log in'
  return link
}

async function post(path: string, body: unknown): Promise<unknown> {
  const headers = { 'content-type': 'application/json' }
  const response = await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) })
  return response.json()
}

async function follow(): Promise<never> {
  // A path such as /name/live becomes /name/, to which news and control are appended.
  const room = location.pathname.replace(/live$/, '')
  page[map.bundles] = {
    [new URL(bundle).pathname]: { [actor]: (control: unknown) => post(`${room}control`, control) },
  }
  putAt(page, map.gifts.list, roomGifts)
  let known: RoomNews | undefined
  for (;;) {
    try {
      // The first request has no since; later ones name the version already drawn.
      const response = await fetch(`${room}news${known ? `?since=${known.version}` : ''}`)
      const news = (await response.json()) as RoomNews
      // A changed edition means that this page is out of date, so it is loaded anew.
      if (known && news.edition !== known.edition) location.reload()
      known = news
      draw(news)
    } catch {
      // The loop itself pauses only after a failure. After a success it asks again at once, so the
      // pace is set by how soon the service answers.
      await new Promise((go) => setTimeout(go, 1000))
    }
  }
}

const login = document.querySelector<HTMLFormElement>('#login')
login?.addEventListener('submit', async (event) => {
  event.preventDefault()
  await post('/login', { name: new FormData(login).get('name') })
  document.body.replaceChildren('You are logged in.')
})
if (main) void follow()
