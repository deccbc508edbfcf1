import { friendlyBridgeError, isUnanswered } from '../../../base/core/bridge-error.ts'
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import type { StreamReportsHost } from '../../stream-reports/main/index.ts'
import type { ClipAnswer, ClipResult } from '../bridge.ts'
import { clipsMade } from '../clip-words.ts'
import type { ObsLink } from './obs-link.ts'
import { sendStudioClipHotkey } from './studio-shortcut.ts'

const LONGEST_NOTE = 200
const LONGEST_ADDRESS = 300

/** The answer can get lost after the clip was made. */
const NO_ANSWER = 'No answer came, so the clip may be there all the same.'

export interface UniversalClipOptions {
  core: Core
  obs: ObsLink
  /** Keeps the clip's moment in the stream's report. */
  reports: Pick<StreamReportsHost, 'record'>
  /** The double of a test; presses the keys when left out. */
  press?(shortcut: string): Promise<void>
}

/** What one destination made of the clip. */
async function outcome(target: string, failed: string, save: () => Promise<Partial<ClipResult>>): Promise<ClipResult> {
  try {
    return { target, ok: true, message: '', ...(await save()) }
  } catch (error) {
    return { target, ok: false, message: isUnanswered(error) ? NO_ANSWER : friendlyBridgeError(error, failed) }
  }
}

async function clipOnTwitch(core: Core, title: string): Promise<Partial<ClipResult>> {
  const asked = core.api('clip/twitch', title ? { title } : {})
  const { chatPosted, discordNote, url, editUrl } = confirmed(await asked)
  const done =
    chatPosted === true
      ? 'Twitch clip created and posted in Twitch chat.'
      : 'Twitch accepted the clip request. Clip availability has not been checked.'
  const note = text(text(discordNote, Infinity).trim(), LONGEST_NOTE)
  const address = [url, editUrl].map((each) => text(each, LONGEST_ADDRESS)).find((each) => each.startsWith('https://'))
  return { message: note ? `${done} ${note}` : done, ...(address && { url: address }) }
}

/** Saves the moment in every place that the creator has set up. One that fails stops no other. */
export async function createUniversalClip(
  { core, obs, reports, press = (shortcut) => sendStudioClipHotkey(core, shortcut) }: UniversalClipOptions,
  title = '',
): Promise<ClipAnswer> {
  const scope = core.account.scope()
  const pressedAt = new Date()
  const { studioClipHotkey = '', studioClipProgram = '' } = core.settings.saved ?? {}

  // Twitch takes its time; the moment is gone if the others wait for it.
  const twitch = core.status.status().connectedPlatforms.includes('twitch')
    ? outcome('Twitch', 'Twitch clipping failed.', () => clipOnTwitch(core, title))
    : undefined
  const here: ClipResult[] = []
  if (obs.wanted) {
    const saveReplay = async () => {
      await obs.request('SaveReplayBuffer')
      return {
        message: 'OBS accepted the replay-save request. Check the saved video before treating it as captured.',
      }
    }
    here.push(await outcome('OBS', 'OBS Replay Buffer was unavailable.', saveReplay))
  }
  if (studioClipHotkey) {
    const studio = studioClipProgram || 'Streaming studio'
    const pressShortcut = async () => {
      await press(studioClipHotkey)
      return { message: `${studio} clip command sent.` }
    }
    here.push(await outcome(studio, 'Studio clip command failed.', pressShortcut))
  }
  const results = [...(twitch ? [await twitch] : []), ...here]
  scope.check()
  if (results.length === 0) {
    throw new Error('Set up Twitch, OBS Replay Buffer, or a streaming studio clip shortcut first.')
  }
  const done = clipsMade(results)
  if (!done) return { results, message: 'No clip destination succeeded.' }
  reports.record({
    type: 'clip',
    title: 'Clip command completed',
    detail: [done, ...results.flatMap(({ url }) => url ?? [])].join(' '),
    // Twitch may answer half a minute later.
    occurredAt: pressedAt.toISOString(),
    referenceId: `clip:${pressedAt.getTime()}`,
  })
  return { results, message: 'Clip command completed.' }
}
