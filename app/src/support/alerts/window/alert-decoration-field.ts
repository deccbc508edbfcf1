/*
 * Edits how an alert is decorated with parts of the project's design. The decoration, the design
 * and whether there is a picture are held here, and drawing derives the switches, sliders and
 * sentences from them. A choice by the creator goes through one function that stores it, draws
 * again and sends a change event; values written by the caller are drawn without that event.
 */
import { listText } from '../../../base/core/counted.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import {
  createSliderField,
  createSwitch,
  element,
  type SettingsField,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  type AlertDecoration,
  type AlertDecorationOffer,
  alertDecorationOffer,
  alertDecorationOn,
  alertDecorationValues,
  type OfferedPart,
} from '../alert-decoration.ts'

export interface AlertDecorationField extends SettingsField<AlertDecoration> {
  /** The alert is decorated as it is set now. */
  readonly on: boolean
  /** Shows what the project's design has for an alert with or without a picture; nothing without a design. */
  offer(design: unknown, hasMedia: boolean): void
}

/** What the switch adds, in a sentence. */
function helpOf({ name, seasonal, parts }: AlertDecorationOffer, hasMedia: boolean): string {
  const deed = hasMedia
    ? `Adds parts of ${name} around your picture or video. Your art stays on top and is never covered or cropped.`
    : `Shows this alert as a card in ${seasonal ? name : "your design's colours"}.`
  const offered = parts.map(({ key, label }) => (key === 'frame' ? 'a frame' : label.toLowerCase()))
  return `${deed} ${seasonal ? name : 'Your colour design'} offers ${listText(offered)}.`
}

function reactionsOf(design: unknown, { seasonal }: AlertDecorationOffer): string {
  const reactions = isRecord(design) ? design.spookyReactions : undefined
  // A seasonal design needs the setting to be exactly true, any other design only not false. With
  // the setting absent, a seasonal design stays still and another one reacts.
  if (reactions === false || (seasonal && reactions !== true))
    return 'Design reactions are off, so decorations stay still during subs and raids. Turn them on in your design.'
  return 'Decorations react to follows, subs, gifts and raids. Reduced motion keeps them still.'
}

const NO_OFFER =
  "Your project's design has no decorations to add. Choose a design in Project Editor to decorate your alerts."

/** Which parts of the project's design dress the alert. */
export function createAlertDecorationField(): AlertDecorationField {
  let decoration: AlertDecoration = {}
  let design: unknown
  let hasMedia = false
  let shownParts = ''
  let rows: { update(): void; enable(enabled: boolean): void }[] = []
  let enabled = true

  const power = createSwitch('', (on) => change({ on }))
  // The switch is made without words because they depend on the picture; drawing fills them in
  // here. This relies on the markup that the switch is built with.
  const label = power.root.querySelector('.switchWords > span')!
  const note = element('p', { class: 'help' })
  const reactions = element('p', { class: 'help' })
  const parts = element('ul', { class: 'alertParts', 'aria-label': 'Parts of the design' })
  const root = element('div', { class: 'alertDecoration' }, power.root, note, parts, reactions)

  /** From the first choice on the alert holds them all, so that a picture that joins later changes none. */
  function change(choice: AlertDecoration): void {
    // Later entries win: the switch as shown, then the values in force, then the new choice. With
    // an amount of 50 in force, a choice of 70 for it stores 70 and leaves the other parts as they
    // were.
    decoration = { on: power.input.checked, ...alertDecorationValues(decoration, hasMedia), ...choice }
    draw()
    root.dispatchEvent(new Event('change', { bubbles: true }))
  }

  function createPart({ key, label: name, detail, amount }: OfferedPart) {
    const part = createSwitch(name, (on) => change({ [key]: on }), detail)
    const slider = amount && createSliderField('Amount', { least: 0, most: 100, step: 5, unit: '%' })
    slider?.control.addEventListener('change', (event) => {
      // The slider's own event would reach listeners before the new amount is stored. They hear
      // the one sent from the root instead, when reading already gives the new value.
      event.stopPropagation()
      if (amount) change({ [amount]: slider.read() })
    })
    parts.append(element('li', {}, part.root, slider?.root))
    return {
      update() {
        const values = alertDecorationValues(decoration, hasMedia)
        part.input.checked = values[key]
        if (slider && amount) slider.write(values[amount])
        if (slider) show(slider.root, values[key])
      },
      enable(on: boolean) {
        setFlag(part.input, 'disabled', !on)
        slider?.enable(on)
      },
    }
  }

  function draw(): void {
    const offer = alertDecorationOffer(design)
    for (const part of [power.root, parts, reactions]) show(part, offer !== undefined)
    if (!offer) {
      setText(note, NO_OFFER)
      return
    }
    const on = alertDecorationOn(decoration, design, hasMedia)
    power.input.checked = on
    setText(label, hasMedia ? 'Decorate this alert' : 'Show a framed card')
    setText(note, helpOf(offer, hasMedia))
    setText(reactions, reactionsOf(design, offer))
    show(reactions, on)
    show(parts, on)
    // Rows are built anew only when the collection or its part keys differ. Drawing follows each
    // choice, and replacing the rows every time would take the focus from the control in use.
    const wanted = `${offer.collection}|${offer.parts.map(({ key }) => key).join()}`
    if (wanted !== shownParts) {
      shownParts = wanted
      parts.replaceChildren()
      rows = offer.parts.map(createPart)
      // Fresh rows know nothing of an earlier call that disabled the field, so the remembered
      // state is applied to them.
      enable(enabled)
    }
    for (const row of rows) row.update()
  }

  function enable(on: boolean): void {
    enabled = on
    setFlag(power.input, 'disabled', !on)
    for (const row of rows) row.enable(on)
  }

  draw()
  return {
    root,
    control: power.input,
    // Worked out with the design and picture, so it can differ from the stored decoration, which
    // may not hold a choice yet.
    get on() {
      return alertDecorationOn(decoration, design, hasMedia)
    },
    read: () => decoration,
    write(value) {
      decoration = value
      draw()
    },
    enable,
    offer(nextDesign, withMedia) {
      // Designs are compared by identity: one that was altered in place counts as the same and is
      // not drawn again.
      if (design === nextDesign && hasMedia === withMedia) return
      design = nextDesign
      hasMedia = withMedia
      draw()
    },
  }
}
