/*
 * Builds the elements of one platform's row once and afterwards only updates them from a
 * RaidRowView. Presses go out through the RaidRowPresses callbacks, and their effect comes back as
 * a new view passed to draw. The row keeps no raid state of its own; the typed channel lives in
 * the input, which draw never overwrites.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import {
  allowUnless,
  createButton,
  createField,
  element,
  setAttribute,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { RaidPlatform } from '../raid-request.ts'
import type { RaidRowView, RaidTone } from '../raid-view.ts'

export interface RaidRowPresses {
  /** The channel as it was typed. */
  send(typed: string): void
  takeBack(): void
  connect(): void
}

/**
 * Limits typing in the field only, through maxLength; a text within it can still be no valid name.
 */
const longestNames: Readonly<Record<RaidPlatform, number>> = { twitch: 40, kick: 50 }

/**
 * Maps a view's tone to the state names of the status line; satisfies makes a newly added tone
 * without an entry a type error.
 */
const states = { '': 'quiet', done: 'good', error: 'bad' } as const satisfies Record<RaidTone, string>

export interface RaidRow {
  readonly root: HTMLElement
  readonly input: HTMLInputElement
  readonly primary: HTMLButtonElement
  readonly connect: HTMLButtonElement
  draw(view: RaidRowView): void
}

/** One platform of the raid tool: the channel to raid, and what came of it. */
export function createRaidRow(platform: RaidPlatform, presses: RaidRowPresses): RaidRow {
  const name = platformNames[platform]
  const title = element('h5', { id: `raidTitle-${platform}`, text: name })
  const saved = element('span', { class: 'raidSaved', dir: 'auto' })
  const input = element('input', {
    type: 'text',
    maxLength: longestNames[platform],
    placeholder: 'channel name',
    autocomplete: 'off',
    spellcheck: false,
  })
  // As a submit button it takes the same path as Enter in the field, through the form's onsubmit.
  const primary = element('button', { type: 'submit', class: 'secondary hurried' })
  const form = element(
    'form',
    {
      class: 'raidForm',
      noValidate: true,
      // Without preventDefault the browser would submit the form itself and leave the page. The
      // text is passed on untrimmed.
      onsubmit(event: SubmitEvent) {
        event.preventDefault()
        presses.send(input.value)
      },
    },
    createField(`${name} channel to raid`, input),
    primary,
  )
  const connectWords = element('p')
  // Starts without a label, because "Connect" or "Reconnect" is known only from the view.
  const connect = createButton('', 'secondary', presses.connect, { class: 'secondary hurried' })
  const connectLine = element('div', { class: 'raidConnect', hidden: true }, connectWords, connect)
  const hint = element('p', { class: 'caption raidHint', hidden: true })
  const result = element('p', { class: 'statusLine raidResult', role: 'status', dir: 'auto', hidden: true })
  const secondary = createButton('', 'secondary', presses.takeBack, { class: 'secondary hurried', hidden: true })

  // Hidden until the first view with shown set, so no unlabelled buttons appear.
  const root = element(
    'section',
    { class: 'raidRow', 'data-raid-platform': platform, 'aria-labelledby': title.id, hidden: true },
    element('header', { class: 'raidHead' }, title, saved),
    form,
    connectLine,
    hint,
    element('div', { class: 'raidOutcome' }, result, secondary),
  )

  function draw(view: RaidRowView): void {
    show(root, view.shown)
    // A hidden row keeps its old texts, which are replaced before it is seen again because the
    // next shown view runs through every line below.
    if (!view.shown) return
    setText(saved, view.saved)
    show(form, view.form)
    show(connectLine, view.connect !== undefined)
    // The line is hidden when connect is undefined, and its words are emptied too.
    setText(connectWords, view.connect?.text ?? '')
    setText(connect, view.connect?.button ?? '')
    setFlag(input, 'disabled', view.inputDisabled)
    setText(primary, view.primary.label)
    allowUnless(primary, view.primary.title, view.primary.disabled)
    setAttribute(primary, 'aria-busy', String(view.primary.busy))
    setText(hint, view.hint)
    show(hint, view.hint !== '')
    show(secondary, view.secondary !== undefined)
    setText(secondary, view.secondary?.label ?? '')
    // The label on the button is short, such as "Undo (0:02)"; the aria text also names the
    // platform.
    setAttribute(secondary, 'aria-label', view.secondary?.aria)
    setFlag(secondary, 'disabled', view.secondary?.disabled ?? false)
    setState(result, states[view.result.tone], view.result.text)
    // An empty text hides the line whatever its tone.
    show(result, view.result.text !== '')
  }

  return { root, input, primary, connect, draw }
}
