import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import type { StreamReport } from '../../stream-session/stream-report.ts'
import type { RecapStart, streamReportsBridge } from '../bridge.ts'
import type { StoredRecaps } from '../stream-recap.ts'

export interface SessionReportOptions {
  shell: Pick<Shell, 'status' | 'session'>
  bridge: Pick<
    BridgeOf<typeof streamReportsBridge>,
    | 'startStreamRecap'
    | 'restStreamRecap'
    | 'endStreamRecap'
    | 'streamRecaps'
    | 'recordStreamRecapEvent'
    | 'onStreamRecapChanged'
  >
  /** What the creator has planned for the stream. */
  plan(): Pick<RecapStart, 'name' | 'goal'>
  /** Takes in the creator's reports as they are once theirs is open. */
  opened?(recaps: StoredRecaps): void
}

/** The report that this window opened last. It may be loaded anew between two evenings. */
const EVENING = 'qiv-stream-report-opened'

/** Opens and ends the creator's report with their session. */
export function createSessionReport({ shell, bridge, plan, opened }: SessionReportOptions): StreamReport {
  const { status, session } = shell
  /** Whose report this page has opened. */
  let owner = ''
  let starting: Promise<void> | undefined

  async function open(creator: string): Promise<void> {
    const recaps = await bridge.startStreamRecap({ ...plan(), platforms: platformsTurnedOn(status.current) })
    if (creator !== status.creator) return
    owner = creator
    const { id = '' } = recaps.active ?? {}
    const evening = sessionStorage.getItem(EVENING)
    sessionStorage.setItem(EVENING, id)
    if (evening && id !== evening) session.newEvening.tellNow()
    opened?.(recaps)
  }

  // Their report rests from now on, also when the next one to sign in is the same creator.
  status.arrive((_, { creatorChanged }) => {
    if (creatorChanged) owner = ''
  }, 'chat-scope')

  let tellOfEnd: Parameters<StreamReport['onEnd']>[0] = () => {}

  bridge.onStreamRecapChanged((change) => {
    const { phase, creatorId } = change
    if (phase === 'completed' && creatorId === owner) owner = ''
    if (creatorId !== status.creator) return
    if (phase === 'completed' && change.automatic) tellOfEnd({})
    if (phase === 'save-failed') tellOfEnd({ failure: change.message })
  })
  return {
    get open() {
      return owner !== '' && owner === status.creator
    },
    start() {
      starting ??= open(status.creator).finally(() => {
        starting = undefined
      })
      return starting
    },
    rest() {
      owner = ''
      void bridge.restStreamRecap().catch(() => {})
    },
    async end() {
      await starting?.catch(() => {})
      await bridge.endStreamRecap({})
      owner = ''
    },
    async endLeftover(activity) {
      await bridge.endStreamRecap({ leftover: true, activity })
      owner = ''
    },
    onEnd(listener) {
      tellOfEnd = listener
    },
    leftOpen: async () => (await bridge.streamRecaps()).active !== undefined,
    record: (note) => void bridge.recordStreamRecapEvent(note).catch(() => {}),
  }
}
