import { element } from './asks.ts'
import { refresh, showPanels, startPanels } from './panels.ts'

startPanels()

const showControlArea = (area: string): void => showPanels(area)
showControlArea('platforms')

for (const tab of document.querySelectorAll<HTMLElement>('[data-tab]')) {
  tab.addEventListener('click', () => showControlArea(tab.dataset.tab!))
}

element('openDirectTikTok').addEventListener('click', () => console.info('QIV_OPEN_TIKTOK_COMPATIBILITY'))

// QIV Tavrin calls these when the creator comes back from a sign-in in the browser.
Object.assign(window, {
  showControlArea,
  loadTwitchConnection: refresh,
  loadKickConnection: refresh,
  loadYouTubeConnection: refresh,
  loadSocialAnnouncement: refresh,
})
