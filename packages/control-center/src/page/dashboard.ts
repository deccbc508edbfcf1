import { element } from './asks.ts'
import { setLocalControl, startSpinning } from './giveaway-spin.ts'
import { refresh, showPanels, startPanels } from './panels.ts'

startPanels()
startSpinning()

/** Meanwhile the app may have opened a giveaway, or closed one. */
function showControlArea(area: string): void {
  showPanels(area)
  refresh().catch(() => {})
}
showPanels('platforms')

for (const tab of document.querySelectorAll<HTMLElement>('[data-tab]')) {
  tab.addEventListener('click', () => showControlArea(tab.dataset.tab!))
}

/** What this page is for, in a few sentences that QIV Tavrin can read aloud. */
function qivTavrinHelpSpeech(): { creatorId: string; text: string } {
  const text = element('dashboardHelp').textContent.slice(0, 1000)
  return { creatorId: document.documentElement.dataset.creatorId ?? '', text }
}

// QIV Tavrin calls these; the last four when the creator comes back from a sign-in in the browser.
Object.assign(window, {
  showControlArea,
  setLocalControl,
  qivTavrinHelpSpeech,
  loadTwitchConnection: refresh,
  loadKickConnection: refresh,
  loadYouTubeConnection: refresh,
  loadSocialAnnouncement: refresh,
})
