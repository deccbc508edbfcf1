/** The hosted page has switches of its own for the chat readers. During a session this window holds them. */

const NOTICE = 'qivDesktopReaderNotice'
const toggles = ['chatReaderToggle', 'twitchReaderToggle', 'kickReaderToggle', 'tiktokReaderToggle']

function hideToggles(hidden: boolean): void {
  for (const id of toggles) {
    const toggle = document.getElementById(id)
    if (toggle) toggle.style.display = hidden ? 'none' : ''
  }
}

/** Says in the switches' place what runs. Without a sentence they come back. */
export function showReaderNotice(sentence: string): void {
  hideToggles(sentence !== '')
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
