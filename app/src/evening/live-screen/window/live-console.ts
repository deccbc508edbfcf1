import type { PageStorage } from '../../../base/core/page-storage.ts'
import {
  createButton,
  createFadingLine,
  createSelect,
  element,
  Loan,
  onceAtATime,
  setFlag,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { type LiveLayout, readLiveLayout, saveLiveLayout } from '../live-layout.ts'
import { type LivePart, type LivePlace, livePlaces } from '../live-places.ts'

/** A button that changes what is being said. */
export interface SpeechAction {
  label: string
  title?: string
  /** What the creator reads once it is done. */
  done: string
  run(): Promise<unknown>
}

const speechFailed = 'Speech control could not complete. Try again.'
const layoutNames: Record<LiveLayout, string> = { balanced: 'Side by side', stacked: 'One column' }
const allPlaces = Object.keys(livePlaces) as LivePlace[]

/** The Live screen itself: where everything stands, and what it borrows from other pages while it is open. */
export class LiveConsole {
  readonly root: HTMLElement
  readonly #title = element('h2')
  /** Stands over the voice's own state, so it doesn't stay. */
  readonly #feedback = createFadingLine('liveConsoleFeedback')
  readonly #layout = createSelect<LiveLayout>(
    Object.entries(layoutNames).map(([value, label]) => ({ value: value as LiveLayout, label })),
    (layout) => {
      this.#arrange(layout)
      this.#feedback.say(saveLiveLayout(this.#storage, this.#creator, layout))
    },
    { 'aria-label': 'Layout of this screen', disabled: true },
  )
  readonly #parts: Record<LivePart, HTMLElement>
  readonly #activity: HTMLElement
  /** One for each place, so that whatever comes later stands in the same order. */
  readonly #slots = new Map<LivePlace, HTMLElement>()
  readonly #storage: PageStorage
  readonly #borrowed: { place: LivePlace; node: HTMLElement }[] = []
  readonly #loan = new Loan()
  #shown = false
  #creator = ''
  /** Rises with every change of the creator: what was pressed before is answered no more. */
  #revision = 0

  constructor(storage: PageStorage, compact: HTMLElement) {
    this.#storage = storage
    this.#parts = {
      heading: element('div', { id: 'liveConsoleVoiceState' }),
      actions: element('div', { id: 'liveConsoleActions' }),
      chat: element('div', { id: 'liveConsoleChat' }),
      doing: element('div', { class: 'liveGroup' }),
      needing: element('div', { id: 'liveConsoleAttention', class: 'liveGroup' }),
      happening: element('div', { class: 'liveGroup' }),
      secondary: element('div', { id: 'liveConsoleSecondary' }),
    }
    for (const place of allPlaces) {
      const part = livePlaces[place]
      if (!part) continue
      const slot = element('div', { class: 'liveSlot', 'data-place': place })
      this.#slots.set(place, slot)
      this.#parts[part].append(slot)
    }
    const { heading, actions, chat, doing, needing, happening, secondary } = this.#parts
    this.#activity = element('div', { id: 'liveConsoleActivity' }, doing, needing, happening)
    heading.prepend(element('span', { class: 'caption', text: 'Chat voice' }))
    actions.append(compact)
    this.root = element(
      'div',
      { id: 'liveConsole' },
      element(
        'section',
        { id: 'liveConsoleTools' },
        element(
          'div',
          { class: 'liveSaid' },
          element(
            'div',
            { class: 'liveHeading' },
            element('p', { class: 'eyebrow', text: 'LIVE' }),
            this.#title,
            this.#layout,
            element('div', { 'data-heading-actions': '' }),
          ),
          this.#feedback.root,
          heading,
        ),
        actions,
      ),
      element('div', { id: 'liveConsoleGrid' }, chat, this.#activity),
      secondary,
    )
    this.#arrange('balanced')
  }

  set headline(words: string) {
    setText(this.#title, words)
  }

  place(place: LivePlace, node: HTMLElement): void {
    this.#slots.get(place)?.append(node)
  }

  borrow(place: LivePlace, node: HTMLElement): void {
    this.#borrowed.push({ place, node })
    if (this.#shown) this.#take({ place, node })
  }

  /** Everything that stands in a place now, for whoever shows it elsewhere. */
  standingIn(place: LivePlace): HTMLElement[] {
    const own = [...(this.#slots.get(place)?.children ?? [])] as HTMLElement[]
    return [...own, ...this.#borrowed.filter((each) => each.place === place).map(({ node }) => node)]
  }

  /** Takes what it borrows from other pages, or gives it back to them. */
  setShown(shown: boolean): void {
    if (shown === this.#shown) return
    this.#shown = shown
    if (!shown) this.#loan.giveBack()
    else {
      for (const guest of this.#borrowed) this.#take(guest)
      this.#activity.scrollTop = 0
    }
  }

  setCreator(creator: string): void {
    if (creator === this.#creator) return
    this.#creator = creator
    this.#revision += 1
    this.#feedback.say('')
    this.#arrange(readLiveLayout(this.#storage, creator))
    setFlag(this.#layout, 'disabled', creator === '')
  }

  /** A button for it, which says here or beside the game what came of a press. */
  createAction(
    { label, title = '', done, run }: SpeechAction,
    say: (sentence: string) => void = this.#feedback.say,
  ): HTMLButtonElement {
    const press = async () => {
      const asked = this.#revision
      say('Updating speech…')
      const said = await run().then(
        () => done,
        () => speechFailed,
      )
      if (asked === this.#revision) say(said)
    }
    const button = createButton(label, 'secondary', () => void onceAtATime(button, press), { title })
    button.classList.add('hurried')
    return button
  }

  addAction(button: HTMLButtonElement): void {
    this.#slots.get('speech-pause')!.before(button)
  }

  #take({ place, node }: { place: LivePlace; node: HTMLElement }): void {
    const slot = this.#slots.get(place)
    if (slot) this.#loan.take(node, slot)
  }

  #arrange(layout: LiveLayout): void {
    this.root.dataset.layout = layout
    this.#layout.value = layout
  }
}
