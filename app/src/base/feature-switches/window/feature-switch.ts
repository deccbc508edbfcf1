/*
 * Builds the on/off control for one feature and keeps its button and status line in step with what
 * the service last said. `load` reads the list, `take` picks this feature's entry out of it and
 * `draw` shows it; `press` asks for the opposite state and hands the answer to `take` too. Loads
 * and changes both raise `generation`, so an answer overtaken by a later request is ignored. News
 * from elsewhere comes in through `switches.onChange`, but nothing is read before the first
 * `refresh` or press.
 */
import type { ModuleId, WidgetModulePreference } from '../../core/service-contract.ts'
import {
  type ConfirmInApp,
  createButton,
  createStatusLine,
  element,
  setAttribute,
  setClass,
  setFlag,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import { widgetModuleLabels } from '../module-names.ts'
import type { FeatureSwitches } from './feature-switches.ts'

/**
 * Milliseconds before the first, second and third automatic retry. After a fourth failure in a row
 * no timer is set, though the `online` event still starts another try.
 */
const RETRIES = [3000, 10_000, 30_000]

const texts = {
  unpaired: 'Connect this computer to your creator account to change availability. Private previews remain available.',
  retrying: 'Could not reach the QIV service. Trying again automatically; your saved state has not changed.',
  failed:
    'Could not load module status. It will reload when your connection returns, or select Retry loading. Your saved state has not changed.',
  missing: 'Module status is unavailable. Reopen settings to retry.',
  on: 'Enabling does not start an activity.',
  off: 'Live output is off. Saved settings are kept.',
  onOwnPage: {
    on: 'Available to use when its session and project controls allow.',
    off: 'Disabled: new triggers and live output are off.',
  },
  kept: 'Your saved settings and history will be kept.',
  unconfirmed: 'Could not confirm the change. Refresh status before trying again.',
} as const

/** What the service's refusals mean to the creator. */
const refusals: readonly (readonly [said: RegExp, told: string])[] = [
  [/Module changed elsewhere/, 'This module changed elsewhere. Refresh its status before trying again.'],
  [
    /Viewer Tavrins commands are already used/,
    'An enabled chat command already uses !tavrin or !leavetavrin. Rename that command or alias in Chat Commands, then enable Viewer Tavrins.',
  ],
  [
    /Close the current giveaway/,
    'Close the current giveaway before disabling it. Entries and winner history will be kept.',
  ],
  [/Finish the current winner/, 'Finish the current winner claim window before disabling Giveaways.'],
]

/** Sentences that are plain enough as the service says them. */
const plainRefusal = /(?:Stop the current round|Arcade games changed elsewhere|[A-Za-z ]+ is not available yet\.).*/

/**
 * The first matching entry of `refusals` wins. Otherwise the message is cut to begin at the plain
 * sentence: "Error: Stop the current round first" becomes "Stop the current round first".
 */
export function refusalWords(error: unknown): string {
  const said = error instanceof Error ? error.message : String(error)
  return refusals.find(([pattern]) => pattern.test(said))?.[1] ?? plainRefusal.exec(said)?.[0] ?? texts.unconfirmed
}

export interface FeatureSwitch {
  readonly root: HTMLElement
  /** Reads anew how the feature stands; runs whenever the switch comes into view. From then on it follows the creator. */
  refresh(): void
}

export interface FeatureSwitchOptions {
  switches: FeatureSwitches
  confirmInApp: ConfirmInApp
  /** Opens the page on which the computer is connected. */
  connect(): void
  /** It stands on the feature's own page, not among others. */
  ownPage?: true
}

/**
 * Lets a help text go on after "Switched off, ". The sentence must not be empty, or `toLowerCase`
 * would be called on undefined.
 */
const asClause = (sentence: string) => sentence[0]!.toLowerCase() + sentence.slice(1)

/** Switches one feature on and off for the creator, wherever they stream. */
export function createWidgetModuleControl(
  id: ModuleId,
  { switches, confirmInApp, connect, ownPage }: FeatureSwitchOptions,
): FeatureSwitch {
  const { label, help } = widgetModuleLabels[id]
  const said = ownPage ? texts.onOwnPage : texts
  const button = createButton('Loading…', 'secondary', () => void press(), { class: 'secondary featureButton' })
  const status = createStatusLine()
  const connectButton = createButton('Open Connection Center', 'secondary', connect, { hidden: true })
  // `openFeatureSwitch` finds this element by `data-feature`; `tabIndex: -1` lets it take focus
  // from code without becoming a tab stop.
  const root = element(
    'div',
    { class: 'featureSwitch', 'data-feature': id, tabIndex: -1 },
    element(
      'div',
      {},
      element('strong', { text: label }),
      status.root,
      connectButton,
      element('p', { class: 'help featureStops', text: `Switched off, ${asClause(help)} ${texts.kept}` }),
    ),
    button,
  )
  // Undefined while this feature's state isn't known, as after a failed read or change. A press
  // then loads instead of switching.
  let module: WidgetModulePreference | undefined
  // The creator of the latest load, empty when none was connected. A difference from
  // `switches.connectedCreator` means that what is shown belongs to someone else.
  let creator = ''
  let busy = false
  /** Rises with everything that is asked, so that a late answer is dropped. */
  let generation = 0
  let retries = 0
  let stopWaiting = () => {}

  function draw(words: string, state: string, enabled: boolean, sentence: string): void {
    root.dataset.state = state
    // Only these two states are presented as a switch. While loading, changing or failed the
    // button has no on or off to announce, so its label carries the words instead.
    const known = state === 'enabled' || state === 'disabled'
    setText(button, words)
    setFlag(button, 'disabled', !enabled)
    setAttribute(button, 'role', known ? 'switch' : undefined)
    setAttribute(button, 'aria-checked', known ? String(state === 'enabled') : undefined)
    setAttribute(button, 'aria-label', known ? `${label} enabled` : `${label} availability: ${words}`)
    status.say(sentence, state === 'failed' || state === 'unknown' ? 'bad' : 'quiet')
    // A page full of features that are on has nothing to say about each.
    setClass(status.root, 'srOnly', sentence === texts.on)
  }

  function take(modules: readonly WidgetModulePreference[]): void {
    module = modules.find((known) => known.id === id)
    if (!module) draw('Unavailable', 'unknown', false, texts.missing)
    else if (module.enabled) draw('Enabled', 'enabled', true, said.on)
    else draw('Disabled', 'disabled', true, said.off)
  }

  /** Tries again after a while, and as soon as the computer is online again. Answers whether a time is set. */
  function waitForRetry(asked: number): boolean {
    const pause = RETRIES[retries]
    const again = () => {
      stopWaiting()
      // A newer request makes this retry pointless, and a control no longer in the document lets
      // its retries end here.
      if (asked === generation && !busy && !module && root.isConnected) void load(true)
    }
    const timer = pause === undefined ? undefined : setTimeout(again, pause)
    retries += 1
    addEventListener('online', again)
    stopWaiting = () => {
      clearTimeout(timer)
      removeEventListener('online', again)
    }
    // False once the pauses are used up; `load` then tells the creator to retry by hand.
    return timer !== undefined
  }

  async function load(automatic = false): Promise<void> {
    // A load during a change would raise `generation`, and the answer to the change would be
    // dropped as late.
    if (busy) return
    if (!automatic) retries = 0
    stopWaiting()
    // Raised before the check for a creator, so that disconnecting also drops answers still under
    // way.
    generation += 1
    const asked = generation
    creator = switches.connectedCreator
    module = undefined
    show(connectButton, creator === '')
    if (!creator) return draw('Not connected', 'unpaired', false, texts.unpaired)
    // What is known already stands there while the service is asked.
    if (switches.list.length > 0) take(switches.list)
    else draw('Loading…', 'loading', false, 'Checking saved availability…')
    try {
      const modules = await switches.read()
      // The creator can differ before `onChange` has told of it, so the number alone is not
      // enough.
      if (asked !== generation || creator !== switches.connectedCreator) return
      retries = 0
      take(modules)
    } catch {
      if (asked !== generation) return
      // `take` may have set this from the held list; left in place, it would keep `again` from
      // retrying.
      module = undefined
      draw('Retry loading', 'failed', true, waitForRetry(asked) ? texts.retrying : texts.failed)
    }
  }

  async function press(): Promise<void> {
    if (busy) return
    // This is how "Retry loading" and "Refresh status" work: with no known entry, the press only
    // reads.
    if (!module || creator !== switches.connectedCreator) return load()
    const asked = module
    const wanted = !asked.enabled
    const question = `Disable ${label}? ${help} ${texts.kept}`
    if (!wanted && !(await confirmInApp(question))) return
    // The service's answer may have come during the question; it is no reason to forget the press.
    const current = module ?? asked
    // Everything is checked again because time has passed during the question: another press may
    // have begun a change, or a new list may already show the wanted state.
    if (busy || current.enabled === wanted || creator !== switches.connectedCreator) return
    busy = true
    // Outdates reads already under way, whose lists may still show the state before the change.
    generation += 1
    const change = generation
    // The button keeps the old state's word until the service answers: enabling shows "Disabled"
    // beside "Enabling…".
    draw(wanted ? 'Disabled' : 'Enabled', 'changing', false, wanted ? 'Enabling…' : 'Disabling…')
    const isCurrent = () => change === generation && creator === switches.connectedCreator
    try {
      // `current`, not `asked`, because its `revision` is sent along and a newer list may have
      // brought a newer one.
      const modules = await switches.change(current, wanted)
      if (isCurrent()) take(modules)
    } catch (error) {
      module = undefined
      if (isCurrent()) draw('Refresh status', 'unknown', true, refusalWords(error))
    }
    busy = false
    // A load asked for while `busy` was turned away, so a change of creator during the request is
    // made up for here.
    if (creator !== switches.connectedCreator) void load()
  }

  // The creator is compared first, so that another creator's list is never taken as an update of
  // this one. A failed control uses the news to try again at once.
  switches.onChange(() => {
    if (generation > 0 && creator !== switches.connectedCreator) void load()
    else if (!busy && module) take(switches.list)
    else if (root.dataset.state === 'failed') void load(true)
  })
  return { root, refresh: () => void load() }
}
