/*
 * Plays the audience: viewers who chat, send gifts, redeem rewards, join giveaways and claim
 * prizes, and moderators' removals from chat. Most actions check their fields and pass them to the
 * stream modules with the scene or its feeds, which hold the shared state. TikTok takes a path of
 * its own, because its LIVE lives in feeds.room, which the live action starts, ends and disturbs.
 * Some actions need an earlier one: enter needs an open giveaway, and claim needs a draw.
 */
import { randomInt, randomUUID } from 'node:crypto'
import { removeFromChat, whyUnread } from '../api/chat.ts'
import { askedChoice, askedText, askedWhole, askedWords } from '../asked.ts'
import { type ChatRole, type FreeGiveawayReveal, PLATFORMS, type Platform, type UnknownRecord } from '../contract.ts'
import { Refusal } from '../refusal.ts'
import { setField } from '../set-fields.ts'
import { ARCADE_GAMES, openArcade } from '../stream/arcade-round.ts'
import { accountId, entrantOf, stir, viewerWrites } from '../stream/audience.ts'
import { enter } from '../stream/giveaway-round.ts'
import { redeem } from '../stream/redemptions.ts'
import { STREAM_EVENT_KINDS, type StreamEvent } from '../stream/stream-events.ts'
import type { HandAction } from './hand.ts'

const NAME = 100
const MOST_WRITERS = 1000
const MOST_ENTRIES = 10_000
const FREE_ENTRANTS = 8
const ROLES: ChatRole[] = ['broadcaster', 'owner', 'moderator', 'vip', 'subscriber']

function rolesOf(asked: UnknownRecord): ChatRole[] {
  const wanted = Array.isArray(asked.roles) ? asked.roles : []
  // Filtering the known roles, not the wanted ones, drops unknown names and duplicates and fixes
  // the order: ["vip", "x", "owner", "vip"] becomes ["owner", "vip"].
  return ROLES.filter((role) => wanted.includes(role))
}

function eventOf(asked: UnknownRecord): StreamEvent {
  // The kind is settled first because it decides which platforms are accepted further down.
  const kind = askedChoice(
    asked,
    'kind',
    Object.keys(STREAM_EVENT_KINDS),
    `Choose one of: ${Object.keys(STREAM_EVENT_KINDS).join(', ')}.`,
  )
  const { platforms } = STREAM_EVENT_KINDS[kind]!
  // Leaves a missing number out of the event, so that absent and 0 stay different.
  const optional = (field: string, most: number) =>
    asked[field] === undefined ? {} : { [field]: askedWhole(asked, field, 0, most) }
  return {
    kind,
    platform: askedChoice(asked, 'platform', platforms, `"${kind}" happens on: ${platforms.join(', ')}.`),
    name: askedWords(asked, 'name', NAME, 'Say who did it.'),
    count: askedWhole({ count: 1, ...asked }, 'count', 1, 100_000_000),
    ...(asked.gift !== undefined && { gift: askedText(asked, 'gift', NAME) }),
    ...(asked.text !== undefined && { text: askedText(asked, 'text', 500) }),
    ...(asked.order !== undefined && { order: askedText(asked, 'order', NAME) }),
    ...optional('coins', 100_000_000),
    ...optional('cents', 100_000_000),
    ...optional('tier', 3),
  }
}

/** What viewers do. */
export const streamActions: Record<string, HandAction> = {
  chat(asked, scene) {
    const platform = askedChoice(asked, 'platform', PLATFORMS)
    const { room } = scene.feeds
    const message = viewerWrites(scene, {
      platform,
      name: askedWords(asked, 'name', NAME, 'Say who writes.'),
      text: askedWords(asked, 'text', 500, 'Write something.'),
      roles: rolesOf(asked),
    })
    // The message is written in either case; unread just tells a script why the assistant may not
    // get it. For TikTok the reason comes from the room, for the others from whyUnread.
    const offline = room.live ? undefined : 'Your TikTok LIVE is off.'
    const unread = platform === 'tiktok' ? offline : whyUnread(scene, platform)?.message
    return { id: message.id, message, ...(unread && { unread }) }
  },

  remove(asked, scene) {
    const platform = askedChoice(asked, 'platform', PLATFORMS)
    // The most specific field wins: a messageId removes one message, otherwise a name removes that
    // user for good, and with neither the whole chat is cleared.
    if (asked.messageId) {
      return {
        id: removeFromChat(scene, platform, { kind: 'message', messageId: askedText(asked, 'messageId', 200) }).id,
      }
    }
    if (asked.name) {
      const authorName = askedText(asked, 'name', NAME)
      // The id is derived from platform and name, so a script can name a viewer without knowing an
      // id.
      const authorId = accountId(platform, authorName)
      return { id: removeFromChat(scene, platform, { kind: 'user', authorId, authorName, forGood: true }).id }
    }
    return { id: removeFromChat(scene, platform, { kind: 'clear' }).id }
  },

  event(asked, scene) {
    const event = eventOf(asked)
    const { room } = scene.feeds
    // What happens on a TikTok LIVE only stands on its page. Without one, the service tells of it like of the others.
    if (event.platform !== 'tiktok' || !room.live) return { id: stir(scene, event) }
    // The defaults matter for gifts alone; a follow or subscription uses just the name. Any kind
    // that is neither gift nor follow ends up as a subscription.
    const { name, gift = 'Rose', coins = 0, count } = event
    if (event.kind === 'gift') return { id: room.gift(name, gift, coins, count, asked.held === true).id }
    if (event.kind === 'follow') return { id: room.add('follow', name, 'followed the host').id }
    return { id: room.add('subscription', name, 'subscribed to the host').id }
  },

  /** The creator's LIVE on TikTok, and how badly its page behaves. */
  live(asked, { feeds: { room } }) {
    // Compared with true and false separately, so that a request without "on" leaves the LIVE as
    // it is.
    if (asked.on === true) room.begin()
    if (asked.on === false) room.end()
    if (asked.viewers !== undefined) room.viewers = askedWhole(asked, 'viewers', 0, 100_000_000)
    if (asked.hideChat !== undefined) room.mood.hideChat = asked.hideChat === true
    if (asked.stuckCount !== undefined) room.mood.stuckCount = asked.stuckCount === true
    if (asked.join) room.add('arrival', askedWords(asked, 'join', NAME))
    if (asked.endStreaks) room.endStreaks()
    if (asked.signOut) room.signedIn.clear()
    if (asked.reload) room.edition += 1
    // Called once after all the fields, so that one request with several changes is announced
    // together, even if nothing was asked for.
    room.changed()
    return { live: room.live, viewers: room.viewers, muted: [...room.muted] }
  },

  /** Viewers of all platforms write one of these lines each, in no order. */
  crowd(asked, scene) {
    // Empty pieces are dropped: "hi | | yes" leaves two choices. If none is left, the request is
    // refused, as randomInt could not draw from an empty list.
    const choices = askedText(asked, 'lines', 500)
      .split('|')
      .map((line) => line.trim())
      .filter(Boolean)
    if (choices.length === 0) throw new Refusal(400, 'Write what they say, such as "!vote 1 | !vote 2".')
    const count = askedWhole({ count: 40, ...asked }, 'count', 1, MOST_WRITERS)
    const first = askedWhole({ first: 1, ...asked }, 'first', 1, MOST_ENTRIES)
    // Platforms take turns by index, while the line is drawn at random. The numbering starts at
    // first, so a second crowd of 40 with first 41 brings Viewer 41 to Viewer 80 and not the same
    // people again.
    for (let index = 0; index < count; index += 1) {
      viewerWrites(scene, {
        platform: PLATFORMS[index % PLATFORMS.length]!,
        name: `Viewer ${first + index}`,
        text: choices[randomInt(choices.length)]!,
      })
    }
    return { wrote: count }
  },

  /** Opens a game that viewers can join from chat. */
  arcade(asked, { feeds }) {
    const games = Object.keys(ARCADE_GAMES) as (keyof typeof ARCADE_GAMES)[]
    // The choice is limited to the keys of ARCADE_GAMES, which is why the lookup of the command
    // below finds an entry.
    const game = askedChoice({ game: 'pointdrop', ...asked }, 'game', games)
    const seconds = askedWhole({ seconds: 30, ...asked }, 'seconds', 1, 600)
    return { round: openArcade(feeds, game, seconds).id, command: ARCADE_GAMES[game].command }
  },

  redeem(asked, scene) {
    const redemption = redeem(scene, {
      platform: askedChoice(asked, 'platform', ['twitch', 'kick']),
      reward: askedWords(asked, 'reward', 80, 'Name the reward.'),
      name: askedWords(asked, 'name', 60, 'Say who redeems it.'),
      text: askedText({ text: '', ...asked }, 'text', 200),
    })
    return { id: redemption.seq }
  },

  enter(asked, { feeds }) {
    if (!feeds.round) throw new Refusal(400, 'Open a giveaway first.')
    const already = feeds.round.entries.length
    // Numbering goes on from the entries already there: with 5 entries and count 3 the names are
    // Viewer 6, 7 and 8. Without a name, count has no default and must be sent.
    const names = asked.name
      ? [askedWords(asked, 'name', NAME)]
      : Array.from(
          { length: askedWhole(asked, 'count', 1, MOST_ENTRIES) },
          (_, index) => `Viewer ${already + index + 1}`,
        )
    // The filter does the entering as well as the counting: names for which enter returns
    // something falsy are not counted.
    return { entered: names.filter((name) => enter(feeds.round, entrantOf('twitch', name))).length }
  },

  /** Somebody wins a public free entry. The service draws, and says so for a few seconds. */
  raffle(asked, { creator, feeds }) {
    const entrants = asked.name ? [askedWords(asked, 'name', NAME)] : []
    // Fills up to eight entrants. A named one stands first and is followed by Visitor 2 to Visitor
    // 8; without a name the list runs from Visitor 1.
    while (entrants.length < FREE_ENTRANTS) entrants.push(`Visitor ${entrants.length + 1}`)
    const reveal: FreeGiveawayReveal = {
      id: randomUUID(),
      winner: entrants[asked.name ? 0 : randomInt(FREE_ENTRANTS)]!,
      entrants,
      eligibleCount: entrants.length,
      createdAt: Date.now(),
      celebration: true,
      prizeName: askedText({ prize: 'A sticker', ...asked }, 'prize', 160),
    }
    setField(creator, feeds, 'alerts.freeEntryReveals', [reveal])
    return { winner: reveal.winner }
  },

  claim(_asked, scene) {
    // The latest draw counts, so after a redraw the new winner answers and not the earlier one.
    const winner = scene.feeds.round?.draws.at(-1)?.winner
    if (!winner) throw new Refusal(400, 'Nobody has been drawn yet.')
    // The key starts with the platform and a colon, so the winner writes on the platform they
    // entered from.
    const platform = winner.key.split(':')[0] as Platform
    return { message: viewerWrites(scene, { platform, name: winner.name, text: 'I am here!' }) }
  },
}
