import { parseAddress } from '@qiv/events/parse-address'
import { isRecord } from '../core/normalize.ts'
import { HOSTED_PAGES } from '../core/service-contract.ts'
import { routeOfTask } from './desktop-tasks.ts'

const LONGEST_SPEECH = 1000

export type GuidedSetupAction =
  { kind: 'wrong-creator' } | { kind: 'tool'; route: string } | { kind: 'read' } | { kind: 'stop' }

/** The one action that a link asks for; nothing when it asks for none, for several or for an unknown tool. */
function askedAction(link: URL, fromDashboard: boolean): GuidedSetupAction | undefined {
  const task = link.searchParams.get('desktopTask') ?? ''
  const read = link.searchParams.get('desktopRead') === '1'
  const stop = link.searchParams.get('desktopStopRead') === '1'
  if (fromDashboard && task && !task.startsWith('help-')) return undefined
  if (Number(Boolean(task)) + Number(read) + Number(stop) !== 1) return undefined
  if (read) return { kind: 'read' }
  if (stop) return { kind: 'stop' }
  const route = routeOfTask(task)
  return route ? { kind: 'tool', route } : undefined
}

/**
 * What a navigation of the hosted pages asks the app to do in place of loading a page. A link never changes the
 * creator: one that was made for another creator is refused.
 */
export function guidedSetupNavigation(
  source: string,
  destination: string,
  creatorId: string,
  origin: string,
): GuidedSetupAction | undefined {
  const from = parseAddress(source)
  const link = parseAddress(destination)
  if (from?.origin !== origin || link?.origin !== origin || link.pathname !== HOSTED_PAGES.setup) return undefined
  const fromDashboard = from.pathname === HOSTED_PAGES.dashboard
  if (!fromDashboard && from.pathname !== HOSTED_PAGES.setup) return undefined
  const action = askedAction(link, fromDashboard)
  if (!action) return undefined
  return creatorId && link.searchParams.get('creatorId') === creatorId ? action : { kind: 'wrong-creator' }
}

/** The text that a page offers for reading aloud, when it is short and meant for this creator. */
export function guidedSetupSpeech(payload: unknown, creatorId: string): string | undefined {
  if (!isRecord(payload) || payload.creatorId !== creatorId) return undefined
  const { text } = payload
  if (typeof text !== 'string' || !text.trim() || text.length > LONGEST_SPEECH) return undefined
  return text
}
