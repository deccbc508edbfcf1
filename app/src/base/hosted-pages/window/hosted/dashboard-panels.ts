/** Shows one part of the creator dashboard. Only panels are shown and hidden; the page's settings stay as they are. */

function panels(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('section.panel')]
}

function panelWith(id: string): HTMLElement | undefined {
  return document.getElementById(id)?.closest<HTMLElement>('section.panel') ?? undefined
}

function recoveryPanel(): HTMLElement | undefined {
  return panels().find((panel) => panel.querySelector('h2')?.textContent === 'Profile recovery')
}

const taskPanels = new Map([
  ['giveaways', () => panelWith('giveawayPrizeName')],
  ['community-points', () => panelWith('pointSave')],
  ['community-rewards', () => panelWith('rewardSave')],
  ['private-tests', () => panelWith('runSimulation')],
  ['tavrin-personality', () => panelWith('saveTavrin')],
  ['tavrin-learning', () => panelWith('saveMemory')],
  ['tavrin-recovery', recoveryPanel],
])

/** What is left of the assistant's area belongs to chat. */
function hideAssistantTasks(): void {
  for (const [route, find] of taskPanels) {
    const panel = route.startsWith('tavrin-') && find()
    if (panel) panel.hidden = true
  }
}

/** The dialect rules stand in the personality panel, but are edited with what the assistant learns. */
function placeDialect(route: string, target: HTMLElement): void {
  const block = document.getElementById('saveDialect')?.parentElement
  if (!block) return
  if (route === 'tavrin-learning') {
    target.append(block)
    block.hidden = false
  }
  if (route === 'tavrin-personality') {
    target.append(block)
    block.hidden = true
  }
}

function nameGiveaways(target: HTMLElement): void {
  target.dataset.controlArea = 'giveaways'
  const heading = target.querySelector('h2')
  if (heading) heading.textContent = 'Giveaways'
}

const WEB_ALERTS_INTRODUCTION =
  'Manage your existing web alert source. These settings are separate from desktop alert media.'

/** With whatever else the page shows, its own words come back. */
function introduceWebAlerts(alone: boolean): void {
  const introduction = document.getElementById('areaIntroduction')
  if (!introduction || alone === (introduction.textContent === WEB_ALERTS_INTRODUCTION)) return
  if (alone) introduction.dataset.ownWords = introduction.textContent
  introduction.textContent = alone ? WEB_ALERTS_INTRODUCTION : (introduction.dataset.ownWords ?? '')
}

/** Answers false when the page has no panel for the route. */
export function focusHostedTask(route: string): boolean {
  if (route === 'web-alerts') return showHostedStreamWorkspace(true)
  introduceWebAlerts(false)
  if (route === 'chat-automation') hideAssistantTasks()
  const find = taskPanels.get(route)
  if (!find) return true
  const target = find()
  if (!target) return false
  for (const panel of panels()) if (panel !== target) panel.hidden = true
  placeDialect(route, target)
  target.hidden = false
  if (route === 'giveaways') nameGiveaways(target)
  window.scrollTo(0, 0)
  return true
}

/** Leaves either the existing web alert source alone on the page, or everything but it: the desktop has its own alerts. */
export function showHostedStreamWorkspace(existingWebAlerts: boolean): boolean {
  const raids = document.getElementById('incomingRaidSettings')
  if (raids) raids.hidden = true
  const alerts = panelWith('saveAlertSettings')
  if (!alerts) return false
  if (!existingWebAlerts) {
    alerts.hidden = true
    return true
  }
  for (const panel of panels()) panel.hidden = panel !== alerts
  introduceWebAlerts(true)
  return true
}

interface ProjectTaskPage {
  qivProjectWidgetRequest?: string
  qivProjectWidgetCleanup?: () => void
}

/** Gives the page back as it was before a task was shown alone. */
export function leaveProjectTask(): void {
  const page = window as ProjectTaskPage
  page.qivProjectWidgetRequest = ''
  page.qivProjectWidgetCleanup?.()
}

/**
 * Leaves only one task on the page, for the project editor. Answers false when the page is another creator's; throws while
 * the task isn't there yet.
 */
export function showProjectTask(creator: string, task: string, focus: string): boolean {
  if (document.documentElement.dataset.creatorId !== creator) return false
  leaveProjectTask()
  const page = window as ProjectTaskPage
  const before = panels().map((panel) => ({ panel, hidden: panel.hidden }))
  page.qivProjectWidgetRequest = JSON.stringify([task, focus])
  page.qivProjectWidgetCleanup = () => {
    for (const { panel, hidden } of before) panel.hidden = hidden
    delete page.qivProjectWidgetCleanup
  }
  if (!focusHostedTask(task)) throw new Error(`The page has no ${task} yet.`)
  const part = focus === 'bonus' && document.getElementById('bonusWheel')
  if (part) part.querySelector<HTMLElement>('input, textarea, select, button')?.focus()
  return true
}
