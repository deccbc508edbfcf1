/*
 * Builds the setup step in which the creator connects this computer and chooses where they stream.
 * Choices go straight into the setup record, and `update` draws the rows from that record together
 * with the latest status, so the page keeps no second copy of either. The same comparison of
 * chosen and ready platforms decides whether the creator may go on and whether coming back starts
 * a check. Connecting itself is left to the callbacks in the options.
 */
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createStateWord,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { platformsReady } from '../../../chat/chat-readers/chat-platforms.ts'
import {
  type BeginnerPlatformPreset,
  beginnerConnectionProgress,
  beginnerPlatformPresets,
  CLIP_BY_VOICE,
} from '../beginner-platforms.ts'
import { CONNECT_FIRST, PLATFORMS_FIRST } from '../first-run-setup.ts'
import type { SetupRecord } from '../setup-record.ts'
import type { SetupStep } from './setup-step.ts'

export interface PlatformStepOptions {
  record: SetupRecord
  /** Opens the approval in the creator's browser. */
  connectComputer(): void
  /** Leads to where this platform is connected. */
  connectPlatform(platform: PlatformId): void
  /** Leads to where the microphone is switched on. */
  openMicrophone(): void
  /** The connected platforms that no longer let QIV in. */
  lostPlatforms(status: BridgeStatus): readonly PlatformId[]
  /** Asks the service how the platforms stand now, and shows it. False when the service didn't answer. */
  refresh(): Promise<boolean>
}

const CHECKING = 'Checking current connections…'
const CHECKED = 'Your connections are up to date.'
const NOT_CHECKED = 'Could not refresh connections. Your setup is saved; check your internet connection and try again.'

export interface PlatformStep extends SetupStep {
  sayOfComputer(words: string): void
  /** The creator comes to the setup, maybe from connecting a platform. */
  arrive(status: BridgeStatus | undefined): void
}

/** Whose computer this is, and where they stream. */
export function createPlatformStep(options: PlatformStepOptions): PlatformStep {
  const { record } = options
  const connect = createButton('Connect this computer', 'primary', options.connectComputer, { id: 'setupConnect' })
  const progress = createStatusLine('setupConnectStatus')
  const computer = element(
    'div',
    { class: 'setupFirst' },
    element('p', {
      text: 'First, connect this computer to your QIV account. Your browser opens: sign in there and approve this computer.',
    }),
    element('div', { class: 'actions' }, connect),
    progress.root,
  )
  const rows = beginnerPlatformPresets.map((preset) => createPlatformRow(preset, options))
  const outcome = createStatusLine('setupConnectionCheck')
  const check = createButton('Check connections again', 'quiet', () => void checkAgain())

  // Holds the button disabled while it waits, so that a second press can't start another check.
  // The scope is noted first, to tell afterwards whether the record still belongs to the same
  // creator.
  async function checkAgain(): Promise<void> {
    const { scope } = record
    setFlag(check, 'disabled', true)
    outcome.say(CHECKING)
    // A rejected refresh counts as no answer. Uncaught, it would leave the button disabled and the
    // line at “Checking”.
    const answered = await options.refresh().catch(() => false)
    // The scope changed during the wait: the answer concerns somebody else, so the line is emptied
    // instead.
    if (scope !== record.scope) outcome.say('')
    else outcome.say(answered ? CHECKED : NOT_CHECKED, answered ? 'good' : 'bad')
    setFlag(check, 'disabled', false)
  }

  // Answers why the creator can't go on yet, or an empty string when they can. Pairing comes
  // first, as platforms hardly matter before it. With Kick and TikTok chosen and only Kick ready,
  // TikTok is missing and the platforms sentence is returned.
  function obstacle(status: BridgeStatus): string {
    if (!status.paired) return CONNECT_FIRST
    const { missing } = beginnerConnectionProgress(record.platforms, platformsReady(status))
    return missing.length > 0 ? PLATFORMS_FIRST : ''
  }

  return {
    root: element(
      'div',
      { class: 'setupStep' },
      computer,
      element('p', { class: 'help', text: 'Choose every platform you stream on. You can change this later.' }),
      element('ul', { class: 'rows setupPlatforms' }, ...rows.map(({ root }) => root)),
      element('div', { class: 'actions' }, check),
      outcome.root,
    ),
    sayOfComputer: (words) => progress.say(words),
    update(status) {
      show(computer, !status.paired)
      // With no platform chosen there is nothing to check, so the button waits for the first
      // choice.
      show(check, status.paired && record.platforms.length > 0)
      for (const row of rows) row.update(status)
    },
    obstacle,
    arrive(status) {
      // Checks only when a paired computer still lacks a platform: an unpaired one gives another
      // sentence, and a complete one an empty string. `obstacle` must therefore return this very
      // constant.
      if (status && obstacle(status) === PLATFORMS_FIRST) void checkAgain()
    },
    // Until the computer is paired, its connect button is the way on.
    hasOwnNext: ({ paired }) => !paired,
    forget() {
      progress.say('')
      outcome.say('')
    },
  }
}

function createPlatformRow(
  { platform, label, summary, defaults }: BeginnerPlatformPreset,
  { record, connectPlatform, openMicrophone, lostPlatforms }: PlatformStepOptions,
) {
  const box = element('input', { type: 'checkbox', id: `setupPlatform-${platform}` })
  // The platform is taken out before it is added again, so it can't be listed twice; a new choice
  // goes to the end. Unticking Kick in Kick, TikTok leaves TikTok.
  box.addEventListener('change', () => {
    const others = record.platforms.filter((chosen) => chosen !== platform)
    record.choosePlatforms(box.checked ? [...others, platform] : others)
  })
  // Clips by voice are left out of this list, because they need the microphone and get a paragraph
  // with a button of their own below.
  const help = element('p', {
    class: 'help',
    id: `${box.id}Help`,
    text: `${summary}. Comes with it: ${defaults.filter((each) => each !== CLIP_BY_VOICE).join(', ')}.`,
  })
  const switchOn = createButton('Microphone & Commands', 'quiet', openMicrophone)
  const byVoice =
    defaults.includes(CLIP_BY_VOICE) &&
    element('p', { class: 'help' }, `${CLIP_BY_VOICE}: switch your microphone on for it.`, switchOn)
  setAttribute(box, 'aria-describedby', help.id)
  const state = createStateWord('waiting', '')
  const connect = createButton(`Connect ${label}`, 'secondary', () => connectPlatform(platform))
  const name = element('label', { htmlFor: box.id }, element('b', { text: label }))
  return {
    root: element(
      'li',
      { class: 'row' },
      element('div', { class: 'setupChoice' }, box, element('div', {}, name, help, byVoice)),
      element('div', { class: 'rowActions' }, state, connect),
    ),
    // Redraws the row from the record and the status. The box follows the record too, so a choice
    // changed elsewhere shows here.
    update(status: BridgeStatus) {
      const { paired, connectedPlatforms, directTikTok } = status
      const chosen = record.platforms.includes(platform)
      // Ready is wider than connected: a platform can be ready without being among
      // `connectedPlatforms`, and its state then reads “Set up”.
      const connected = platformsReady(status).includes(platform)
      const lost = connected && lostPlatforms(status).includes(platform)
      const asksToSignIn = platform === 'tiktok' && directTikTok.state === 'sign-in'
      if (box.checked !== chosen) box.checked = chosen
      // The order is the rule. A lost platform still counts as connected, and TikTok may be ready
      // while it asks to sign in, so both must be tested before the good state.
      if (lost) setState(state, 'bad', 'Needs attention')
      else if (asksToSignIn) setState(state, 'waiting', 'Sign in to TikTok')
      else if (connected) setState(state, 'good', connectedPlatforms.includes(platform) ? 'Connected' : 'Set up')
      else setState(state, 'waiting', 'Not connected')
      setText(connect, `${lost ? 'Reconnect' : 'Connect'} ${label}`)
      // A platform that is connected but not chosen shows its state without a button. Before
      // pairing, neither appears.
      show(state, paired && (chosen || connected))
      // A chosen platform that is connected and well needs no button. Kick with lost access keeps
      // one, which then reads “Reconnect Kick”.
      show(connect, paired && chosen && (!connected || lost || asksToSignIn))
    },
  }
}
