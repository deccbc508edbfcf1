import './gift-size-editor.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createNumberField,
  createSelect,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  type GiftRange,
  type GiftRangePlatform,
  type GiftTrigger,
  giftRangeLabel,
  giftRangeLimit,
  giftRangeMaximumAmount,
  giftRangePlatform,
  giftRangesUnavailable,
  giftRangeUnits,
  normalizeGiftRanges,
} from '../gift-ranges.ts'

interface SizedRule extends GiftTrigger {
  id: string
  giftRanges?: GiftRange[]
}

interface SizeMedium {
  id: string
  kind: 'sound' | 'visual'
  name: string
}

export interface GiftSizeEditorHost {
  /** The alert whose sizes are edited; nothing while none is open. */
  rule(): SizedRule | undefined
  assets(): readonly SizeMedium[]
  paired(): boolean
  /** Once it settles, `rule` answers with what is saved. */
  save(ranges: GiftRange[]): Promise<void>
  /** Plays a gift of that size for the creator alone. */
  preview(range: GiftRange): void
  tiktokDirect?(): boolean
}

export interface GiftSizeEditor {
  readonly root: HTMLElement
  /** Shows what the host answers now. */
  render(): void
}

const dollarHelp: Partial<Record<GiftRangePlatform, string>> = {
  youtube: ' Use whole dollars: 5 to 9 covers US$5.00 to US$9.99. Super Chats paid in another currency use this alert.',
  rumble: ' Use whole dollars: 5 to 9 covers $5.00 to $9.99.',
}

const introduction = (platform: GiftRangePlatform) =>
  `Give bigger gifts their own sound and picture, by ${giftRangeUnits[platform].many}.${dollarHelp[platform] ?? ''} Amounts no range covers use this alert's own sound and picture. Size ranges work in Tavrin for Windows; Tavrin Sprig plays this alert for every amount.`

const saved = "Size range saved. Amounts no range covers use this alert's own sound and picture."

/** Lets bigger gifts bring a sound and a picture of their own. It shows for a platform's own gift alert alone. */
export function createGiftSizeEditor(host: GiftSizeEditorHost): GiftSizeEditor {
  /** The range that the form is open on; -1 for a new one. */
  let editing = -1
  let busy = false
  let shown = ''
  const help = element('p', { class: 'help' })
  const list = element('ul', { class: 'rows' })
  const add = createButton('Add a size range', 'secondary', () => open(-1))
  const limits = { least: 1, most: giftRangeMaximumAmount }
  const from = createNumberField('From', limits)
  const to = createNumberField('Up to (empty: no upper amount)', limits)
  const sound = createSelect([], () => {})
  const picture = createSelect([], () => {})
  const save = createButton('Save range', 'secondary', () => void saveForm())
  const form = element(
    'div',
    { class: 'giftSizeForm', role: 'group', 'aria-label': 'Size range', hidden: true },
    element(
      'div',
      { class: 'fieldRow' },
      ...[from.root, to.root, createField('Sound', sound), createField('Picture', picture)],
    ),
    element('div', { class: 'actions' }, save, createButton('Cancel', 'quiet', cancel)),
  )
  const status = createStatusLine()
  const root = element(
    'section',
    { class: 'giftSizes', 'aria-label': 'Gift sizes' },
    ...[element('h4', { text: 'Gift sizes' }), help, list, add, form, status.root],
  )

  function close(): void {
    editing = -1
    show(form, false)
  }

  function cancel(): void {
    close()
    status.say('')
    add.focus()
  }

  function offer(select: HTMLSelectElement, kind: SizeMedium['kind'], own: string, chosen = ''): void {
    const choices = [{ id: '', name: own }, ...host.assets().filter((asset) => asset.kind === kind)]
    select.replaceChildren(...choices.map(({ id, name }) => element('option', { value: id, text: name })))
    select.value = choices.some(({ id }) => id === chosen) ? chosen : ''
  }

  function open(index: number): void {
    const rule = host.rule()
    if (!rule) return
    editing = index
    const range = rule.giftRanges?.[index]
    from.write(range?.minimum ?? Number.NaN)
    to.write(range?.maximum ?? Number.NaN)
    offer(sound, 'sound', "Use this alert's sound", range?.soundAssetId)
    offer(picture, 'visual', "Use this alert's picture", range?.visualAssetId)
    show(form, true)
    status.say('')
    from.control.focus()
  }

  async function saveForm(): Promise<void> {
    const rule = host.rule()
    if (!rule) return
    const maximum = to.read()
    const range = {
      minimum: from.read(),
      ...(!Number.isNaN(maximum) && { maximum }),
      ...(sound.value && { soundAssetId: sound.value }),
      ...(picture.value && { visualAssetId: picture.value }),
    }
    const ranges = [...(rule.giftRanges ?? [])]
    ranges.splice(editing < 0 ? ranges.length : editing, 1, range)
    try {
      const valid = normalizeGiftRanges(ranges)
      await keep(
        valid.sort((one, other) => one.minimum - other.minimum),
        saved,
      )
    } catch (error) {
      status.say((error as Error).message, 'bad')
    }
  }

  async function keep(ranges: GiftRange[], success: string): Promise<void> {
    if (busy) return
    busy = true
    render()
    status.say('Saving…')
    const target = shown
    try {
      await host.save(ranges)
      if (target !== shown) return
      close()
      status.say(success, 'good')
    } catch (error) {
      if (target !== shown) return
      status.say(friendlyBridgeError(error, 'Could not save the size ranges. Your saved alert is unchanged.'), 'bad')
    } finally {
      busy = false
      render()
    }
  }

  function mediaName(id: string | undefined, own: string): string {
    return id ? (host.assets().find((asset) => asset.id === id)?.name ?? 'missing file') : own
  }

  function createRow(range: GiftRange, index: number, platform: GiftRangePlatform, editable: boolean): HTMLElement {
    const { soundAssetId, visualAssetId } = range
    const label = giftRangeLabel(range, platform)
    const button = (name: string, press: () => void) =>
      createButton(name, 'quiet', press, { 'aria-label': `${name} ${label}`, disabled: busy || !host.paired() })
    const others = () => (host.rule()?.giftRanges ?? []).filter((_, other) => other !== index)
    return element(
      'li',
      { class: 'row' },
      element(
        'div',
        {},
        element('strong', { text: label }),
        element('div', {
          class: 'caption',
          text: `Sound: ${mediaName(soundAssetId, "This alert's sound")} · Picture: ${mediaName(visualAssetId, "This alert's picture")}`,
        }),
      ),
      element(
        'div',
        { class: 'rowActions' },
        createButton('Preview', 'quiet', () => host.preview(range), { 'aria-label': `Preview ${label}` }),
        editable ? button('Edit', () => open(index)) : undefined,
        button('Delete', () => void keep(others(), 'Size range deleted.')),
      ),
    )
  }

  function render(): void {
    const rule = host.rule()
    const platform = giftRangePlatform(rule)
    show(root, platform !== undefined)
    if (!rule || !platform) {
      shown = ''
      return
    }
    if (shown !== rule.id) {
      shown = rule.id
      close()
      status.say('')
    }
    const notice = giftRangesUnavailable(platform, { tiktokDirect: host.tiktokDirect?.() === true })
    if (notice) close()
    setText(help, notice || introduction(platform))
    const { giftRanges: ranges = [] } = rule
    const rows = ranges.map((range, index) => createRow(range, index, platform, !notice))
    const none = element('li', { class: 'help', text: 'No size ranges yet. Every amount uses this alert.' })
    list.replaceChildren(...(rows.length > 0 ? rows : [none]))
    const locked = busy || !host.paired()
    show(add, !notice)
    setFlag(add, 'disabled', locked || ranges.length >= giftRangeLimit)
    setFlag(save, 'disabled', locked)
  }

  render()
  return { root, render }
}
