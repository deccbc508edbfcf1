import { showPanels, startPanels } from './panels.ts'

startPanels()

const showAccountSection = (section: string): void => showPanels(section)
showAccountSection('devices')

for (const tab of document.querySelectorAll<HTMLElement>('[data-tab]')) {
  tab.addEventListener('click', () => showAccountSection(tab.dataset.tab!))
}

Object.assign(window, { showAccountSection })
