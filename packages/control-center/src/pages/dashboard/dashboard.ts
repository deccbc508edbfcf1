/*
 * Puts the areas of the dashboard in order and builds the page for a signed-in visit. One desk
 * serves both the panels and the state sent along, so both describe the same creator and feeds.
 */
import type { Reply } from '../../reply.ts'
import { type Area, inColumns, stateScript, tabs } from '../area.ts'
import { pageOf } from '../layout.ts'
import { html } from '../markup.ts'
import type { SignedInVisit } from '../pages.ts'
import { giveawaysArea } from './giveaways-area.ts'
import { discordArea, sharingArea, testsArea } from './outside-areas.ts'
import { platformsArea } from './platforms-area.ts'
import { streamArea } from './stream-area.ts'
import { tavrinArea } from './tavrin-area.ts'

/**
 * The order here is the order of the tabs. Within an area, inColumns deals the panels out in turn,
 * starting on the left: three giveaway panels go left, right, left. The action table is built from
 * this list as well.
 */
export const DASHBOARD: readonly Area[] = [
  platformsArea,
  streamArea,
  giveawaysArea,
  tavrinArea,
  sharingArea,
  discordArea,
  testsArea,
]

export function dashboardPage(visit: SignedInVisit): Reply {
  const desk = { ...visit, feeds: visit.service.feeds(visit.creator) }
  return pageOf({
    title: 'Dashboard',
    creator: visit.creator,
    script: 'dashboard',
    content: html`<h1>Creator dashboard</h1>
<p class="muted" id="areaIntroduction">Everything here belongs to ${visit.creator.name}.</p>
<div class="qivServiceMessages">${visit.creator.messages.map(({ title, body }) => html`<p><strong>${title}</strong> ${body}</p>`)}</div>
${tabs(DASHBOARD)}
${inColumns(...DASHBOARD.map((area) => area.panels(desk)))}
${stateScript(DASHBOARD, desk)}`,
  })
}
