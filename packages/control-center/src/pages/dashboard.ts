/*
 * Builds the dashboard page for a signed-in visit from its list of areas, with messages, tabs,
 * panels and the first state.
 */
import type { Reply } from '../reply.ts'
import { type Area, stateScript, tabs } from './area.ts'
import { pageOf } from './layout.ts'
import { html } from './markup.ts'
import type { SignedInVisit } from './pages.ts'
import { platformsArea } from './platforms-area.ts'

/**
 * Tabs, panels and first state are all read from this list, so an area added here appears in all
 * three.
 */
export const DASHBOARD: readonly Area[] = [platformsArea]

export function dashboardPage(visit: SignedInVisit): Reply {
  // Panels and state share this one desk, which is the visit with the creator's feeds added.
  const desk = { ...visit, feeds: visit.service.feeds(visit.creator) }
  return pageOf({
    title: 'Dashboard',
    creator: visit.creator,
    script: 'dashboard',
    content: html`<h1>Creator dashboard</h1>
<p class="muted" id="areaIntroduction">Everything here belongs to ${visit.creator.name}.</p>
<div class="qivServiceMessages">${visit.creator.messages.map(({ title, body }) => html`<p><strong>${title}</strong> ${body}</p>`)}</div>
${tabs(DASHBOARD)}
<div class="panels">${DASHBOARD.map((area) => area.panels(desk))}</div>
${stateScript(DASHBOARD, desk)}`,
  })
}
