import {
  createButton,
  createOptionsMenu,
  element,
  setClass,
  setFlag,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { LibraryView } from '../library-search.ts'
import type { Trial } from '../try-on.ts'
import type { Preview } from './previews.ts'

export interface Badge {
  label: string
  tip: string
  /** "on" for what the scene has, "off" for what is switched off or would change the theme. */
  tone?: 'on' | 'off'
}

export interface LibraryCard {
  id: string
  view: LibraryView
  name: string
  meta: string
  sentence: string
  badges: readonly Badge[]
  /** What it does on stream, in a few words. */
  what?: string
  preview: Preview
  /** Nothing where there is nothing to try. */
  trial?(): Trial | undefined
  action: string
  /** Why it can't be added now. */
  disabled?: string | undefined
  /** Answers whether it was added. */
  run(): boolean | Promise<boolean>
  /** Further buttons, such as the one that takes it off again. */
  others?: readonly HTMLElement[]
  /** Stands between the words and the buttons. */
  choice?: HTMLElement
}

export interface CardHost {
  /** Puts it on the canvas. */
  tryOn(trial: Trial): void
  tryOff(): void
  add(card: LibraryCard, button: HTMLButtonElement): void
}

export interface DrawnCard {
  readonly root: HTMLElement
  readonly place: HTMLElement
  readonly focus: HTMLElement
  /** Shows whether this is what the canvas wears. */
  markTried(tried: boolean): void
}

/** The badges, and what they mean once they are pressed: a tooltip alone is out of reach for touch and keyboard. */
function createBadges({ badges, what, name }: LibraryCard): HTMLElement | undefined {
  if (badges.length === 0) return undefined
  const labels = badges.map(({ label, tip, tone }) => element('span', { text: label, title: tip, 'data-tone': tone }))
  const about = `About ${name}: ${badges.map(({ label }) => label).join(', ')}`
  const isSaid = badges.some(({ label }) => what === `${label}.`)
  const { root, button, panel } = createOptionsMenu(document, about, 'libraryBadges')
  button.setAttribute('aria-label', about)
  button.replaceChildren(...labels)
  if (what && !isSaid) panel.append(element('p', { class: 'libraryWhat', text: what }))
  panel.append(...badges.map(({ tip }) => element('p', { text: tip })))
  return root
}

/** One entry of the library: what it looks like, what it is, and the button that adds it. */
export function createLibraryCard(card: LibraryCard, host: CardHost): DrawnCard {
  const { name, meta, sentence, what, disabled, others = [], choice } = card
  const place = element('span', { class: 'libraryPreview', 'data-view': card.view })
  const invite = element('span', { class: 'libraryTry', text: 'Try on', 'aria-hidden': 'true' })
  const toggle = (): void => {
    const trial = root.classList.contains('previewing') ? undefined : card.trial?.()
    if (trial) host.tryOn(trial)
    else host.tryOff()
  }
  const picture = card.trial
    ? element(
        'button',
        { class: 'libraryPicture', 'aria-label': `Try ${name} on your canvas`, onclick: toggle },
        place,
        invite,
      )
    : element('div', { class: 'libraryPicture' }, place)
  const action = createButton(card.action, 'secondary', () => host.add(card, action), {
    'aria-label': `${card.action}: ${name}`,
    ...(what && { title: what }),
  })
  setFlag(action, 'disabled', disabled !== undefined)
  for (const other of others) other.classList.add('libraryOther')
  const cancel = createButton('Cancel', 'quiet', () => {
    host.tryOff()
    picture.focus({ preventScroll: true })
  })
  cancel.classList.add('libraryCancel')
  const root = element(
    'li',
    { class: 'libraryCard', 'data-entry-id': card.id },
    picture,
    element('h4', { text: name }),
    element('p', { class: 'caption', text: meta }),
    element('p', { class: 'librarySentence', text: sentence }),
    createBadges(card),
    choice,
    disabled ? element('p', { class: 'caption libraryReason', text: disabled }) : undefined,
    element('p', { class: 'libraryTrying', role: 'status', text: 'Previewing on your canvas · not saved' }),
    element('div', { class: 'libraryActions' }, action, ...others, cancel),
  )
  return {
    root,
    place,
    focus: card.trial ? picture : action,
    markTried(tried) {
      setClass(root, 'previewing', tried)
      setText(invite, tried ? 'Take off' : 'Try on')
      if (card.trial) picture.setAttribute('aria-pressed', String(tried))
    },
  }
}
