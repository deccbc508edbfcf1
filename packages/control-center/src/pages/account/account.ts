/*
 * Assembles the account page from its sections. Panels and state of all sections are built for
 * every visitor, while the administration tabs are left out for a creator without a role; those
 * sections withhold their contents themselves.
 */
import type { Reply } from '../../reply.ts'
import { type Area, inColumns, stateScript, tabs } from '../area.ts'
import { pageOf } from '../layout.ts'
import { html } from '../markup.ts'
import type { SignedInVisit } from '../pages.ts'
import { identitySection, securitySection, settingsSection, supportSection } from './account-sections.ts'
import { ADMINISTRATION } from './administration.ts'
import { computersSection } from './computers-section.ts'

/**
 * accountPage filters with includes, which compares objects by identity, so the administration
 * sections must be spread in here as they are, not copied.
 */
export const ACCOUNT: readonly Area[] = [
  settingsSection,
  identitySection,
  securitySection,
  computersSection,
  supportSection,
  ...ADMINISTRATION,
]

export function accountPage(visit: SignedInVisit): Reply {
  // Panels and the state script get the same desk, the visit with the creator's feeds added.
  const desk = { ...visit, feeds: visit.service.feeds(visit.creator) }
  return pageOf({
    title: 'Account & Settings',
    creator: visit.creator,
    script: 'account',
    content: html`<h1>Account &amp; Settings</h1>
<p class="muted">Signed in as ${visit.creator.name}.</p>
${tabs(visit.creator.role ? ACCOUNT : ACCOUNT.filter((section) => !ADMINISTRATION.includes(section)))}
${inColumns(...ACCOUNT.map((section) => section.panels(desk)))}
<p><a href="/signin?desktopLogout=1">Sign out of this computer</a></p>
${stateScript(ACCOUNT, desk)}`,
  })
}
