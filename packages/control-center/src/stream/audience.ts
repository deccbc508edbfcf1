import { createHash, randomUUID } from 'node:crypto'
import { addLine } from '../chat-feed.ts'
import type { ChatMessage, ChatRole, Platform, PointDropEntry } from '../contract.ts'
import { type Creator, loginOf } from '../creator.ts'
import type { Service } from '../service.ts'
import { joinArcade } from './arcade-round.ts'
import { addAlert, type Feeds } from './feeds.ts'
import { claim, type Entrant, enterByChat } from './giveaway-round.ts'
import { alertOf, type StreamEvent } from './stream-events.ts'

/** Where something happens: a creator's streams, as this service sees them. */
export interface Scene {
  service: Service
  creator: Creator
  feeds: Feeds
}

interface ViewerLine {
  platform: Platform
  name: string
  text: string
  roles?: ChatRole[]
}

const ME = '/me '

/** A viewer's account on a platform. The same name is always the same account. */
export function accountId(platform: Platform, name: string): string {
  const hash = createHash('sha256')
    .update(`${platform}:${loginOf(name)}`)
    .digest()
  if (platform === 'youtube') return `UC${hash.subarray(0, 16).toString('base64url')}`
  return String(hash.readUIntBE(0, 5))
}

export const entrantOf = (platform: Platform, name: string): Entrant => ({
  key: `${platform}:${platform === 'tiktok' ? loginOf(name) : accountId(platform, name)}`,
  name,
})

/** A viewer writes a line, which may enter a giveaway, claim a win or use a command. */
export function viewerWrites(scene: Scene, line: ViewerLine): ChatMessage {
  const { creator, feeds } = scene
  const acting = line.platform === 'twitch' && line.text.startsWith(ME)
  const written = acting ? line.text.slice(ME.length) : line.text
  const viewer = entrantOf(line.platform, line.name)
  // What is written on TikTok only reaches this service through the assistant.
  const round = line.platform === 'tiktok' ? undefined : feeds.round
  const claimed = claim(round, viewer)
  const entered = !claimed && enterByChat(round, viewer, written)
  const command = commandOf(creator, written)
  const playing = joinArcade(feeds, viewer, written)
  const dropped = line.platform !== 'tiktok' && enterDrop(scene, viewer, written) !== undefined
  const message = append(scene, line.platform, {
    authorId: accountId(line.platform, line.name),
    authorName: line.name,
    authorUsername: loginOf(line.name),
    ...(line.platform === 'kick' && { channelSlug: loginOf(line.name) }),
    roles: line.roles ?? [],
    message: written,
    ...shortened(written, creator.profile.chatMaxLength),
    ...(acting && { action: true }),
    ...((command || dropped || playing) && { automationCommand: true }),
    ...(entered && { giveawayEntry: true }),
    ...(claimed && { giveawayClaim: true, giveawayWinner: claimed.winner.name }),
  })
  if (line.platform === 'tiktok') feeds.room.add('chat', line.name, written)
  const reply = command && creator.replies[command].response
  if (reply) creatorWrites(scene, line.platform, reply, message)
  return message
}

/** What is read aloud of a line that is longer than the creator wants to hear. */
function shortened(text: string, most: number): Pick<ChatMessage, 'speechText' | 'messageShortened'> {
  return text.length > most ? { speechText: text.slice(0, most), messageShortened: true } : {}
}

/** A line that the service sends in the creator's own name. */
export function creatorWrites(scene: Scene, platform: Platform, text: string, answered?: ChatMessage): ChatMessage {
  const link = scene.creator.links[platform]
  return append(scene, platform, {
    authorId: link?.channelId ?? accountId(platform, scene.creator.name),
    authorName: link?.displayName ?? scene.creator.name,
    authorUsername: link?.login ?? loginOf(scene.creator.name),
    roles: ['broadcaster'],
    message: text,
    ...(answered && {
      reply: { messageId: answered.id, authorName: answered.authorName, message: answered.message },
    }),
  })
}

function append(
  { service, feeds }: Scene,
  platform: Platform,
  line: Omit<ChatMessage, 'id' | 'publishedAt'>,
): ChatMessage {
  const message = { id: randomUUID(), ...line, publishedAt: new Date().toISOString() }
  addLine(feeds.chat[platform], service.numbers.next(), message)
  return message
}

function commandOf({ replies }: Creator, text: string): keyof Creator['replies'] | undefined {
  const word = text.trim().toLowerCase()
  return (['sponsors', 'charity'] as const).find((command) => word === `!${replies[command].name.toLowerCase()}`)
}

/** What became of a line that uses the command of the current points drop; nothing for any other line. */
export function enterDrop({ creator, feeds }: Scene, viewer: Entrant, text: string) {
  const drop = creator.set.alerts?.pointDropEntry as PointDropEntry | undefined
  if (!drop || text.trim().toLowerCase() !== String(drop.command).toLowerCase()) return undefined
  if (!creator.modules.find(({ id }) => id === 'pointgames')?.enabled) return 'games-disabled'
  if (drop.closesAt <= Date.now()) return 'entry-closed'
  if (feeds.dropEntrants.has(viewer.key)) return 'drop-already-entered'
  feeds.dropEntrants.add(viewer.key)
  return 'drop-entered'
}

/** Lets something happen on the stream, as the platform or the shop would report it. */
export function stir({ service, feeds }: Scene, event: StreamEvent): number {
  const id = service.numbers.next()
  addAlert(feeds, alertOf(event, id))
  if (event.kind === 'follow' && event.platform === 'twitch') feeds.followers.add(accountId('twitch', event.name))
  return id
}
