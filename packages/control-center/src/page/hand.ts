/*
 * Drives the page from which a tester plays the audience and watches the requests that come in.
 * Forms and buttons both turn into an order that is posted to /hand for the chosen creator; the
 * answer is told beside the place that was used, and look then redraws the platforms, chat lines
 * and requests. A timer repeats look and lookAtStreams, and pauses while someone is using a list.
 * Rows are rebuilt from scratch each time, so their buttons carry the whole order in a data
 * attribute and one listener on the document serves them all.
 */
import { type ChatMessage, PLATFORM_NAMES, PLATFORMS, type Platform, type UnknownRecord } from '../contract.ts'
import type { SeenStream } from '../ingest/seen-stream.ts'
import { arrivedRow } from './arrived.ts'
import { element, sentenceOf, tell } from './asks.ts'
import { fieldsOf } from './panels.ts'

const REFRESH = 2000
const SHOWN_REQUESTS = 40
const SHOWN_LINES = 8
/**
 * Matched at the end of a path only, and used to leave these requests out when the hideRegular box
 * is checked.
 */
const REGULAR = /\/(alerts|poll|heartbeat|account|support-events|stream-observations)$/

interface Seen {
  id: string
  links: Partial<Record<Platform, { revoked: boolean }>>
  streams: Partial<Record<Platform, { live: boolean; viewers: number }>>
  chat: Record<Platform, { lines: { number: number; entry: ChatMessage }[] }>
}

interface State {
  creators: Seen[]
  requests: { at: string; method: string; path: string; body: UnknownRecord; status: number }[]
}

const creatorId = () => element<HTMLSelectElement>('creator').value

/**
 * An error status is thrown with the answer's own error text, so callers need to handle only
 * rejections. A creator in the content would override the chosen one, because it is spread last.
 */
async function order(content: UnknownRecord): Promise<UnknownRecord> {
  const response = await fetch('/hand', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ creator: creatorId(), ...content }),
  })
  const answer = (await response.json()) as UnknownRecord
  if (!response.ok) throw new Error(String(answer.error))
  return answer
}

/**
 * The first field that is set wins: unheard before code, and code before unread.
 */
function outcomeOf({ code, unread, unheard }: UnknownRecord): string {
  if (unheard) return String(unheard)
  if (code) return `The code is ${code}.`
  return unread ? `Written, but not read: ${unread}` : 'Done.'
}

/**
 * Does not reject: a failure is told at the place and returned as false, which is why the click
 * listener can drop the promise.
 */
async function orderFrom(place: Element, content: UnknownRecord): Promise<boolean> {
  try {
    tell(place, outcomeOf(await order(content)))
    await look()
    return true
  } catch (error) {
    tell(place, sentenceOf(error), 'bad')
    return false
  }
}

/** A form's fields as the hand takes them: what was left empty is left out. */
function contentOf(form: HTMLFormElement): UnknownRecord {
  const content: UnknownRecord = { do: form.dataset.hand }
  for (const [name, value] of Object.entries(fieldsOf(form))) {
    // An empty number field arrives as NaN and an empty text field as ''. An unchecked box is
    // false and stays in.
    if (value === '' || Number.isNaN(value)) continue
    const asJson = form.querySelector(`[name="${name}"]`)?.hasAttribute('data-json')
    // Bad JSON throws here, before anything is sent, and the submit listener's catch turns it into
    // the message about quotation marks.
    content[name] = asJson ? JSON.parse(String(value)) : value
  }
  if (content.roles) content.roles = [content.roles]
  // One select holds both parts, so 'one two' becomes platform 'one' and kind 'two'. Setting event
  // to undefined takes it out of the order, since JSON.stringify drops such keys.
  if (typeof content.event === 'string') {
    const [platform, kind] = content.event.split(' ')
    Object.assign(content, { platform, kind, event: undefined })
  }
  return content
}

document.addEventListener('submit', async (event) => {
  event.preventDefault()
  const form = event.target as HTMLFormElement
  try {
    const sent = await orderFrom(form, contentOf(form))
    // A form without data-again looks for a field named "undefined", finds none and keeps its
    // contents. Otherwise the named field is emptied and focused for the next entry, but only
    // after a success.
    const again = form.querySelector<HTMLInputElement>(`[name="${form.dataset.again}"]`)
    if (!sent || !again) return
    again.value = ''
    again.focus()
  } catch {
    tell(form, 'That is no JSON. Texts need quotation marks.', 'bad')
  }
})

document.addEventListener('click', ({ target }) => {
  const button = (target as Element).closest<HTMLButtonElement>('button[data-order]')
  if (button) void orderFrom(button, JSON.parse(button.dataset.order!))
})

const eventChoice = document.querySelector<HTMLSelectElement>('select[name="event"]')!

/** Offers what the chosen event has, with usual numbers to be changed at will. */
function suggestNumbers(): void {
  const example = JSON.parse(eventChoice.selectedOptions[0]!.dataset.example!) as UnknownRecord
  // A field that the example lacks is emptied as well as hidden. contentOf skips empty fields, so
  // a number left from the event chosen before is not sent along.
  for (const name of ['count', 'gift', 'coins', 'cents', 'tier', 'order', 'text']) {
    const input = eventChoice.form!.querySelector<HTMLInputElement>(`[name="${name}"]`)!
    input.value = String(example[name] ?? '')
    input.closest('label')!.hidden = !(name in example)
  }
}
eventChoice.addEventListener('change', suggestNumbers)
suggestNumbers()

function make(kind: string, text: string, ...inside: Node[]): HTMLElement {
  const made = document.createElement(kind)
  made.append(text, ...inside)
  return made
}

/**
 * The order is stored as text in data-order, where the click listener on the document reads it
 * back.
 */
function orderButton(text: string, content: UnknownRecord): HTMLButtonElement {
  const button = make('button', text) as HTMLButtonElement
  button.type = 'button'
  button.dataset.order = JSON.stringify(content)
  return button
}

function platformRow(platform: Platform, { links, streams }: Seen): HTMLElement {
  const link = links[platform]
  const stream = streams[platform]
  const set = (text: string, change: UnknownRecord) => orderButton(text, { do: 'platform', platform, ...change })
  if (!link)
    return make('li', '', make('span', `${PLATFORM_NAMES[platform]}: not linked`), set('Link', { linked: true }))
  // Revoked access is named before the stream, so a linked platform with revoked access does not
  // show as live even if its stream is.
  const state = link.revoked ? 'access revoked' : stream?.live ? `live, ${stream.viewers} viewers` : 'offline'
  return make(
    'li',
    '',
    make('span', `${PLATFORM_NAMES[platform]}: ${state}`),
    ...(stream ? [set(stream.live ? 'End stream' : 'Go live', { live: !stream.live })] : []),
    set(link.revoked ? 'Grant' : 'Revoke', { authorization: link.revoked ? 'ready' : 'revoked' }),
    set('Unlink', { linked: false }),
  )
}

function lineRows({ chat }: Seen): HTMLElement[] {
  // The lines of all platforms are merged before sorting, so the eight shown are the newest
  // overall by number, not eight for each platform.
  const lines = PLATFORMS.flatMap((platform) => chat[platform].lines.map((line) => ({ platform, ...line })))
  const newest = lines.sort((one, other) => other.number - one.number).slice(0, SHOWN_LINES)
  return newest.map(({ platform, entry }) =>
    make(
      'li',
      '',
      make('span', `${entry.authorName} on ${PLATFORM_NAMES[platform]}: ${entry.message}`),
      orderButton('Remove', { do: 'remove', platform, messageId: entry.id }),
    ),
  )
}

function requestRow({ at, method, path, body, status }: State['requests'][number]): HTMLElement {
  const request = Object.keys(body).length > 0 ? JSON.stringify(body) : ''
  // POST goes unnamed; another method stands in front of the shortened path.
  const named = `${method === 'POST' ? '' : `${method} `}${path.replace('/api/tavrin-device/', '')}`
  const row = make(
    'tr',
    '',
    make('td', at.slice(11, 19)),
    make('td', named),
    make('td', request),
    make('td', String(status || '…')),
  )
  row.dataset.tone = status >= 400 ? 'bad' : ''
  return row
}

async function look(): Promise<void> {
  const state = (await order({ do: 'state' })) as unknown as State
  const seen = state.creators.find(({ id }) => id === creatorId())
  // Without a match for the chosen creator the rows stay as they were.
  if (!seen) return
  const wanted = element<HTMLInputElement>('pathFilter').value
  const hideRegular = element<HTMLInputElement>('hideRegular').checked
  element('platforms').replaceChildren(...PLATFORMS.map((platform) => platformRow(platform, seen)))
  element('lines').replaceChildren(...lineRows(seen))
  const requests = state.requests.filter(({ path }) => path.includes(wanted) && !(hideRegular && REGULAR.test(path)))
  // Filtering comes before the cut, so up to 40 matching requests are shown, with the last one on
  // top.
  element('requests').replaceChildren(...requests.slice(-SHOWN_REQUESTS).reverse().map(requestRow))
}

async function lookAtStreams(): Promise<void> {
  const { streams } = (await order({ do: 'streams' })) as unknown as { streams: SeenStream[] }
  element('arrived').replaceChildren(...streams.map(arrivedRow))
}

// A row that is about to be pressed must not be replaced under the pointer.
const busy = () => document.hidden || document.querySelector('ul:hover, ul:focus-within, table:hover') !== null

// Both looks may fail here without a word; the next round tries again.
setInterval(() => {
  if (busy()) return
  look().catch(() => undefined)
  lookAtStreams().catch(() => undefined)
}, REFRESH)
void look()
void lookAtStreams()
