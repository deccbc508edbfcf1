import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createSegmentsField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
  type SettingsField,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { LocalAlertConfig } from '../../alerts/local-alert-config.ts'
import { createAlertPreview } from '../../alerts/window/index.ts'
import {
  type ChannelPointCard,
  channelPointDraft,
  channelPointDraftProblem,
  channelPointLookChoices,
  channelPointSoundChoices,
  defaultChannelPointTemplate,
  kickLookNote,
} from '../reward-cards.ts'
import { type ChannelPointAlertSetting, providerNames } from '../reward-records.ts'
import { rewardSample } from '../reward-sample.ts'
import type { RewardBook } from './reward-book.ts'

type RewardDraft = Pick<ChannelPointAlertSetting, 'enabled' | 'template' | 'sound' | 'graphicStyle' | 'readAloud'>

const texts = {
  unpaired: 'Connect this computer in Connection Center to load your rewards and edit their alerts.',
  saved: 'Saved. The next redemption of this reward uses this alert.',
  notSaved: 'Could not save this alert. Choose Load platform rewards to see what was kept.',
  resetting: 'Resetting…',
  reset: 'Reset. This reward uses the default alert again.',
  notReset: 'Could not reset this alert. Choose Load platform rewards to see what was kept.',
  aloud: 'Uses your tavrin voice and your chat moderation; only for rewards that ask viewers for text.',
  sample: 'Sample viewer and message.',
  off: 'This alert is off; redemptions still appear in your activity feed.',
  alone: 'Nothing is sent to your stream from this preview.',
  twitchIcon: 'Your alert shows the reward’s Twitch icon.',
  noIcon: 'This reward has no Twitch icon; your alert uses the Twitch look.',
} as const

export interface RewardAlertEditorOptions {
  overlayOrigin: string
  editing: Editing
  book: RewardBook
  /** Media of the creator's own can play in place of a reward's sound and look. */
  alerts(): Pick<LocalAlertConfig, 'rules' | 'assets'>
  /** Runs when it was opened on a reward or closed. */
  moved(): void
  /** Says what happened to a reward that has gone with its alert. */
  gone(): void
}

export interface RewardAlertEditor {
  readonly root: HTMLElement
  /** The reward's key; empty while it is closed. */
  readonly open: string
  /** Whatever was not saved of another reward is gone. */
  edit(card: ChannelPointCard): void
  close(): void
  render(): void
}

function createTemplateField(): SettingsField<string> {
  const field = createTextField('What it says', {
    placeholder: defaultChannelPointTemplate,
    help: '{viewer}, {reward} and {cost} are filled in when somebody redeems it.',
  })
  return { ...field, fault: () => channelPointDraftProblem({ template: field.read() }) || undefined }
}

/** One reward's own words, sound and look, beside what the stream will play. */
export function createRewardAlertEditor(options: RewardAlertEditorOptions): RewardAlertEditor {
  const { overlayOrigin, editing, book, alerts, moved, gone } = options
  let card: ChannelPointCard | undefined
  /** Rises each time it is opened. */
  let visit = 0
  let busy = false
  let loading = false

  const platform = element('p', { class: 'caption' })
  const heading = element('h4', { id: 'rewardAlertTitle', tabIndex: -1, dir: 'auto' })
  const lookHint = element('p', { class: 'help' })
  const note = element('p', { class: 'help' })
  const preview = createAlertPreview(overlayOrigin, editing)
  const fields = {
    enabled: createToggleField('Play an alert for this reward'),
    template: createTemplateField(),
    sound: createSegmentsField('Sound', channelPointSoundChoices),
    graphicStyle: createSegmentsField('Look', channelPointLookChoices),
    readAloud: createToggleField('Read the viewer’s message aloud', { help: texts.aloud }),
  }
  fields.graphicStyle.root.append(lookHint)
  const reset = createButton('Reset alert', 'quiet', () => void resetAlert(), { 'data-action': 'reset' })
  const form = createSettingsForm<RewardDraft>({
    fields,
    texts,
    button: { label: 'Save alert', kind: 'primary' },
    actions: [reset],
    save: (draft) => book.save({ ...channelPointDraft(card!), ...draft }),
    look: () => book.load(),
    adapt: ({ enabled }) => setText(note, `${enabled ? texts.sample : texts.off} ${texts.alone}`),
  })

  const columns = element(
    'div',
    { class: 'alertEditorColumns' },
    element('div', { class: 'alertFields' }, ...Object.values(fields).map((field) => field.root)),
    element(
      'div',
      { class: 'alertStagePart' },
      preview.root,
      element(
        'div',
        { class: 'actions' },
        createButton('Preview', 'secondary', () => play()),
      ),
      note,
    ),
  )
  const root = element(
    'section',
    { class: 'card alertEditor', 'aria-labelledby': heading.id, hidden: true },
    element(
      'header',
      { class: 'cardHead' },
      element('div', {}, platform, heading),
      createButton('Close', 'quiet', close, { 'data-action': 'close' }),
    ),
    columns,
    form.foot,
  )
  // What was just chosen is meant to be seen; only a sound is meant to be heard.
  for (const [name, field] of Object.entries(fields)) {
    if (name !== 'readAloud') field.root.addEventListener('change', () => play(name === 'sound'))
  }

  function play(aloud = true): void {
    const { draft } = form
    if (!card || !draft) return
    const alert = rewardSample(card, { ...channelPointDraft(card), ...draft }, alerts())
    preview.play({ alert: aloud ? alert : { ...alert, volume: 0, videoSoundEnabled: false } })
  }

  async function resetAlert(): Promise<void> {
    if (!card?.saved || busy) return
    const [mine, { key }] = [visit, card]
    busy = true
    render()
    form.say(texts.resetting)
    let failure = ''
    try {
      await book.reset(card)
    } catch (error) {
      failure = friendlyBridgeError(error, texts.notReset)
    }
    busy = false
    if (mine !== visit) return render()
    if (failure) {
      render()
      return form.say(failure, 'bad')
    }
    const next = book.cards.find((known) => known.key === key)
    if (!next) {
      close()
      return gone()
    }
    edit(next)
    form.say(texts.reset, 'good')
  }

  function edit(next: ChannelPointCard): void {
    if (!book.creator) return
    visit += 1
    card = next
    preview.clear()
    preview.open()
    render()
    moved()
    root.scrollIntoView({ block: 'nearest' })
    heading.focus({ preventScroll: true })
  }

  function close(): void {
    if (!card) return
    visit += 1
    card = undefined
    preview.clear()
    render()
    moved()
  }

  function render(): void {
    if (card && !book.creator) {
      close()
      return
    }
    show(root, card !== undefined)
    if (!card) return
    // Whoever loads the rewards again sees what was kept, and needs no word about a failed save.
    if (loading && !book.loading && !book.trouble) form.say('')
    loading = book.loading
    // A reward that is in no list any more keeps its editor until the creator closes it.
    card = book.cards.find(({ key }) => key === card?.key) ?? card
    const { provider, title, image, saved } = card
    setText(platform, `${providerNames[provider]} reward`.toUpperCase())
    setText(heading, title)
    setText(lookHint, provider === 'kick' ? kickLookNote : image ? texts.twitchIcon : texts.noIcon)
    setFlag(reset, 'disabled', !saved || busy)
    form.update({
      creator: book.creator,
      subject: String(visit),
      settings: channelPointDraft(card),
      locked: busy ? (Object.keys(fields) as (keyof RewardDraft)[]) : [],
    })
  }

  return {
    root,
    get open() {
      return card?.key ?? ''
    },
    edit,
    close,
    render,
  }
}
