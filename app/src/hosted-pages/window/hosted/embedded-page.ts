import { installAppAppearance } from '@qiv/events/app-appearance'
import { isSearchShortcut } from '../../../window-shell/search-shortcut.ts'

/** Changes to every page of the control center that is shown inside the app. Each may run again on the same page. */

function markEmbedded(): void {
  if (document.documentElement.classList.contains('qiv-desktop-embedded')) return
  document.documentElement.classList.add('qiv-desktop-embedded')
  const style = document.createElement('style')
  // The window shows the same messages in a banner of its own.
  style.textContent = '.qiv-desktop-embedded .qivServiceMessages { display: none !important; }'
  document.head.append(style)
  // The window hears no key while this page has the focus.
  document.addEventListener('keydown', (event) => {
    if (!isSearchShortcut(event)) return
    event.preventDefault()
    console.info('QIV_OPEN_SEARCH')
  })
}

export function installTwitchBrowserNote(): void {
  const status = document.getElementById('twitchConnectionStatus')
  if (!status || document.getElementById('desktopTwitchBrowserNote')) return
  const note = document.createElement('p')
  note.id = 'desktopTwitchBrowserNote'
  note.className = 'muted'
  note.textContent = 'Twitch, Kick and YouTube sign-in opens in your browser. Return here when finished.'
  status.after(note)
}

/** The app has a field of its own for the message length, so the page's becomes a way to it. */
export function consolidateDesktopChatSettings(): void {
  if (!document.documentElement.classList.contains('qiv-desktop-embedded')) return
  const label = document.getElementById('chatMaxLength')?.closest('label')
  if (!label) return
  label.hidden = true
  // A style of the page may show labels whatever their attribute says.
  label.style.setProperty('display', 'none', 'important')
  if (document.getElementById('qivOpenChatLength')) return
  const button = document.createElement('button')
  button.id = 'qivOpenChatLength'
  button.type = 'button'
  button.className = 'secondary'
  button.textContent = 'Change message length in chat settings'
  button.addEventListener('click', () => console.info('QIV_OPEN_CHAT_LENGTH'))
  label.after(button)
}

/** The app's own look; given again whenever it changes. */
export function dressPage(theme: string, seasonalMotion: boolean, style: unknown): void {
  installAppAppearance(undefined, theme, seasonalMotion, style)
}

export function prepareEmbeddedPage(theme: string, seasonalMotion: boolean, style: unknown): void {
  markEmbedded()
  dressPage(theme, seasonalMotion, style)
  installTwitchBrowserNote()
  consolidateDesktopChatSettings()
}
