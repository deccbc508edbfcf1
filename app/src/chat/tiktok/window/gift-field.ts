/*
 * Builds a text field for the name that narrows an alert, and turns it into a searchable gift
 * picker while TikTok gifts are offered. The shared gift choices hold the list; their change
 * callback refills the suggestions, and status changes redraw the buttons. Offering gifts loads
 * the list quietly, while the refresh button forces a new load and reports how it went. The typed
 * text remains the field's value, and the matching gift is worked out from it on demand.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createStatusLine,
  element,
  type SettingsField,
  setAttribute,
  setFlag,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { giftCatalogLabel, giftCatalogSummary, uniqueTikTokGift } from '../gift-choices.ts'
import type { TikTokGiftCatalogEntry } from '../gift-pictures.ts'
import type { GiftChoices } from './gift-choices.ts'

const wordings = {
  gift: { label: 'Specific TikTok gift (optional)', placeholder: 'Search gifts or type an exact name' },
  other: { label: 'Specific name (optional)', placeholder: 'Example: 100 Bits or Super Chat' },
}
const refreshHints = {
  ready: 'Refresh the available gift list from your signed-in TikTok session.',
  notReady: 'Connect Direct TikTok during a LIVE to refresh. Cached choices and saved sounds are kept.',
}

/** The name that narrows an alert. For a TikTok gift it offers the creator's gifts. */
export interface GiftField extends SettingsField<string> {
  /** The one gift that the typed name means. */
  readonly gift: TikTokGiftCatalogEntry | undefined
  offerGifts(offered: boolean): void
}

/**
 * Numbers the fields on the page: an input finds its datalist by id, so two fields with the same
 * id would share one list of suggestions.
 */
let fields = 0

/** `setUp` leads to where TikTok is connected. */
export function createGiftField(status: StatusView, choices: GiftChoices, setUp: () => void): GiftField {
  fields += 1
  const options = element('datalist', { id: `tiktokGifts${fields}` })
  const input = element('input', { type: 'text', maxLength: 100, autocomplete: 'off' })
  const root = createField(wordings.other.label, input)
  const label = root.querySelector('label')!
  const line = createStatusLine()
  const summary = element('p', { class: 'help' })
  const refresh = createButton('Refresh gifts', 'secondary', () => void refreshGifts())
  const connect = createButton('Set up TikTok', 'quiet', setUp)
  const foot = element('div', { class: 'formFoot' }, refresh, connect, line.root)
  root.append(options, summary, foot)
  let offered = false

  // Runs on status changes and, through drawGifts, on changes to the choices, because the refresh
  // button depends on both: it needs a creator, a connected Direct TikTok and no load under way.
  function draw(): void {
    const { directTikTok } = status.current ?? {}
    const ready = status.creator !== '' && directTikTok?.connected === true
    setFlag(refresh, 'disabled', !ready || choices.loading)
    setFlag(connect, 'disabled', status.creator === '')
    // Before a first status arrives the connection is undefined, which counts as not connected, so
    // the way to set it up is shown.
    show(connect, directTikTok?.connected !== true)
    setAttribute(refresh, 'title', ready ? refreshHints.ready : refreshHints.notReady)
  }

  function drawGifts(): void {
    options.replaceChildren(
      ...choices.gifts.map((gift) => element('option', { value: gift.name, label: giftCatalogLabel(gift) })),
    )
    setText(summary, choices.gifts.length > 0 ? giftCatalogSummary(choices.gifts) : '')
    draw()
  }

  // Forces a new load even if a list is already there. The list itself is drawn by drawGifts; this
  // handles just the status line.
  async function refreshGifts(): Promise<void> {
    const { creator } = status
    line.say('Refreshing TikTok gifts… Your saved sounds are kept.')
    try {
      await choices.load(true)
      line.say('')
    } catch (error) {
      // The creator was noted before the wait, so a failure that belongs to the previous one isn't
      // told to the next.
      if (creator !== status.creator) return
      line.say(friendlyBridgeError(error, 'Gift refresh failed; cached choices and saved sounds are kept.'), 'bad')
    }
  }

  choices.changed.add(drawGifts)
  status.draw(draw)
  const it: GiftField = {
    root,
    control: input,
    // Worked out at each read, so it follows both the typing and a list that arrives later. While
    // gifts aren't offered there is none, even if the text happens to equal a gift's name.
    get gift() {
      return offered ? uniqueTikTokGift(choices.gifts, input.value) : undefined
    },
    read: () => input.value.trim(),
    write: (value) => setValue(input, value),
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
    // Switches wording, suggestions and the gift controls together. The typed text is left as it
    // is.
    offerGifts(next) {
      offered = next
      const { label: words, placeholder } = next ? wordings.gift : wordings.other
      setText(label, words)
      setAttribute(input, 'placeholder', placeholder)
      setAttribute(input, 'list', next ? options.id : undefined)
      for (const part of [summary, foot]) show(part, next)
      // A list that can't be read now offers no names; any can be typed.
      if (next) choices.load().catch(() => {})
    },
  }
  // The starting state is set through the same switch: general wording, no suggestions, gift
  // controls hidden, and no load.
  it.offerGifts(false)
  return it
}
