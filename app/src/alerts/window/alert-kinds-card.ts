/*
 * Builds the card where a creator picks a kind of event, edits what it plays and sends a test. The
 * closure keeps the config, the creator and the chosen kind, and render() draws the card from them
 * after a change. Reading and saving go through take(), which waits its turn and puts the answer
 * into config, so the card shows what the bridge answered rather than what was asked for.
 * showCreator() only resets this state, and the fields stay locked until an answer has arrived, as
 * from load().
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { inTurn } from '../../core/in-turn.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createSettingsForm,
  element,
  setAttribute,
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
  /** Reads the alerts that are saved for the creator who is shown. */
  load(): Promise<void>
  /** Shows another creator's alerts; an empty id stands for a computer that isn't connected, which keeps none. */
  showCreator(creator: string): void
}

/** Every kind of event with what it plays, a test, and the settings of the one that is chosen. */
export function createAlertKindsCard({
  overlayOrigin,
  bridge,
  sourceConnected,
}: AlertKindsCardOptions): AlertKindsCard {
  // Normalized defaults stand in until the first answer, so render() and a test have a config to
  // work with.
  let config: LocalAlertConfig = normalizeLocalAlertConfig(undefined)
  let loaded = false
  let creator = ''
  // Needs at least one kind in the list. The choice stays when another creator is shown.
  let chosen: GeneralAlertKind = generalAlertKinds[0]!
  /** One request after the other, so that each change builds on the one before. Made anew for another creator. */
  let requests = inTurn()
  const unpairedNote = element('p', {
    class: 'help',
    text: 'Connect this computer on Home to give your events sounds and pictures of their own. Tests work already.',
  })
  const settings = createAlertSettings({ overlayOrigin, save: change, add })

  function createRow(kind: GeneralAlertKind) {
    const summary = element('span', { class: 'caption' })
    const button = element(
      'button',
      { class: 'alertKind', onclick: () => choose(kind) },
      element('span', { text: kind.name }),
      summary,
    )
    // Tests the kind of its own row, which need not be the one whose settings are open.
    const test = createButton('Test', 'secondary', () => sendTest(kind), { 'aria-label': `Test: ${kind.name}` })
    return { kind, button, summary, root: element('li', {}, button, test) }
  }
  const rows = generalAlertKinds.map(createRow)

  const followRepeatWindow = createChoiceField('Repeat follow alerts for the same viewer', repeatChoices)
  const repeat = createSettingsForm<Pick<LocalAlertConfig, 'followRepeatWindow'>>({
    fields: { followRepeatWindow },
    texts: {
      loading: '',
      saved: 'Saved. This applies to new follows.',
      notSaved: 'Could not save this setting. It is unchanged; try again.',
    },
    // The bridge answers with the whole config, so this goes through take() like the rules do. If
    // it fails, config stays as it was.
    save: (wanted) => take(() => bridge.setFollowRepeatWindow(wanted.followRepeatWindow)),
  })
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
    settings.foot,
    element('div', { class: 'alertRepeat', 'data-needs-pairing': '' }, followRepeatWindow.root, repeat.foot),
  )

  function render(): void {
    for (const { kind, button, summary } of rows) {
      setText(summary, loaded ? alertSummary(config, kind.family) : '…')
      setAttribute(button, 'aria-current', String(kind === chosen))
    }
    // Without the loaded check, defaults could be edited and saved over rules that were not read
    // yet.
    const enabled = creator !== '' && loaded
    settings.update({ config, kind: chosen, creator, enabled })
    repeat.update({ creator, settings: config, locked: enabled ? [] : ['followRepeatWindow'] })
    show(unpairedNote, !creator)
  }

  function choose(kind: GeneralAlertKind): void {
    chosen = kind
    render()
  }

  /** Shows what the main process answers, unless another creator is shown by then. */
  async function take(ask: () => Promise<LocalAlertConfig>): Promise<void> {
    // The queue doubles as a mark of the creator: showCreator() replaces it, so a different one
    // later means that this request is out of date.
    const mine = requests
    const answer = await mine(() => {
      // A request that still waited when the creator changed must not reach the bridge, where it
      // would carry the old creator's change.
      if (mine !== requests) throw new Error('Creator changed. Reopen alerts before saving.')
      return ask()
    })
    // Here the request had already gone out, so only its answer is dropped. Otherwise the old
    // creator's alerts would appear under the new one.
    if (mine !== requests) return
    config = answer
    loaded = true
    render()
  }

  function change({ family }: GeneralAlertKind, fields: AlertRuleInput): Promise<void> {
    // The input is put together when its turn comes, so it starts from config as it stands then.
    // The given fields go last and win: with only soundAssetId given, the other values come from
    // the saved rule.
    return take(() => bridge.saveAlertRule({ ...generalRuleInput(config, family), ...fields }))
  }

  async function add(kind: LocalAlertAsset['kind']): Promise<void> {
    // Remembered before the file is chosen, because another row can be picked meanwhile and the
    // file belongs to this one.
    const target = chosen
    try {
      const asset = await bridge.chooseAlertAsset(kind)
      // No file was chosen, so nothing is saved and nothing is said.
      if (!asset) return
      await change(target, kind === 'sound' ? { soundAssetId: asset.id } : { visualAssetId: asset.id })
      settings.say(`${target.name}: saved.`, 'good')
    } catch (error) {
      settings.say(friendlyBridgeError(error, 'This file could not be added. Choose another one.'), 'bad')
    }
  }

  async function sendTest({ family }: GeneralAlertKind): Promise<void> {
    settings.say('Sending the test alert…')
    try {
      // Doesn't depend on a creator or a loaded config, so tests work on an unconnected computer
      // too, with the defaults.
      const { message } = await bridge.testAlert(testOf(config, family))
      // The test has been sent either way; this only decides whether to confirm it or to ask for a
      // browser source.
      if (sourceConnected()) settings.say(`✓ ${message} Keep the source visible in your broadcaster.`, 'good')
      else settings.say('No browser source is open yet. Add one as shown above, then test again.', 'waiting')
    } catch (error) {
      settings.say(friendlyBridgeError(error, 'The test alert could not be sent.'), 'bad')
    }
  }

  async function browse(target: 'browse' | 'terms'): Promise<void> {
    try {
      await bridge.browseAlertSounds(target)
      settings.say('Opened in your browser. Add the downloaded file to the alert that should play it.')
    } catch (error) {
      settings.say(friendlyBridgeError(error, 'Your browser could not open. Check your default browser.'), 'bad')
    }
  }

  render()
  return {
    root,
    async load() {
      const mine = requests
      await take(() => bridge.localAlertConfig()).catch((error) => {
        // A read that fails after the creator changed stays silent, including the error that
        // take() throws for a request it no longer sends.
        if (mine !== requests) return
        settings.say(friendlyBridgeError(error, 'Your alerts could not be read. Open this page again.'), 'bad')
      })
    },
    showCreator(next) {
      // Naming the same creator again keeps the config and the requests under way.
      if (next === creator) return
      creator = next
      // This makes take() turn away whatever is still open for the creator before.
      requests = inTurn()
      loaded = false
      config = normalizeLocalAlertConfig(undefined)
      render()
    },
  }
}
