import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createFakeAccount, type FakeAccount } from '../../../base/account/main/fake-account.ts'
import type { OverlayAnswer, OverlayRequest } from '../../../base/core/main/index.ts'
import type { AlertFeed, AlertFeedRequest } from '../../../base/core/service-contract.ts'
import { startWidgetModules, type WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { startReliabilityCenter } from '../../reliability-center/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { type OverlayEventFeed, SOURCE_AGE_HEADER } from '../overlay-alert.ts'
import { type Alerts, startAlerts } from './index.ts'

export interface FakeAlerts extends FakeAccount {
  alerts: Alerts
  /** Whom platforms have removed. */
  removed: RemovedViewers
  modules: WidgetModules
  /** The creator starts a stream session. */
  startSession(): void
  /** What the service's alert feed holds; a source's cursor counts in their ids. */
  rows: AlertEvent[]
  /** Further fields of the service's answers. */
  answer: Partial<Record<keyof AlertFeed, unknown>>
  /** What the service's alert feed was asked, in order. */
  questions: AlertFeedRequest[]
  /** Asks a route of the overlay server. */
  get(address: string): Promise<OverlayAnswer>
  post(address: string, body: object): Promise<OverlayAnswer>
  /** The answer of `/events` to a browser source with these cursors. */
  events(
    cursors?: Partial<Record<'after' | 'testAfter' | 'directAfter' | 'initialize', number>> & { creator?: string },
    opened?: number,
  ): Promise<OverlayEventFeed>
  /** Sets the file dialog's next answer; without a path it is cancelled. */
  choose(path?: string): void
  dispose(): Promise<void>
}

/** No answer of the service holds more. */
const PAGE_ROWS = 100

/**
 * Alerts on a computer that is paired with "ann", with real files in a folder of its own. `before`: an app that has ended,
 * whose files and service go on.
 */
export async function createFakeAlerts(before?: FakeAlerts): Promise<FakeAlerts> {
  const fake = await createFakeAccount({ creatorId: 'ann' })
  const { core, account, service } = fake
  for (const [path, body] of before?.core.files.texts ?? []) core.files.texts.set(path, body)
  const folder = before?.core.profile.userData ?? (await mkdtemp(join(tmpdir(), 'qiv-alerts-')))
  Object.assign(core.profile, { userData: folder })
  const rows: AlertEvent[] = before?.rows ?? []
  const answer: FakeAlerts['answer'] = {}
  const questions: AlertFeedRequest[] = []
  service.alerts = (asked) => {
    const request = asked as AlertFeedRequest
    questions.push(request)
    const later = rows.filter(({ id }) => Number(id) > request.after)
    const events = request.initialize ? [] : later.slice(0, PAGE_ROWS)
    const last = request.initialize ? rows.at(-1) : events.at(-1)
    return { events, cursor: Number(last?.id ?? request.after), settings: {}, ...answer }
  }
  const modules = startWidgetModules(core, account)
  const removed = new RemovedViewers()
  let startSession = () => {}
  const alerts = startAlerts(core, {
    account,
    modules,
    session: {
      atStart(_, part) {
        startSession = () => void part('ann')
      },
    },
    words: streamWords(account.profile, removed),
    reliability: startReliabilityCenter(core),
  })
  const ask = async (method: string, address: string, body = {}, headers = {}) => {
    const { pathname, searchParams: query } = new URL(address, 'http://127.0.0.1')
    const found = core.server.find(method, pathname)
    if (!found || 'allow' in found) throw new Error('There is no such route.')
    const { live: source } = core.server
    const request = { rest: found.rest, query, source, headers, record: async () => body }
    return found.route.handler(request as unknown as OverlayRequest)
  }
  return {
    ...fake,
    alerts,
    removed,
    modules,
    startSession: () => startSession(),
    rows,
    answer,
    questions,
    get: (address) => ask('GET', address),
    post: (address, body) => ask('POST', address, body),
    async events(cursors = {}, opened) {
      const query = new URLSearchParams(cursors as Record<string, string>)
      const headers = opened === undefined ? {} : { [SOURCE_AGE_HEADER]: String(Date.now() - opened) }
      return JSON.parse(String((await ask('GET', `/events?${query}`, {}, headers)).body))
    },
    choose(path) {
      const chosen = { canceled: !path, filePaths: path ? [path] : [] }
      Object.assign(core.desktop.dialog, { showOpenDialog: async () => chosen })
    },
    dispose: () => rm(folder, { recursive: true }),
  }
}
