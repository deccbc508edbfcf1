/*
 * Handlers that change one creator's account: pairing of computers, platform links, streams,
 * messages, team speech, modules and single settings by path. Fields asked for are mostly read
 * through the asked helpers, the creator or the feeds are changed in place, and a small object
 * goes back for the dispatcher to merge into its answer. A platform's stream is replaced, not
 * edited: changeStream builds the next one from the old, and the platform action stores it after
 * comparing the two.
 */
import { randomUUID } from 'node:crypto'
import { switchModule } from '../api/modules.ts'
import { askedChoice, askedFlag, askedText, askedWhole, askedWords } from '../asked.ts'
import { MODULE_IDS, PLATFORMS, type UnknownRecord } from '../contract.ts'
import { newLink } from '../creator.ts'
import { addMessage } from '../messages.ts'
import { Refusal } from '../refusal.ts'
import { setField } from '../set-fields.ts'
import { newStream, type Stream } from '../stream/feeds.ts'
import { pauseSpeech, skipSpeech } from '../stream/team.ts'
import type { HandAction } from './hand.ts'

/**
 * Ending keeps the whole stream and adds endedAt. Going live starts from newStream, so of the old
 * stream just title and category survive, and the new id is the last 11 characters of a UUID,
 * which contain no hyphen.
 */
function afterLiveChange(stream: Stream, live: boolean): Stream {
  const now = new Date().toISOString()
  if (!live) return { ...stream, live, endedAt: now }
  const { title, category } = stream
  return { ...newStream(), title, category, live, streamId: randomUUID().slice(-11), startedAt: now, viewers: 12 }
}

function changeStream(asked: UnknownRecord, stream: Stream): Stream {
  const live = asked.live === undefined ? stream.live : askedFlag(asked, 'live')
  // Asking a live stream to be live again keeps its id and start time, because the stream is
  // rebuilt only when live differs. The asked fields come last to win over the fresh values: going
  // live with viewers 500 gives 500, not 12.
  return {
    ...(live === stream.live ? stream : afterLiveChange(stream, live)),
    ...(asked.viewers !== undefined && { viewers: askedWhole(asked, 'viewers', 0, 10_000_000) }),
    ...(asked.title !== undefined && { title: askedText(asked, 'title', 200) }),
    ...(asked.chat !== undefined && { chat: askedChoice(asked, 'chat', ['open', 'ended', 'unavailable']) }),
  }
}

/** What changes a creator's account, connections and settings. */
export const accountActions: Record<string, HandAction> = {
  pair(asked, { creator }, { pairing }) {
    if (asked.approve !== true) return { ...pairing.newCode(creator) }
    const waiting = pairing.waitingRequest()
    if (!waiting) throw new Refusal(400, 'No computer is waiting for an approval.')
    pairing.approve(waiting, creator)
    return { id: waiting }
  },

  revoke: (asked, { creator }, { pairing }) => ({
    removed: pairing.removeDevices(creator, asked.device === undefined ? undefined : askedWords(asked, 'device', 100)),
  }),

  platform(asked, { creator, feeds }) {
    const platform = askedChoice(asked, 'platform', PLATFORMS)
    const authorization = askedChoice(asked, 'authorization', ['ready', 'revoked', undefined])
    if (asked.linked === false) delete creator.links[platform]
    // "ready" makes a link even over an existing one, while linked: true does so only if there is
    // none, so repeating it changes nothing. The deletion above comes first, so linked: false with
    // "ready" starts without an old link.
    const granted = authorization === 'ready' || (asked.linked === true && !creator.links[platform])
    if (granted) creator.links[platform] = newLink(platform, creator.name, creator.links[platform])
    const link = creator.links[platform]
    if (authorization === 'revoked' && link) link.revoked = true
    // TikTok stops here, since its LIVE is kept in feeds.room and not among feeds.streams.
    if (platform === 'tiktok') return { link: link ?? null }
    const stream = changeStream(asked, feeds.streams[platform])
    // These two open a new chat with each stream.
    const chatOpens = stream.live && !feeds.streams[platform].live && (platform === 'youtube' || platform === 'rumble')
    if (chatOpens) feeds.chat[platform].lines = []
    // Stored last: chatOpens has to compare with the old live value to notice a start.
    feeds.streams[platform] = stream
    return { link: link ?? null, stream }
  },

  message(asked, { creator }) {
    // A message with neither title nor body empties the creator's list instead of adding to it.
    if (!asked.title && !asked.body) {
      creator.messages = []
      return {}
    }
    const message = addMessage(creator, {
      title: askedWords(asked, 'title', 80),
      body: askedWords(asked, 'body', 400),
      tone: askedChoice({ tone: 'info', ...asked }, 'tone', ['info', 'warning']),
      action: askedChoice({ action: '', ...asked }, 'action', ['', 'connections', 'account']),
    })
    return { id: message.id }
  },

  team(asked, scene) {
    if (asked.skip === true) skipSpeech(scene)
    if (asked.pauseMinutes !== undefined) pauseSpeech(scene, askedWhole(asked, 'pauseMinutes', 0, 6))
    return { teamControl: scene.creator.teamControl }
  },

  module(asked, { creator }) {
    switchModule(creator, askedChoice(asked, 'id', MODULE_IDS), askedFlag(asked, 'enabled'))
    return {}
  },

  set(asked, { creator, feeds }) {
    setField(creator, feeds, askedWords(asked, 'path', 1000), asked.value)
    return {}
  },
}
