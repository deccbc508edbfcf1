/** The hosted page has switches of its own for the chat readers. During a session this window holds them. */

const NOTICE = 'qivDesktopReaderNotice'
const toggles = ['chatReaderToggle', 'twitchReaderToggle', 'kickReaderToggle', 'tiktokReaderToggle']

function hideToggles(hidden: boolean, staying: readonly string[]): void {
  for (const id of toggles) {
    const toggle = document.getElementById(id)
    if (toggle) toggle.style.display = hidden && !staying.includes(id) ? 'none' : ''
  }
}

/**
 * Says in the switches' place what runs. Without a sentence they come back. The page itself may read the chats that
 * somebody else reads, and only its own switch gives those back.
 */
export function showReaderNotice(sentence: string, readElsewhere: readonly string[]): void {
  hideToggles(
    sentence !== '',
    readElsewhere.map((platform) => `${platform}ReaderToggle`),
  )
  let notice = document.getElementById(NOTICE)
  if (!sentence) {
    notice?.remove()
    return
  }
  if (!notice) {
    const headings = [...document.querySelectorAll('section h2')]
    const heading = headings.find(({ textContent }) => textContent.includes('Live chat reader'))
    if (!heading) return
    notice = document.createElement('p')
    notice.id = NOTICE
    notice.className = 'notice'
    heading.after(notice)
  }
  notice.textContent = sentence
}
