const emoji: Readonly<Record<string, string>> = {
  heart: '❤️',
  smile: '😊',
  happy: '😄',
  sad: '😢',
  cry: '😭',
  laugh: '😂',
  laughwithtears: '😂',
  angry: '😠',
  surprised: '😮',
  loveface: '😍',
  cool: '😎',
  wink: '😉',
  blush: '😊',
  wow: '😲',
}

/** TikTok writes some emoji as a word in brackets; brackets around any other word stay. */
export function tikTokTextEmoji(message: string | undefined): string {
  return (message ?? '').replace(/\[([A-Za-z]+)\]/g, (written, word: string) => {
    const name = word.toLowerCase()
    return Object.hasOwn(emoji, name) ? emoji[name]! : written
  })
}
