/*
 * Reports on the creator's streams and answers the calls for clips and shout-outs. The reports are
 * put together from the creator's links and the feeds that come with the caller; `observe` serves
 * both the list of platforms and the final YouTube report. A shout-out checks its input first and
 * then adds alerts to the feeds.
 */
import { randomUUID } from 'node:crypto'
import { askedChoice, askedText } from '../asked.ts'
import { type FinalObservation, type ObservedPlatform, PLATFORM_NAMES, type StreamObservation } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'
import type { Scene } from '../stream/audience.ts'
import { addAlert, type Feeds, type Stream } from '../stream/feeds.ts'

const OBSERVED = ['twitch', 'kick', 'youtube', 'rumble'] as const
/**
 * The hand cuts a UUID to 11 characters for a stream's ID, and such a value, eight hex digits, a
 * hyphen and two more digits, fits this pattern.
 */
const VIDEO_ID = /^[\w-]{11}$/
const HANDLE = /^[a-z0-9_-]{1,25}$/

function observe(platform: ObservedPlatform, creator: Creator, stream: Stream): StreamObservation {
  const link = creator.links[platform]
  const checkedAt = new Date().toISOString()
  // Without a working link the state of the stream stays hidden: even a live one reads as
  // unavailable, not as offline.
  if (!link || link.revoked) return { platform, status: 'unavailable', checkedAt }
  // Spreading a falsy value adds nothing, so an unset field is absent from the answer instead of
  // empty. `viewers` appears only while live, `endedAt` only when offline.
  return {
    platform,
    status: stream.live ? 'live' : 'offline',
    checkedAt,
    title: stream.title,
    category: stream.category,
    ...(stream.streamId && { streamId: stream.streamId }),
    ...(stream.startedAt && { startedAt: stream.startedAt }),
    ...(stream.live ? { viewers: stream.viewers } : stream.endedAt && { endedAt: stream.endedAt }),
  }
}

/** What became of a YouTube stream that has ended. */
function finalOf(videoId: string, creator: Creator, { streams, chat }: Feeds): FinalObservation {
  const observed = observe('youtube', creator, streams.youtube)
  // Only the stream that the YouTube feed holds now can be reported. Once another has taken its
  // place, the older ID gets an unavailable status and zeros.
  const known = streams.youtube.streamId === videoId
  const { viewers } = streams.youtube
  return {
    ...(known ? observed : { platform: 'youtube', status: 'unavailable', checkedAt: observed.checkedAt }),
    videoStatistics: known
      ? { views: viewers, likes: 0, comments: chat.youtube.lines.length }
      : { views: 0, likes: 0, comments: 0 },
  }
}

/** Presents another channel on the stream, with a row for each platform. */
function presentChannel({ service, feeds }: Scene, platform: 'twitch' | 'kick', handle: string): void {
  const name = PLATFORM_NAMES[platform]
  const page = platform === 'twitch' ? `https://www.twitch.tv/${handle}` : `https://kick.com/${handle}`
  addAlert(feeds, {
    id: service.numbers.next(),
    platform: name,
    eventType: 'Creator Shoutout',
    title: `Go and see ${handle}.`,
    message: `Find their ${name} channel link in chat.`,
    createdAt: new Date().toISOString(),
    senderName: handle,
    senderUsername: handle,
    channelUrl: page,
  })
}

export function streamAnswers(
  service: Service,
): Answers<'stream-observations' | 'rumble/insights' | 'clip/twitch' | 'shoutout'> {
  return {
    'stream-observations'(asked, { creator, feeds }) {
      // Only a missing field asks for the list. An empty string goes on to the pattern below and
      // is refused.
      if (asked.finalYouTubeVideoId === undefined) {
        return { observations: OBSERVED.map((platform) => observe(platform, creator, feeds.streams[platform])) }
      }
      const videoId = askedText(asked, 'finalYouTubeVideoId', 11)
      if (!VIDEO_ID.test(videoId)) throw new Refusal(400, 'That YouTube video is unknown.')
      return { finalYouTube: finalOf(videoId, creator, feeds) }
    },

    'rumble/insights': (_asked, { creator, feeds }) => {
      const { live, viewers } = feeds.streams.rumble
      // An unlinked account or an offline stream gives an empty list, not a refusal.
      const streams = creator.links.rumble && live ? [{ live, viewerCount: viewers }] : []
      return { insights: { sampledAt: new Date().toISOString(), streams } }
    },

    'clip/twitch'(asked, { creator, feeds }) {
      // Called for its check alone. The default lets the title be missing, but one that is given
      // must be text of at most 100 characters.
      askedText({ title: '', ...asked }, 'title', 100)
      if (!creator.links.twitch || !feeds.streams.twitch.live) {
        throw new Refusal(409, 'Start your Twitch stream before making a clip.')
      }
      const clip = `https://clips.twitch.tv/${randomUUID().replaceAll('-', '')}`
      const discordNote = creator.discordConfigured ? 'The clip was also shared on Discord.' : undefined
      return { chatPosted: true, url: clip, editUrl: `${clip}/edit`, ...(discordNote && { discordNote }) }
    },

    shoutout(asked, caller) {
      const handle = askedText(asked, 'handle', 25)
      // Having undefined among the choices makes the platform optional; without it, both linked
      // platforms are taken.
      const wanted = askedChoice(asked, 'platform', ['twitch', 'kick', undefined])
      const platforms = (['twitch', 'kick'] as const).filter(
        (platform) => caller.creator.links[platform] && (!wanted || wanted === platform),
      )
      // Capitals don't match, so "Ada" is refused where "ada" passes. Both checks come before the
      // loop, so a refusal leaves no alert behind.
      if (!HANDLE.test(handle) || platforms.length === 0) throw new Refusal(409, 'No channel with that name was found.')
      for (const platform of platforms) presentChannel({ service, ...caller }, platform, handle)
      return { message: `${handle} got a shout-out.` }
    },
  }
}
