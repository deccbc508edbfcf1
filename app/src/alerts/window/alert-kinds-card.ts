import { friendlyBridgeError } from '../../core/bridge-error.ts'
import {
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import { alertSummary, type GeneralAlertKind, generalAlertKinds, generalRuleInput, testOf } from '../alert-kinds.ts'
import type { AlertRuleInput } from '../bridge.ts'
import type { FollowRepeatWindow } from '../follow-repeat.ts'
import { type LocalAlertAsset, type LocalAlertConfig, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { createAlertSettings } from './alert-settings.ts'
import type { AlertsBridge } from './alerts-bridge.ts'

const repeatChoices: readonly { value: FollowRepeatWindow; label: string }[] = [
  { value: 'always', label: 'Show every follow' },
  { value: '1h', label: 'Again after an hour' },
  { value: '24h', label: 'Again after a day' },
  { value: '7d', label: 'Again after a week' },
  { value: 'first', label: 'Show only the first one' },
]

export interface AlertKindsCardOptions {
  overlayOrigin: string
  bridge: AlertsBridge
  /** Whether a browser source is there to show a test. */
  sourceConnected(): boolean
}

export interface AlertKindsCard {
  readonly root: HTMLElement
  /** Reads the creator's alerts. What another creator's were is gone at once. */
  load(anotherCreator: boolean): Promise<void>
  /** Nobody's computer keeps no alerts. */
  setPaired(paired: boolean): void
}

/** Every kind of event with what it plays, a test, and the settings of the one that is chosen. */
export function createAlertKindsCard({
  overlayOrigin,
  bridge,
  sourceConnected,
}: AlertKindsCardOptions): AlertKindsCard {
  let config: LocalAlertConfig = normalizeLocalAlertConfig(undefined)
  let loaded = false
  let paired = false
  let chosen: GeneralAlertKind = generalAlertKinds[0]!
  /** Grows with every change: an older answer must not undo a newer one on screen. */
  let changes = 0
  const outcome = createStatusLine()
  outcome.root.classList.add('alertOutcome')
  const unpairedNote = element('p', {
    class: 'help',
    text: 'Connect this computer on Home to give your events sounds and pictures of their own. Tests work already.',
  })
  const settings = createAlertSettings({ overlayOrigin, change: (fields) => void change(chosen, fields), add })

  function createRow(kind: GeneralAlertKind) {
    const summary = element('span', { class: 'caption' })
    const button = element(
      'button',
      { class: 'alertKind', onclick: () => choose(kind) },
      element('span', { text: kind.name }),
      summary,
    )
    const test = createButton('Test', 'secondary', () => sendTest(kind), { 'aria-label': `Test: ${kind.name}` })
    return { kind, button, summary, root: element('li', {}, button, test) }
  }
  const rows = generalAlertKinds.map(createRow)

  const repeat = createSelect(repeatChoices, saveRepeat)
  const root = createCard(
    {
      title: 'What your stream plays',
      findBy: 'sounds, pictures, videos, volume',
      aside: createButton('Find free sounds', 'quiet', () => browse('browse')),
    },
    unpairedNote,
    element(
      'div',
      { class: 'alertKindColumns' },
      element('ul', { class: 'alertKinds', 'aria-label': 'Kinds of events' }, ...rows.map((row) => row.root)),
      settings.root,
    ),
    outcome.root,
    element(
      'div',
      { class: 'alertRepeat', 'data-needs-pairing': '' },
      createField('Repeat follow alerts for the same viewer', repeat),
    ),
  )

  function render(): void {
    for (const { kind, button, summary } of rows) {
      setText(summary, loaded ? alertSummary(config, kind.family) : '…')
      setAttribute(button, 'aria-current', String(kind === chosen))
    }
    settings.update(config, chosen)
    repeat.value = config.followRepeatWindow
    show(unpairedNote, !paired)
    setFlag(repeat, 'disabled', !paired || !loaded)
    settings.enable(paired && loaded)
  }

  function choose(kind: GeneralAlertKind): void {
    chosen = kind
    render()
  }

  /** Takes in what is saved, unless something has changed since it was asked for. */
  async function read(): Promise<void> {
    const change = changes
    const saved = await bridge.localAlertConfig()
    if (change !== changes) return
    config = saved
    loaded = true
    render()
  }

  async function save(work: () => Promise<LocalAlertConfig>, done: string, failed: string): Promise<void> {
    changes += 1
    const change = changes
    try {
      const saved = await work()
      if (change !== changes) return
      config = saved
      outcome.say(done, 'good')
      render()
    } catch (error) {
      outcome.say(friendlyBridgeError(error, failed), 'bad')
      if (change === changes) await read().catch(() => {})
    }
  }

  async function change({ family, name }: GeneralAlertKind, fields: AlertRuleInput): Promise<void> {
    const rule = { ...generalRuleInput(config, family), ...fields }
    // The next change builds on this one, whether it is saved by then or not.
    config = normalizeLocalAlertConfig({ ...config, rules: [...config.rules.filter(({ id }) => id !== rule.id), rule] })
    render()
    await save(() => bridge.saveAlertRule(rule), `${name}: saved.`, 'Could not save this alert. Try again.')
  }

  async function add(kind: LocalAlertAsset['kind']): Promise<void> {
    const target = chosen
    try {
      const asset = await bridge.chooseAlertAsset(kind)
      if (!asset) return
      config = { ...config, assets: [...config.assets, asset] }
      await change(target, kind === 'sound' ? { soundAssetId: asset.id } : { visualAssetId: asset.id })
    } catch (error) {
      outcome.say(friendlyBridgeError(error, 'This file could not be added. Choose another one.'), 'bad')
    }
  }

  function saveRepeat(window: FollowRepeatWindow): Promise<void> {
    const failed = 'Could not save this setting. It is unchanged; try again.'
    return save(() => bridge.setFollowRepeatWindow(window), 'Saved. This applies to new follows.', failed)
  }

  async function sendTest({ family }: GeneralAlertKind): Promise<void> {
    outcome.say('Sending the test alert…')
    try {
      const { message } = await bridge.testAlert(testOf(config, family))
      if (sourceConnected()) outcome.say(`✓ ${message} Keep the source visible in your broadcaster.`, 'good')
      else outcome.say('No browser source is open yet. Add one as shown above, then test again.', 'waiting')
    } catch (error) {
      outcome.say(friendlyBridgeError(error, 'The test alert could not be sent.'), 'bad')
    }
  }

  async function browse(target: 'browse' | 'terms'): Promise<void> {
    try {
      await bridge.browseAlertSounds(target)
      outcome.say('Opened in your browser. Add the downloaded file to the alert that should play it.')
    } catch (error) {
      outcome.say(friendlyBridgeError(error, 'Your browser could not open. Check your default browser.'), 'bad')
    }
  }

  render()
  return {
    root,
    async load(anotherCreator) {
      if (anotherCreator) {
        changes += 1
        loaded = false
        config = normalizeLocalAlertConfig(undefined)
        outcome.say('')
        render()
      }
      await read().catch((error) =>
        outcome.say(friendlyBridgeError(error, 'Your alerts could not be read. Open this page again.'), 'bad'),
      )
    },
    setPaired(now) {
      if (now === paired) return
      paired = now
      render()
    },
  }
}
