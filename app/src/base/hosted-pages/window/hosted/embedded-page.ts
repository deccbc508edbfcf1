import { installAppAppearance } from '@qiv/events/app-appearance'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { isSearchShortcut } from '../../../window-shell/search-shortcut.ts'
import { askBeforeLinks } from './leaving.ts'

/** Changes to every page of the control center that is shown inside the app. Each may run again on the same page. */

const STYLE = `
/* The window shows the same messages in a banner of its own. */
.qiv-desktop-embedded .qivServiceMessages { display: none !important; }
/* The creator's own colour, no darker than the window shows it. */
.qiv-desktop-embedded:root { --accent-soft: oklch(from var(--qiv-navigation-accent) max(l, 0.76) min(c, 0.14) h); }
:root.qiv-desktop-embedded:not([data-app-custom-colors='on']) {
  --accent: oklch(from var(--qiv-navigation-accent) max(l, 0.51) c h); --accent-text: var(--qiv-navigation-ink);
}
`

function markEmbedded(): void {
  if (document.documentElement.classList.contains('qiv-desktop-embedded')) return
  document.documentElement.classList.add('qiv-desktop-embedded')
  const style = document.createElement('style')
  style.textContent = STYLE
  document.head.append(style)
  askBeforeLinks()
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
export function dressPage(theme: string, seasonalMotion: boolean, style: unknown, accent: string): void {
  installAppAppearance(undefined, theme, seasonalMotion, style)
  if (!accent) return
  document.documentElement.style.setProperty('--creator-accent', accent)
  document.documentElement.style.setProperty('--creator-accent-text', contrastTextColor(accent))
}

export function prepareEmbeddedPage(...look: Parameters<typeof dressPage>): void {
  markEmbedded()
  dressPage(...look)
  installTwitchBrowserNote()
  consolidateDesktopChatSettings()
}
