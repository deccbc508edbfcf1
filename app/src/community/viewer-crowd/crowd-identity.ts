import { type TavrinCharacter, tavrinCharacters } from '@qiv/events/crowd/tavrin-looks'
import { label, upright } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { ChatLine } from '../../chat/chat-readers/chat-message.ts'
import { chatViewer, type WrittenBy } from '../../chat/chat-readers/chat-viewer.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import { creatorTavrinKey } from './remembered-looks.ts'

export type CrowdLine = WrittenBy & Pick<ChatLine, 'id' | 'identityVerified' | 'roles' | 'message'>

const SEEN_ON_TIKTOK = 'tiktok-observed:'
const LONGEST_NAME = 100

export const accountKey = (platform: PlatformId, authorId: string) => `${platform}:${authorId}`

/** Who wrote a line. Empty when that can't be told from others. */
export function viewerKey({ source, identityVerified, platform, authorId, authorName, roles }: CrowdLine): string {
  if (source === 'direct-tiktok' && identityVerified !== true) {
    const name = authorName.normalize('NFC').trim()
    return name && SEEN_ON_TIKTOK + name
  }
  if (roles?.includes('broadcaster')) return creatorTavrinKey
  return authorId ? accountKey(platform, authorId) : ''
}

export function isFrom(platform: PlatformId, key: string): boolean {
  return key.startsWith(`${platform}:`) || (platform === 'tiktok' && key.startsWith(SEEN_ON_TIKTOK))
}

/** Who wrote a line, under the name that their character bears. */
export function crowdViewer(line: CrowdLine): Viewer {
  const name = label(upright(line.authorDisplayName || line.authorName), Infinity)
  return { ...chatViewer(line), name: Array.from(name).slice(0, LONGEST_NAME).join('') || 'Viewer' }
}

/** Birds and dogs are found, not handed out: the macaw by its name alone, the dog also by luck. */
export const tavrinDefaultCharacters = tavrinCharacters.filter((id) => id !== 'macaw' && id !== 'dog')
const LUCK = 40

function hashOf(key: string, factor: number): number {
  let hash = 0
  for (let place = 0; place < key.length; place += 1) hash = (Math.imul(hash, factor) + key.charCodeAt(place)) | 0
  return Math.abs(hash)
}

/** The design of somebody who has chosen none: the same one every time. */
export function tavrinDefaultFor(key: string): TavrinCharacter {
  if (hashOf(key, 131) % LUCK === 7) return 'dog'
  return tavrinDefaultCharacters[hashOf(key, 31) % tavrinDefaultCharacters.length]!
}
