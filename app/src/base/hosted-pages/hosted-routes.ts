import { HOSTED_PAGES } from '../core/service-contract.ts'

/** A page of the control center that has parts, and how it is asked to show one. */
export interface HostedDocument {
  path: string
  /** The page's own function that shows a part. */
  chooser: string
  /** Said when the page loaded but its own script doesn't work. */
  unfinished: string
  /** Begins the sentence that says why a part couldn't be shown. */
  refused: string
}

export const accountDocument: HostedDocument = {
  path: HOSTED_PAGES.account,
  chooser: 'showAccountSection',
  unfinished:
    'Account & Settings did not finish initializing. Try again reloads this page; your saved settings are preserved.',
  refused: 'Account & Settings could not open that section: ',
}

export const dashboardDocument: HostedDocument = {
  path: HOSTED_PAGES.dashboard,
  chooser: 'showControlArea',
  unfinished:
    'The creator dashboard did not finish initializing. Try again reloads this page; your saved settings are preserved.',
  refused: 'The creator dashboard could not open that area: ',
}

export interface HostedRoute {
  key: string
  document: HostedDocument
  /** The section or area of the document, by the control center's own name. */
  part: string
  /** Only what belongs to the route stays on screen. */
  alone?: boolean
  /** The window's panel scrolls, and the hosted page is as tall as its content. */
  panelScrolls?: boolean
  /** Another page leads there, and the search. */
  unlisted?: boolean
}

function accountRoute(key: string, part: string): HostedRoute {
  return { key, document: accountDocument, part, panelScrolls: true }
}

/** The sidebar's pages that the control center fills. */
export const hostedRoutes: readonly HostedRoute[] = [
  { key: 'connections', document: dashboardDocument, part: 'platforms', panelScrolls: true },
  { key: 'sharing', document: dashboardDocument, part: 'sharing' },
  { key: 'web-alerts', document: dashboardDocument, part: 'stream', alone: true, unlisted: true },
  { key: 'chat-automation', document: dashboardDocument, part: 'tavrin', alone: true },
  { key: 'tavrin-personality', document: dashboardDocument, part: 'tavrin', alone: true },
  { key: 'tavrin-learning', document: dashboardDocument, part: 'tavrin', alone: true },
  { key: 'tavrin-recovery', document: dashboardDocument, part: 'tavrin', alone: true },
  { key: 'private-tests', document: dashboardDocument, part: 'tests', alone: true },
  { key: 'advanced-discord', document: dashboardDocument, part: 'discord' },
  accountRoute('account-profile', 'identity'),
  accountRoute('account-security', 'security'),
  accountRoute('account-devices', 'devices'),
  accountRoute('account-support', 'support'),
  accountRoute('admin-overview', 'admin-overview'),
  accountRoute('admin-accounts', 'admin-accounts'),
  accountRoute('admin-support', 'admin-support'),
  accountRoute('admin-security', 'admin-security'),
]
