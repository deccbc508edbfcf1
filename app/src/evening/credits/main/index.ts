/*
 * Takes the creator's play and stop presses for the ending credits and answers overlay pages that
 * ask how their roll stands. A press comes over the bridge, is checked against the account, the
 * saved projects and, for a play, the feature switch, and is then kept in memory by project and
 * format. The GET route joins the saved settings, the switch and the last press into one answer. A
 * roll that begins gets its full rows, otherwise only changed titles are sent. The sign-in may
 * change during an await, so the scope is checked again before anything is kept or told.
 */
import { createHash } from 'node:crypto'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { type AccountScope, answered, type Core, creatorFileName, json } from '../../../base/core/main/index.ts'
import { listed, record, text } from '../../../base/core/normalize.ts'
import { Starts } from '../../../base/core/starts.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { type CreditRow, creditRows } from '../../stream-reports/credit-rows.ts'
import type { StreamReportsHost } from '../../stream-reports/main/index.ts'
import { creditViewer } from '../../stream-reports/thankable.ts'
import type { StreamSessionHost } from '../../stream-session/main/index.ts'
import { creditsBridge } from '../bridge.ts'
import { CREDITS_ROLL, type CreditsRoll, type RevisedRow, waitsForPlay } from '../credits-roll.ts'
import {
  type CreditPlayback,
  type CreditsSettings,
  creditsPresentation,
  normalizeCredits,
} from '../credits-settings.ts'

/**
 * Counted by project and format, so a project played in two formats takes two places.
 */
const MOST_PLAYBACKS = 40
const SERVICE_LIMIT = 10_000

const texts = {
  reconnect: 'Reconnect your creator account before controlling credits.',
  unknown: 'Choose a valid overlay project and credits action.',
  noProject: 'Choose a valid overlay project.',
  off: 'Enable Ending Credits in Feature Library before starting a roll.',
  switched: 'Ending Credits changed while loading. Review its status and start again.',
} as const

/** A row's own id may hold the name of whom it thanks. */
const idOf = ({ id }: CreditRow) => createHash('sha256').update(id).digest('base64url').slice(0, 16)

export interface CreditsNeighbours {
  projects: Pick<OverlayProjectStore, 'load'>
  modules: Pick<WidgetModules, 'list' | 'applyWidgetModules'>
  reports: Pick<StreamReportsHost, 'credits'>
  session: Pick<StreamSessionHost, 'atEnd'>
  words: Pick<StreamWords, 'isRemoved' | 'sentence' | 'state'>
}

/** Names those who supported the stream at its end, when the creator lets them roll. */
export function startCredits(
  core: Pick<Core, 'account' | 'apiRead' | 'bridge' | 'server'>,
  { projects, modules, reports, session, words }: CreditsNeighbours,
): void {
  // One for all presses: a stop ends every play that is still being authorized, whatever its
  // project.
  const starts = new Starts()
  session.atEnd('credits', () => starts.stop())
  /** `key` stands for the sign-in: what was pressed before somebody else was here is over. `at`: by `performance`. */
  const playbacks = new Map<string, CreditPlayback & { key: string; at: number }>()
  const switchOf = () => modules.list.find(({ id }) => id === 'credits')

  /** What a row says now; nothing when a platform has removed whom it thanks. */
  function titleOf(row: CreditRow): string {
    const viewer = creditViewer(row)
    return words.isRemoved(viewer) ? '' : words.sentence(row.title, viewer)
  }

  async function rowsNow(settings: CreditsSettings): Promise<CreditRow[]> {
    return creditRows(await reports.credits(), settings).flatMap((row) => {
      const title = titleOf(row)
      // Built field by field, so that nothing else of the row goes out, and its id only as a hash.
      // An empty title drops the row.
      return title ? [{ id: idOf(row), category: row.category, title, platform: row.platform }] : []
    })
  }

  let judged: { scope: AccountScope; ground: unknown; revised: readonly RevisedRow[] } | undefined
  /** Names pass for minutes, in which somebody may be banned or a word blocked. */
  async function revisedRows(scope: AccountScope): Promise<readonly RevisedRow[]> {
    // Read before the await. If the words change while the reports load, the result is kept under
    // the old state, and the next call judges again.
    const ground = words.state
    if (judged && judged.ground === ground && judged.scope.current()) return judged.revised
    const rows = creditRows(await reports.credits()).map((row) => ({ row, title: titleOf(row) }))
    // Only differences are sent. On the page, a row that is missing here falls back to the title
    // it began with, and an empty title blanks its line without removing it.
    const revised = rows.flatMap(({ row, title }) => (title === row.title ? [] : [{ id: idOf(row), title }]))
    judged = { scope, ground, revised }
    return revised
  }

  // Must follow each await on the way to a press, because the scope was taken when the button was
  // pressed and somebody else may have signed in since.
  function check(scope: AccountScope): void {
    if (!scope.creatorId || !scope.current()) throw new Error(texts.reconnect)
  }

  async function findProject(scope: AccountScope, project: string): Promise<void> {
    const { scenes } = await projects.load(scope.creatorId)
    check(scope)
    // An account without scenes ends here too, since `every` holds for an empty list.
    if (scenes.every(({ id }) => id !== project)) throw new Error(texts.noProject)
  }

  /** Answers the switch under which the roll is allowed. */
  async function authorizeCreditsStart(scope: AccountScope, project: string): Promise<string> {
    const wanted = () => scope.current()
    const answer = answered(await core.apiRead('widget-modules', {}, { limit: SERVICE_LIMIT, wanted }), 'modules')
    check(scope)
    // The service's answer is applied first, so that the switch read below is not one from an
    // older list.
    await modules.applyWidgetModules(scope.creatorId, answer.modules)
    check(scope)
    const before = switchOf()
    if (!before?.enabled) throw new Error(texts.off)
    await findProject(scope, project)
    // Loading the project took time. The revision is compared as well, because a switch that
    // changed meanwhile may be enabled again.
    const now = switchOf()
    if (!now?.enabled || now.revision !== before.revision) throw new Error(texts.switched)
    return now.revision
  }

  core.bridge.handle(creditsBridge.creditsControl, async (control) => {
    const scope = core.account.scope()
    check(scope)
    const { project, action, format: wanted } = record(control)
    const format = canvasFormats.find((known) => known === wanted)
    if (!format || (action !== 'play' && action !== 'stop')) throw new Error(texts.unknown)
    const id = String(project)
    // Before any await, so that pending plays end at once, even if the project then proves
    // unknown.
    if (action === 'stop') starts.stop()
    // Taken before the authorization, so that a stop pressed during it is noticed when the play
    // comes back.
    const { signal } = starts
    const play = action === 'play' ? { moduleRevision: await authorizeCreditsStart(scope, id) } : {}
    if (action === 'stop') await findProject(scope, id)
    else signal.throwIfAborted()
    const key = `${id}:${format}`
    // Plays and stops count alike: play, stop, play gives 1, 2, 3. A second play therefore never
    // has the number of the first.
    const revision = (playbacks.get(key)?.revision ?? 0) + 1
    const { creatorId, key: signIn } = scope
    const playback = { creatorId, key: signIn, at: performance.now(), ...play, revision, stopped: action === 'stop' }
    keepNewest(playbacks, key, playback, MOST_PLAYBACKS)
    return true
  })

  core.server.get(CREDITS_ROLL, async ({ query }) => {
    const scope = core.account.scope()
    const id = query.get('project') ?? ''
    const format = listed(query.get('format'), canvasFormats, 'landscape')
    const { scenes } = await projects.load(scope.creatorId)
    // An unknown project is no error here: it leaves undefined, which is normalized like missing
    // settings.
    const settings = normalizeCredits(scenes.find((scene) => scene.id === id)?.formatLayouts[format].credits)
    const pressed = playbacks.get(`${id}:${format}`)
    const waits = waitsForPlay(id, settings)
    // Whoever comes back to the game's scene later has not asked for the names again.
    const isOver = waits && pressed !== undefined && performance.now() - pressed.at > settings.seconds * 1000
    // The same creator signed in anew has another key, so both must match.
    const isOwn = pressed?.creatorId === scope.creatorId && pressed.key === scope.key
    // With 60 seconds set, a press 61 seconds old counts as none where the roll waits for a press,
    // and the roll is then told as stopped. Elsewhere a press does not age.
    const own = isOwn && !isOver ? pressed : undefined
    const presentation = creditsPresentation(settings, switchOf(), own)
    const roll: CreditsRoll = {
      ...presentation,
      seconds: settings.seconds,
      closing: settings.closing,
      stopped: presentation.stopped || (waits && !own),
      creator: creatorFileName(scope.creatorId),
      pressed: own !== undefined,
    }
    // The page sends the revision it already shows, or nothing at first. Only a different one
    // brings the names; a repeated question about the same roll gets revisions.
    const begins = roll.enabled && !roll.stopped && text(query.get('known'), 200) !== roll.revision
    const told = begins ? { rows: await rowsNow(settings) } : { revised: await revisedRows(scope) }
    // Names of the one who was here before must not reach the stream of the next.
    return json(scope.current() ? { ...roll, ...told } : { enabled: false })
  })
}
