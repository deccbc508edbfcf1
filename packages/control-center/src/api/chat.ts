/*
 * Lets readers follow the chats of the platforms, and lets the creator write, moderate and fill in
 * command replies. Each platform has one feed in `feeds.chat`, where a reader is given a starting
 * position, holds the feed while it polls and gets the lines and removals after its page token.
 * Polling and writing first ask whether the platform's chat can be used, and refuse in words and
 * status codes that tell the asker what to do. Removals go into the same feed as numbered entries,
 * so readers learn of them on their next poll, and removing a person also takes them out of the
 * running giveaway and arcade round.
 */
import { askedChoice, askedFlag, askedText, askedWords } from '../asked.ts'
import { addRemoval, holdReader, pageAfter, startReader, stopReader } from '../chat-feed.ts'
import {
  type ChatPage,
  type ChatRemoval,
  type ObservedPlatform,
  PLATFORM_NAMES,
  PLATFORMS,
  type Platform,
  type UnknownRecord,
} from '../contract.ts'
import { Refusal } from '../refusal.ts'
import { type Answers, type Caller, newSecret, type Service } from '../service.ts'
import { creatorWrites, type Scene } from '../stream/audience.ts'
import type { Stream } from '../stream/feeds.ts'
import { remove } from '../stream/giveaway-round.ts'

const READER_ID = 200
const RESPONDING = ['twitch', 'kick', 'youtube'] as const
const YOUTUBE_INTERVAL = 2000

/** Accounts that the service would know as bots. */
const BOTS = ['qiv_helper_bot', 'song_request_bot']

type ReaderPath = `chat/${'twitch' | 'kick'}/start` | `chat/${ObservedPlatform}/poll` | `chat/${Platform}/stop`
type ChatPath =
  'chat/respond' | 'GET chat/original' | 'chat-follower' | 'chat-bots' | 'moderation/action' | 'chat-commands/fill'

/**
 * Returns `never`: it throws in each case, so the code after a call runs only if the call was not
 * made.
 */
function conflict(sentence: string, more?: Refusal['more']): never {
  throw new Refusal(409, sentence, more)
}

/** Why the platform has no chat to read now, in the words by which the reader knows what to do. */
export function whyUnread(
  { creator, feeds }: Pick<Caller, 'creator' | 'feeds'>,
  platform: ObservedPlatform,
): Refusal | undefined {
  const name = PLATFORM_NAMES[platform]
  const link = creator.links[platform]
  // A missing or revoked link comes first and gives 401, which reconnecting mends. A connected
  // platform that has nothing to read gives 409 instead. An unconnected YouTube account that isn't
  // live therefore gets the 401.
  if (!link || link.revoked) return new Refusal(401, `${name} authorization was revoked. Reconnect ${name}.`)
  const sentence = silence(platform, feeds.streams[platform])
  return sentence ? new Refusal(409, sentence) : undefined
}

/**
 * Throws what `whyUnread` returns, for answers that can't go on without a chat.
 */
function requireChat(caller: Caller, platform: ObservedPlatform): void {
  const refusal = whyUnread(caller, platform)
  if (refusal) throw refusal
}

function silence(platform: ObservedPlatform, { live, chat }: Stream): string | undefined {
  if (platform === 'rumble') return live ? undefined : 'Rumble is not live.'
  // Twitch and Kick chats can be read whether or not the creator is live.
  if (platform !== 'youtube') return undefined
  // Has to come before the check for being live, or a chat that ended with its stream would be
  // reported as a stream that was never found.
  if (chat === 'ended') return 'YouTube live chat has ended.'
  if (!live) return 'No active YouTube livestream was found.'
  return chat === 'unavailable' ? 'YouTube live chat is not available for this stream.' : undefined
}

export function chatAnswers(service: Service): Answers<ReaderPath | ChatPath> {
  const readerOf = (asked: UnknownRecord) => askedWords(asked, 'readerId', READER_ID)

  const start =
    (platform: Platform) =>
    (asked: UnknownRecord, { feeds }: Caller) => {
      // The reader starts at the latest number given out, so it gets what comes from now on and no
      // older lines.
      startReader(feeds.chat[platform], readerOf(asked), service.numbers.last())
      return {}
    }

  const stop =
    (platform: Platform) =>
    (asked: UnknownRecord, { feeds }: Caller) => {
      stopReader(feeds.chat[platform], readerOf(asked))
      return {}
    }

  const poll =
    (platform: ObservedPlatform) =>
    (asked: UnknownRecord, caller: Caller): ChatPage => {
      const { creator, feeds } = caller
      const feed = feeds.chat[platform]
      const reader = readerOf(asked)
      const token = askedText(asked, 'pageToken', 500)
      // Whoever asks before the stream gets its chat from the first line.
      if (!feed.starts.has(reader)) startReader(feed, reader, service.numbers.last())
      requireChat(caller, platform)
      // Holding the feed depends on the time of the poll, and a reader that can't have it is
      // refused before any page is read.
      if (!holdReader(feed, reader, Date.now()))
        conflict(`${PLATFORM_NAMES[platform]} chat is active on another reader.`)
      const page = pageAfter(feed, reader, token, service.numbers.last())
      // `readBefore` and the polling interval are left out where they don't apply, rather than
      // sent as 0 or undefined.
      return {
        messages: page.messages,
        moderationEvents: page.removals,
        nextPageToken: page.token,
        profile: creator.profile,
        ...(platform === 'youtube' && { pollingIntervalMillis: YOUTUBE_INTERVAL }),
        teamControl: creator.teamControl,
        serverInstanceId: service.instanceId,
        gapVersion: feed.gapVersion,
        ...(feed.readBefore > 0 && { readBefore: feed.readBefore }),
      }
    }

  return {
    'chat/twitch/start': start('twitch'),
    'chat/kick/start': start('kick'),
    'chat/twitch/poll': poll('twitch'),
    'chat/kick/poll': poll('kick'),
    'chat/youtube/poll': poll('youtube'),
    'chat/rumble/poll': poll('rumble'),
    'chat/twitch/stop': stop('twitch'),
    'chat/kick/stop': stop('kick'),
    'chat/youtube/stop': stop('youtube'),
    'chat/rumble/stop': stop('rumble'),
    'chat/tiktok/stop': stop('tiktok'),

    'chat/respond'(asked, caller) {
      // Rumble is not in `RESPONDING`, so it is caught before the choice is checked; that way the
      // asker reads why it can't write there.
      if (asked.platform === 'rumble') conflict('Rumble chat is read-only.')
      const platform = askedChoice(asked, 'platform', RESPONDING)
      const text = askedWords(asked, 'message', 500, 'Write a message of up to 500 characters.')
      const answered = askedText(asked, 'replyToMessageId', 200)
      // Stands before `requireChat` so that the sentence speaks of sending; the general check
      // would only say that no livestream was found.
      if (platform === 'youtube' && !caller.feeds.streams.youtube.live) {
        conflict('Start a public YouTube stream before sending chat.')
      }
      requireChat(caller, platform)
      // If the feed no longer holds the line that is being answered, `line` is undefined and the
      // message is still written, without it.
      const line = caller.feeds.chat[platform].lines.find(({ entry }) => entry.id === answered)?.entry
      return { sent: true, messageId: creatorWrites({ service, ...caller }, platform, text, line).id }
    },

    'GET chat/original'(asked, { creator }) {
      const platform = askedChoice(asked, 'platform', [...RESPONDING, 'tiktok'])
      // TikTok is answered before the links are looked at, so it needs no connected account.
      if (platform === 'tiktok') return { detail: 'Open your live stream on TikTok to see its chat.' }
      const link = creator.links[platform]
      if (!link) return { detail: `Connect ${PLATFORM_NAMES[platform]} first.` }
      const addresses = {
        twitch: `https://www.twitch.tv/popout/${link.login}/chat?popout=`,
        kick: `https://kick.com/${link.login}`,
        youtube: `https://www.youtube.com/channel/${link.channelId}/live`,
      }
      return { url: addresses[platform], detail: `${PLATFORM_NAMES[platform]} chat opened in your browser.` }
    },

    'chat-follower': (asked, { creator, feeds }) => ({
      follower: creator.links.twitch ? feeds.followers.has(askedText(asked, 'authorId', 30)) : null,
    }),

    'chat-bots': () => ({ accounts: BOTS }),

    'moderation/action'(asked, caller) {
      const platform = askedChoice(asked, 'platform', PLATFORMS)
      const action = askedChoice(asked, 'action', ['warn', 'delete', 'timeout', 'ban'])
      const messageId = askedText(asked, 'messageId', 200)
      const authorId = askedText(asked, 'authorId', 200)
      const name = askedText(asked, 'authorName', 100) || 'The viewer'
      // The reason and the manual flag are checked for their form, but change nothing in what
      // follows.
      askedText(asked, 'reason', 200)
      askedFlag(asked, 'manual')
      if (platform === 'rumble' || platform === 'tiktok') {
        return { acted: false, message: `${PLATFORM_NAMES[platform]} can't be moderated from here.` }
      }
      // A warning leaves the chat as it is, so it needs neither a message nor an author.
      if (action === 'warn') return { acted: true, message: `${name} was warned.` }
      const target =
        action === 'delete'
          ? ({ kind: 'message', messageId } as const)
          : ({ kind: 'user', authorId, authorName: name, forGood: action === 'ban' } as const)
      // Deleting needs the message's id, a timeout or ban the author's. A timeout that names only
      // a message ends here, and so does a deletion that names only an author.
      if (!(messageId && action === 'delete') && !(authorId && action !== 'delete')) {
        return { acted: false, message: 'The platform did not say who wrote that, so nothing was done.' }
      }
      const moderation = removeFromChat({ service, ...caller }, platform, target)
      const done = { delete: 'The message was deleted.', timeout: `${name} was timed out.`, ban: `${name} was banned.` }
      return { acted: true, message: done[action], moderation }
    },

    'chat-commands/fill'(asked, { creator }) {
      const command = askedChoice(asked, 'command', ['sponsors', 'charity'])
      const response = askedWords(asked, 'response', 500, 'Write a reply of up to 500 characters.')
      const previous = askedText(asked, 'previous', 500)
      const replace = askedFlag(asked, 'replaceCustom')
      const kept = creator.replies[command]
      // A renamed command is refused even with `replaceCustom`, because the reply would be saved
      // under a name that the creator gave up.
      if (kept.name !== command) conflict(`You renamed !${command} to !${kept.name}.`, { code: 'renamed' })
      // Only a reply that the creator wrote is protected. If it reads "A" and the asker sends "B"
      // as `previous`, the request is refused and "A" is returned; with "A" as `previous`, or with
      // `replaceCustom`, it is overwritten.
      if (kept.response && !kept.filled && kept.response !== previous && !replace) {
        conflict(`!${command} has a reply of your own.`, { code: 'custom_reply', current: kept.response })
      }
      // `filled` marks the text as one that was filled in, so the next call may replace it without
      // asking.
      creator.replies[command] = { name: command, response, filled: true }
      service.keep()
      return { message: `!${command} now answers with this text.`, response }
    },
  }
}

type Target =
  | { kind: 'message'; messageId: string }
  | { kind: 'user'; authorId: string; authorName: string; forGood: boolean }
  | { kind: 'clear' }

/** Takes lines out of a chat, as the platform reports it. */
export function removeFromChat({ service, feeds }: Scene, platform: Platform, target: Target): ChatRemoval {
  // The target's fields are spread into the removal, so its `kind` tells readers whether a
  // message, a person or the whole chat goes.
  const removal: ChatRemoval = { id: newSecret(), platform, occurredAt: new Date().toISOString(), ...target }
  addRemoval(feeds.chat[platform], service.numbers.next(), removal)
  // Timeouts and bans both come here. The account is written as platform and author id, for
  // example `twitch:123`, and has to match the form in which entrants are stored. Taking out a
  // message or clearing the chat leaves entrants alone.
  if (target.kind === 'user') {
    const account = `${platform}:${target.authorId}`
    remove(feeds.round, account)
    feeds.arcade?.entrants.delete(account)
  }
  return removal
}
