/** Whoever can't or mustn't be named. */
export const unnamedViewer = 'A viewer'

/** Who wrote a message, as its platform tells. */
export interface Sender {
  authorName: string
  /** The account's name, which is unique; the shown name may not be. */
  authorUsername?: string
  /** On lines from the TikTok page, which has handles: without one, the name is whatever the viewer calls themselves. */
  source?: 'direct-tiktok'
  authorHandle?: string
}

/** How the names in a creator's lists are compared with senders. */
export function senderKey(name: string): string {
  return name.trim().replace(/^@/, '').toLowerCase()
}

/** Whether a creator's list names this sender. Entries that aren't names count for nothing. */
export function isSenderIn(names: unknown, { authorName, authorUsername, source, authorHandle = '' }: Sender): boolean {
  const sender = senderKey(source === 'direct-tiktok' ? authorHandle : authorUsername || authorName)
  if (!sender || !Array.isArray(names)) return false
  return names.some((name) => typeof name === 'string' && senderKey(name) === sender)
}

/** Whether the creator wrote it themselves: they aren't judged, greeted or answered. */
export function isFromCreator({ roles, fromCreator }: { roles?: readonly string[]; fromCreator?: boolean }): boolean {
  if (fromCreator) return true
  return Array.isArray(roles) && (roles.includes('broadcaster') || roles.includes('owner'))
}
