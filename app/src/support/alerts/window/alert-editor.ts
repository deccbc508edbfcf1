import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  createButton,
  createNumberField,
  createOfferedField,
  createSelect,
  createSettingsForm,
  createSliderField,
  createToggleField,
  element,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createGiftSizeEditor } from '../../stream-events/window/index.ts'
import { alertCards, giftedSubDetail, isGeneralAlert, namedAlertEvents } from '../alert-cards.ts'
import {
  eventKey,
  type QuickDraft,
  type QuickTarget,
  quickChanges,
  quickDraft,
  quickStart,
  quickTargetOf,
  savedAlert,
  tiktokGiftPictureApplies,
  tiktokGiftPictureChoice,
} from '../alert-draft.ts'
import { alertSaveFeedback } from '../alert-save-feedback.ts'
import { type LocalAlertAsset, type LocalAlertRule, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { playedRule, privateAlertSample } from '../private-alert-sample.ts'
import type { AlertBook } from './alert-book.ts'
import { createAlertDecorationField } from './alert-decoration-field.ts'
import { createMediaField } from './alert-media-field.ts'
import { createAlertPreview } from './alert-preview.ts'
import { createSoundSample, createVisualSample } from './media-samples.ts'

export interface AlertEditorOptions {
  overlayOrigin: string
  book: AlertBook
  editing: Editing
  /** For the name of an alert that the creator added. */
  name: GiftField
  tiktokDirect(): boolean
  /** Plays the saved alert on stream. */
  test(rule: LocalAlertRule, say: (sentence: string) => void): void
  /** Runs when it was opened on an alert or closed. */
  moved(): void
}

export interface AlertEditor {
  readonly root: HTMLElement
  /** Nothing while it is closed. */
  readonly target: QuickTarget | undefined
  /** Opens it on an alert, within `place`. Whatever was not saved of another alert is gone. */
  open(target: QuickTarget, place: HTMLElement): void
  /** Moves it as it is. */
  stand(place: HTMLElement): void
  close(): void
}

const TIKTOK_GIFT = eventKey({ platform: 'tiktok', eventType: 'gift' })
/** Each comes from one platform, whichever that is. */
const ofOnePlatform = ['membership', 'shoutout', 'purchase', 'points-wheel']

const nothing = normalizeLocalAlertConfig(undefined)

const texts = {
  unpaired: 'Connect this computer to change alerts. Private previews remain available.',
  loading: 'Loading your alerts…',
  saved: 'Saved. Your alert uses this from the next event.',
  notSaved: 'Could not save this alert. Your saved alert is unchanged.',
  fresh: 'This alert is not customized yet. Choose a sound or picture, then Save.',
  notRemoved: 'Could not change this alert. Your saved alert is unchanged.',
  notAdded: 'Could not add this file. Your saved alert is unchanged.',
  confirm: 'Choose Confirm delete to remove this alert. Its sound and picture files stay on this computer.',
} as const

/** The one place in which an alert is changed, wherever it was opened from. */
export function createAlertEditor(options: AlertEditorOptions): AlertEditor {
  const { overlayOrigin, book, editing, name, tiktokDirect, test, moved } = options
  let target: QuickTarget | undefined
  /** Rises each time it is opened. */
  let visit = 0
  let busy = false
  /** The service may give the alert another id. */
  let saving = false
  let confirming = false
  let full = false

  const config = () => book.config ?? nothing
  const savedRule = () => target && savedAlert(target, config().rules)
  const ruleNow = () => target && (savedRule() ?? quickStart(target))

  const eyebrow = element('p', { class: 'alertEyebrow caption' })
  const heading = element('h3', { id: 'alertQuickTitle', tabIndex: -1 })
  const volume = createSliderField('Volume', { least: 0, most: 100, step: 5, unit: '%' })
  const fields = {
    soundAssetId: createMediaField({
      kind: 'sound',
      label: 'Sound',
      add: () => void addFile('sound'),
      sample: createSoundSample(overlayOrigin, () => volume.read() / 100),
    }),
    visualAssetId: createMediaField({
      kind: 'visual',
      label: 'Picture or video',
      add: () => void addFile('visual'),
      sample: createVisualSample(overlayOrigin),
    }),
    volume,
    durationSeconds: createSliderField('At most on screen', { least: 2, most: 60, step: 1, unit: 's' }),
    videoSoundEnabled: createToggleField('Play the video’s own sound', {
      help: 'It takes the place of any other sound.',
    }),
    audioStartSeconds: createNumberField('Start the sound at second', { least: 0, most: 600, step: 'any' }),
    event: createOfferedField('For'),
    detail: name,
    decoration: createAlertDecorationField(),
  }
  const preview = createAlertPreview(overlayOrigin, editing)
  const sampled = createSelect<PlatformId>(
    supportedSourcePlatforms.map((value) => ({ value, label: `as on ${platformNames[value]}` })),
    () => {},
    { 'aria-label': 'Sample platform', value: 'twitch' },
  )
  sampled.value = 'twitch'
  const guidance = element('p', { class: 'help', hidden: true })
  const tests = (['subscription', 'raid'] as const).map((moment) =>
    createButton(moment === 'raid' ? 'Test a raid' : 'Test a sub', 'quiet', () => play(undefined, moment)),
  )
  const remove = createButton('Reset', 'quiet', () => void removeRule())
  const more = createButton('Advanced options', 'secondary', () => showAll(!full))
  const onStream = createButton('Test on stream', 'quiet', testOnStream)

  const form = createSettingsForm<QuickDraft>({
    fields,
    texts: {
      ...texts,
      standing: () => (savedRule() ? '' : texts.fresh),
    },
    button: { label: 'Save', kind: 'primary' },
    actions: [more, remove],
    async save(_settings, _creator, edits) {
      if (!target) return
      const edited = target
      const changes = quickChanges(edited, edits)
      if (edits.detail !== undefined || edits.event !== undefined) changes.giftId = name.gift?.giftId ?? ''
      saving = true
      try {
        await book.edit(quickStart(edited), changes)
      } catch (error) {
        throw new Error(alertSaveFeedback(error))
      } finally {
        saving = false
      }
      if (target !== edited) return
      const { platform = edited.platform, eventType = edited.eventType, detail = edited.detail } = changes
      Object.assign(edited, { platform, eventType, detail })
      const rule = savedRule()
      if (!rule) return
      Object.assign(edited, { ruleId: rule.id }, quickTargetOf(rule, alertCards(config())))
      entitle(edited)
      moved()
    },
    adapt(draft) {
      const { assets } = config()
      const visual = assets.find(({ id }) => id === draft.visualAssetId)
      show(fields.videoSoundEnabled.root, visual?.mimeType.startsWith('video/') === true)
      offerGifts(draft.event === TIKTOK_GIFT)
      fields.decoration.offer(editing.ready ? editing.layout.design : undefined, draft.visualAssetId !== '')
      for (const button of tests) show(button, fields.decoration.on)
    },
  })

  const sizes = createGiftSizeEditor({
    // A new alert gets its id with its first save, and is the same alert still.
    rule: () => target && { ...ruleNow(), id: String(visit) },
    assets: () => config().assets,
    paired: () => book.creator !== '',
    tiktokDirect,
    save: async (giftRanges) => {
      if (target) await book.edit(quickStart(target), { giftRanges })
    },
    preview: ({ minimum }) => play(minimum),
  })

  fields.event.offer(
    namedAlertEvents().map(({ platform, label, events }) =>
      element(
        'optgroup',
        { label },
        ...events.map((event) =>
          element('option', { value: eventKey({ platform, ...event }), text: `${label}: ${event.label}` }),
        ),
      ),
    ),
  )

  // The sound that was just picked is meant to be heard.
  fields.soundAssetId.root.addEventListener('change', () => {
    if (!fields.soundAssetId.read() || !fields.videoSoundEnabled.read()) return
    fields.videoSoundEnabled.write(false)
    tellOfEdit(fields.videoSoundEnabled.root)
  })

  const own = element('div', { class: 'alertFields' }, fields.event.root, name.root)
  const extras = element('div', { class: 'alertFields' }, own, fields.audioStartSeconds.root)
  const root = element(
    'section',
    { class: 'card alertEditor', 'aria-labelledby': heading.id, hidden: true },
    element(
      'header',
      { class: 'cardHead' },
      element('div', {}, eyebrow, heading),
      createButton('Close', 'quiet', () => close(), { 'data-aq-close': '' }),
    ),
    element(
      'div',
      { class: 'alertEditorColumns' },
      element(
        'div',
        { class: 'alertFields' },
        fields.soundAssetId.root,
        fields.visualAssetId.root,
        fields.videoSoundEnabled.root,
        element('div', { class: 'fieldRow' }, volume.root, fields.durationSeconds.root),
        extras,
        fields.decoration.root,
        sizes.root,
      ),
      element(
        'div',
        { class: 'alertStagePart' },
        preview.root,
        element(
          'div',
          { class: 'actions' },
          createButton('Preview', 'secondary', () => play()),
          sampled,
          ...tests,
          onStream,
        ),
        guidance,
      ),
    ),
    form.foot,
  )

  function tellOfEdit(field: HTMLElement): void {
    field.dispatchEvent(new Event('change', { bubbles: true }))
  }

  let gifts = false
  function offerGifts(offered: boolean): void {
    if (offered === gifts) return
    gifts = offered
    name.offerGifts(offered)
  }

  function entitle({ eyebrow: where, title }: QuickTarget): void {
    setText(eyebrow, where)
    setText(heading, title)
  }

  /** What the alert shows or plays without a choice of its own. */
  function offerMedia(rule: LocalAlertRule): void {
    const { assets, rules } = config()
    const { soundAssetId = '', visualAssetId = '', ...bare } = rule
    const played = playedRule(bare as LocalAlertRule, rules)
    const without = (kind: string, id: string | undefined, plays: string) => {
      const inherited = assets.find((asset) => asset.id === id)
      return inherited ? `No ${kind} of its own (${plays} ${inherited.name})` : `No ${kind}`
    }
    fields.soundAssetId.offer(config(), soundAssetId, without('sound', played.soundAssetId, 'plays'))
    const applies = target !== undefined && tiktokGiftPictureApplies(target)
    const special = applies ? [{ id: tiktokGiftPictureChoice, name: 'TikTok gift picture (received gift)' }] : []
    const visual = quickDraft(rule).visualAssetId || visualAssetId
    fields.visualAssetId.offer(config(), visual, without('picture', played.visualAssetId, 'shows'), special)
  }

  /** An alert that was deleted elsewhere isn't brought back by a form that is still open. */
  function followDeletion(): void {
    if (!target?.ruleId || isGeneralAlert({ id: target.ruleId }) || !book.config || saving || savedRule()) return
    if (target.builtIn) {
      target.ruleId = ''
      visit += 1
    } else close()
  }

  function update(): void {
    followDeletion()
    const rule = ruleNow()
    show(root, target !== undefined)
    if (!target || !rule) return
    const saved = savedRule()
    offerMedia(rule)
    form.update({
      creator: book.creator,
      subject: String(visit),
      settings: book.config && quickDraft(rule),
      locked: busy ? (Object.keys(fields) as (keyof QuickDraft)[]) : [],
    })
    sizes.render()
    const added = !target.builtIn
    setText(remove, added ? (confirming ? 'Confirm delete' : 'Delete') : 'Reset')
    show(remove, saved !== undefined)
    setFlag(remove, 'disabled', busy || book.creator === '')
    const { platform, eventType } = target
    const wheel = eventType === 'points-wheel'
    for (const field of [fields.visualAssetId, fields.decoration]) show(field.root, !wheel)
    show(sampled, platform === 'all' && !ofOnePlatform.includes(eventType))
    show(extras, full)
    show(own, hasOwnName(target))
    setAttribute(more, 'aria-expanded', String(full))
  }

  function showAll(all: boolean): void {
    full = all
    update()
  }

  function play(amount?: number, moment?: string): void {
    const rule = ruleNow()
    if (!target || !rule) return
    const changes = form.draft ? quickChanges(target, editsOf(quickDraft(rule), form.draft)) : {}
    const draft = { ...rule, ...changes } as LocalAlertRule
    if (draft.eventType === 'points-wheel' && !draft.soundAssetId) {
      form.say('Import or select your wheel sound first.', 'waiting')
      return
    }
    const sample = privateAlertSample(draft, config(), { amount, platform: sampled.value as PlatformId })
    preview.play({ alert: sample.alert, ...(moment && { moment }) })
    setText(guidance, sample.guidance)
    show(guidance, true)
  }

  function testOnStream(): void {
    const rule = savedRule() ?? (target && isGeneralAlert({ id: target.ruleId }) ? quickStart(target) : undefined)
    if (rule) test(rule, form.say)
    else form.say('Save this alert before testing. The test can appear on your broadcast.', 'waiting')
  }

  /** Does something that changes more than the form, and says how it went unless another alert is open by then. */
  async function work(task: () => Promise<void>, failure: string): Promise<void> {
    if (busy) return
    const opened = visit
    busy = true
    update()
    try {
      await task()
    } catch (error) {
      if (opened === visit) form.say(friendlyBridgeError(error, failure), 'bad')
    } finally {
      busy = false
      update()
    }
  }

  function addFile(kind: LocalAlertAsset['kind']): Promise<void> {
    const opened = visit
    return work(async () => {
      const asset = await book.addFile(kind)
      if (!asset || opened !== visit) return
      busy = false
      update()
      const field = kind === 'sound' ? fields.soundAssetId : fields.visualAssetId
      field.write(asset.id)
      tellOfEdit(field.root)
      form.say(`${asset.name} added. Save to use it for this alert.`, 'waiting')
    }, texts.notAdded)
  }

  async function removeRule(): Promise<void> {
    const rule = savedRule()
    if (!target || !rule || busy) return
    if (!target.builtIn && !confirming) {
      confirming = true
      update()
      return form.say(texts.confirm, 'waiting')
    }
    confirming = false
    const removed = target
    form.say(removed.builtIn ? 'Resetting…' : 'Deleting…')
    await work(async () => {
      await book.remove(rule.id)
      if (target !== removed) return
      if (!removed.builtIn) return close()
      visit += 1
      update()
      form.say('Reset. This alert uses its default again.', 'good')
    }, texts.notRemoved)
  }

  function close(): void {
    target = undefined
    visit += 1
    preview.clear()
    update()
    moved()
  }

  function stand(place: HTMLElement): void {
    if (root.parentElement === place) return
    // A frame that is moved loads anew.
    preview.clear()
    place.append(root)
    if (target) preview.open()
  }

  book.changed.add(update)
  let design: unknown
  editing.onChange(() => {
    const next = editing.ready ? editing.layout.design : undefined
    if (target && next !== design) update()
    design = next
  })
  return {
    root,
    get target() {
      return target
    },
    open(next, place) {
      stand(place)
      target = { ...next }
      visit += 1
      confirming = false
      entitle(next)
      show(guidance, false)
      update()
      moved()
      preview.open()
      requestAnimationFrame(() => {
        const fits = root.offsetHeight < innerHeight * 0.8
        root.scrollIntoView({ block: fits ? 'nearest' : 'start' })
        heading.focus({ preventScroll: true })
      })
    },
    stand,
    close,
  }
}

/** A built-in alert is for all events of its kind; gifted subs are always called so. */
function hasOwnName({ builtIn, detail }: QuickTarget): boolean {
  return !builtIn && detail !== giftedSubDetail
}

function editsOf(before: QuickDraft, after: QuickDraft): Partial<QuickDraft> {
  const keys = Object.keys(after) as (keyof QuickDraft)[]
  const changed = keys.filter((key) => JSON.stringify(before[key]) !== JSON.stringify(after[key]))
  return Object.fromEntries(changed.map((key) => [key, after[key]]))
}
