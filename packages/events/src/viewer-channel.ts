/** What a chat line says of its author, as far as an address can be built from it. */
export interface ChannelOwner {
  platform: string
  authorId?: string
  authorUsername?: string
  channelSlug?: string
}

/** The channel page of a chat line's author, or nothing where the platform's own data don't name it beyond doubt. */
export function viewerChannelUrl(owner: ChannelOwner): string | null {
  const username = (owner.authorUsername ?? '').trim()
  const slug = (owner.channelSlug ?? '').trim()
  const authorId = owner.authorId ?? ''
  switch (owner.platform.toLowerCase()) {
    case 'youtube':
      return /^UC[A-Za-z0-9_-]{22}$/.test(authorId) ? `https://www.youtube.com/channel/${authorId}` : null
    case 'twitch':
      return /^[A-Za-z0-9_]{1,25}$/.test(username) ? `https://www.twitch.tv/${username}` : null
    case 'kick':
      return /^[A-Za-z0-9_-]{1,100}$/.test(slug) ? `https://kick.com/${slug}` : null
    case 'tiktok':
      return /^[A-Za-z0-9_.]{1,24}$/.test(username) ? `https://www.tiktok.com/@${username}` : null
    default:
      return null
  }
}
