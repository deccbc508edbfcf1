/*
 * Runs a dialog in which a creator asks how something is done and gets an answer, with steps, a
 * fitting tour, a link and reading aloud. An opening loads the creators first, and only then can a
 * question be sent. Loading and asking take time, so both remember a revision number that changes
 * with each opening and closing, and drop their result when it no longer matches. Everything
 * outside the dialog, such as starting a tour or following a link, goes through the hooks.
 */
import { button, element } from './element.ts'
import { type PageVoice, ReadAloud } from './read-aloud.ts'
import { firstPortion } from './read-in-portions.ts'
import type { GuidedTour } from './tour.ts'
import { createWalkthrough, type Walkthrough, type WrittenSteps } from './walkthrough.ts'

/** Whose assistant answers. */
export interface GuideOwner {
  creatorId: string
  displayName: string
  /**
   * If empty, the guide is titled with the general name.
   */
  tavrinName: string
}

export interface GuideContext {
  creators: readonly GuideOwner[]
  /**
   * Used only if it is among `creators` and `open` was not given a known creator.
   */
  selectedCreator?: string
}

/**
 * `response` is checked again at run time, since the type alone does not prove what `ask`
 * delivers.
 */
export interface GuideAnswer {
  response: string
  featureId?: string
  walkthrough?: WrittenSteps & { id: string }
  /**
   * `href` may be relative; it is then resolved against the first of the hooks' `origins`.
   */
  nextAction?: { href: string; label: string; desktopTask?: string }
}

export interface MissionGuideHooks extends PageVoice {
  tours: readonly GuidedTour[]
  /** Starts one of the tours. */
  startTour(id: string, creatorId: string): void
  /**
   * Called at each opening. A throw or a rejection leaves the dialog open with a notice, and
   * questions stay blocked.
   */
  load(): GuideContext | Promise<GuideContext>
  /**
   * `creatorId` is empty when general help is chosen.
   */
  ask(question: string, creatorId: string): Promise<GuideAnswer>
  /** Follows an answer's next step inside the app. */
  follow(href: string, desktopTask: string | undefined): void
  /** Where an answer's next step may lead. */
  origins: readonly string[]
}

/**
 * Limits typing through `maxLength`. That does not bind text set by code, so `open` cuts its
 * question as well.
 */
const LONGEST_QUESTION = 900

/**
 * `audible` ends with a space because `#read` puts another sentence behind it.
 */
const texts = {
  loading: 'Loading your Tavrin…',
  ready: 'Ready for your private question.',
  notLoaded: 'Your Tavrin could not load. Close this guide and reopen it, or check your connection and sign-in.',
  preparing: 'Preparing your answer…',
  answered: 'Answer ready. No settings were changed or messages posted.',
  failed:
    'Your answer could not load. Check your connection or refresh your sign-in, then try again. Nothing was posted.',
  audible: 'Your audience may hear this audio. ',
  portion: 'Reading one portion; choose Read next portion afterward.',
  written: 'Written instructions remain available.',
  voiceFailed: 'Speech could not play. Use the written instructions.',
  noVoice: 'Speech is unavailable here. Use the written instructions.',
} as const

/** The tours that show what an answer is about. */
const tourOfFeature: Readonly<Record<string, string>> = {
  projects: 'widgets',
  'shared-poll': 'poll',
  'game-queue': 'queue',
  voice: 'voice',
  giveaways: 'giveaways',
  connections: 'connections',
}

const prompts = [
  { label: 'Set up my first stream', question: 'How do I set up my first stream?' },
  { label: 'Add a widget to my stream', question: 'How do I add a widget to my stream?' },
  { label: 'Show my project in my broadcast', question: 'How do I show my project in my broadcasting software?' },
] as const

/**
 * Answers the id of a tour that may not exist, so the caller has to check. "set up" is tested
 * first: that prompt gives `ready`, or `first-stream` where there is no such tour.
 */
function tourOfPrompt(question: string, tours: readonly GuidedTour[]): string {
  const has = (id: string) => tours.some((tour) => tour.id === id)
  if (question.includes('set up')) return has('ready') ? 'ready' : 'first-stream'
  return question.includes('widget') ? 'widgets' : 'output'
}

/** The private place for "How do I …?". It answers, reads aloud and shows the way, and changes nothing. */
export class MissionGuide {
  readonly launcher = element('button', { id: 'missionLauncher', class: 'quiet', onclick: () => void this.#launch() })
  readonly root: HTMLDialogElement
  readonly #hooks: MissionGuideHooks
  readonly #voice: ReadAloud
  readonly #name = element('b', { text: 'Ask Tavrin' })
  readonly #title = element('h2', { id: 'missionGuideTitle', text: 'Ask your Tavrin' })
  readonly #owner = element('select', { 'aria-label': 'Whose Tavrin answers', onchange: () => this.#drawNames() })
  readonly #question = element('textarea', { id: 'missionQuestion', rows: 3, maxLength: LONGEST_QUESTION })
  readonly #status = element('p', { class: 'help', role: 'status' })
  readonly #answer = element('div', { class: 'missionAnswer', hidden: true })
  readonly #response = element('p')
  readonly #tour = button('Show me where', 'primary', () => this.#startTour(this.#answeredTour))
  readonly #link = element('a', { class: 'missionNext', href: '#' })
  readonly #steps: Walkthrough = createWalkthrough()
  readonly #stop = button('Stop reading', 'secondary', () => this.#silence())
  readonly #more = button('Read next portion', 'secondary', () => this.#read(this.#rest))
  readonly #speechNote = element('p', { class: 'help' })
  #owners: readonly GuideOwner[] = []
  /**
   * Goes up when the dialog opens and when it closes. Work that waited compares its own copy, and
   * a difference means that its result belongs to an earlier visit.
   */
  #revision = 0
  /**
   * False from the opening until the context is there; `#ask` does nothing until then.
   */
  #ready = false
  #busy = false
  #answeredTour = ''
  #pendingCreator = ''
  /**
   * `undefined` means that no question was given, and what stands in the field is then kept.
   */
  #pendingQuestion: string | undefined
  /**
   * What is still to be read after the current portion; empty when nothing is left.
   */
  #rest = ''

  /**
   * Adds the dialog to the body itself, but leaves it to the caller to place `launcher`.
   */
  constructor(hooks: MissionGuideHooks) {
    this.#hooks = hooks
    this.#voice = new ReadAloud(hooks)
    this.launcher.append(this.#name)
    const close = button('Close', 'quiet', () => this.close())
    const readAnswer = button('Read aloud', 'secondary', () => this.#read(this.#words()))
    this.#answer.append(
      this.#response,
      this.#steps.root,
      element('div', { class: 'actions' }, this.#tour, this.#link),
      element('div', { class: 'actions' }, readAnswer, this.#stop, this.#more),
      this.#speechNote,
    )
    const form = element(
      'form',
      { class: 'missionForm' },
      this.#owner,
      element('label', { htmlFor: this.#question.id, text: 'What would you like to do?' }),
      this.#question,
      element('div', { class: 'actions' }, element('button', { type: 'submit', class: 'primary', text: 'Ask' })),
    )
    form.addEventListener('submit', (event) => {
      event.preventDefault()
      void this.#ask()
    })
    this.#question.addEventListener('keydown', (event) => {
      // Shift and Enter make a new line. While an input method is composing, Enter confirms the
      // characters and must not send the question.
      if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return
      event.preventDefault()
      void this.#ask()
    })
    this.root = element(
      'dialog',
      { class: 'qivMissionGuide', 'aria-labelledby': this.#title.id },
      element('header', { class: 'cardHead' }, this.#title, close),
      form,
      this.#status,
      this.#answer,
      this.#createTasks(),
    )
    // The event also comes when the dialog is closed with Escape, which does not pass through
    // `close()`.
    this.root.addEventListener('close', () => this.#closed())
    document.body.append(this.root)
  }

  /** Everything that can be shown, without a question. */
  #createTasks(): HTMLElement {
    const { tours } = this.#hooks
    // Tours that a prompt leads to get no second button. If `poll` is the only tour, the prompts
    // give `first-stream`, `widgets` and `output`, so `poll` gets a button of its own.
    const prompted = prompts.map(({ question }) => tourOfPrompt(question, tours))
    const others = tours.filter(({ id }) => !prompted.includes(id))
    return element(
      'section',
      { class: 'missionTasks' },
      element('h3', { text: 'Or let me show you' }),
      element(
        'div',
        { class: 'actions' },
        ...prompts.map(({ label, question }) => button(label, 'secondary', () => this.#prompt(question))),
        ...others.map(({ id, title }) => button(title, 'secondary', () => this.#startTour(id))),
      ),
    )
  }

  /** Opens the guide, with a question that the creator may still change. */
  open(question?: string, creatorId = ''): void {
    this.#pendingCreator = creatorId
    const text = question?.slice(0, LONGEST_QUESTION)
    if (!this.root.open) {
      // Has to wait: `#launch` loads the context first, and `#takeContext` then fills in the
      // question.
      this.#pendingQuestion = text
      this.launcher.click()
    } else if (text !== undefined) {
      this.#question.value = text
      this.#question.focus()
    }
  }

  close(): void {
    if (this.root.open) this.root.close()
  }

  /** Another creator: their assistant has another name. */
  reset(): void {
    this.close()
    this.#owners = []
    this.#drawNames()
  }

  /**
   * `undefined` for general help, whose option has an empty value.
   */
  get #selected(): GuideOwner | undefined {
    return this.#owners.find(({ creatorId }) => creatorId === this.#owner.value)
  }

  async #launch(): Promise<void> {
    if (this.root.open) return
    this.root.showModal()
    this.#revision += 1
    const revision = this.#revision
    this.#ready = false
    // A question from an earlier visit no longer clears this, as its revision differs, so the
    // opening has to.
    this.#busy = false
    this.#answer.hidden = true
    this.#say(texts.loading)
    try {
      const context = await this.#hooks.load()
      // The dialog may have been closed while the context was loading.
      if (revision !== this.#revision || !this.root.open) return
      this.#takeContext(context)
    } catch {
      if (revision === this.#revision) this.#say(texts.notLoaded)
    }
  }

  #takeContext({ creators, selectedCreator = '' }: GuideContext): void {
    this.#owners = creators
    const option = (value: string, text: string) => element('option', { value, text })
    const named = creators.map(({ creatorId, displayName }) => option(creatorId, displayName))
    this.#owner.replaceChildren(option('', 'General QIV help'), ...named)
    const known = (id: string) => creators.some(({ creatorId }) => creatorId === id)
    const only = creators.length === 1 ? creators[0]!.creatorId : ''
    // The creator given to `open` comes first, then the selected one, each only if it is in the
    // list; then a sole creator. With two creators and no known choice, general help remains.
    this.#owner.value = [this.#pendingCreator, selectedCreator].find(known) ?? only
    this.#owner.hidden = creators.length < 2
    this.#pendingCreator = ''
    this.#drawNames()
    this.#ready = true
    this.#say(texts.ready)
    if (this.#pendingQuestion !== undefined) this.#question.value = this.#pendingQuestion
    this.#pendingQuestion = undefined
    this.#question.focus()
  }

  /** The browser has given the focus back by then, and what the guide led to may have taken it. */
  #closed(): void {
    // Makes a context or an answer still on its way out of date, so it cannot change the next
    // visit.
    this.#revision += 1
    this.#silence()
  }

  #drawNames(): void {
    const name = this.#selected?.tavrinName
    this.#name.textContent = `Ask ${name || 'Tavrin'}`
    this.#title.textContent = `Ask ${name || 'your Tavrin'}`
  }

  #prompt(question: string): void {
    const id = tourOfPrompt(question, this.#hooks.tours)
    // Without the tour, the prompt is sent as an ordinary question.
    if (this.#hooks.tours.some((tour) => tour.id === id)) {
      this.#startTour(id)
      return
    }
    this.#question.value = question
    void this.#ask()
  }

  #startTour(id: string): void {
    const creator = this.#owner.value
    // A modal dialog keeps the rest of the page from being used, so it closes before the tour
    // begins.
    this.close()
    this.#hooks.startTour(id, creator)
  }

  async #ask(): Promise<void> {
    const question = this.#question.value.trim()
    // One question at a time, and none before the context is there or without words.
    if (!this.#ready || this.#busy || !question) return
    this.#busy = true
    const revision = this.#revision
    this.#answer.hidden = true
    this.#silence()
    this.#say(texts.preparing)
    try {
      const answer = await this.#hooks.ask(question, this.#owner.value)
      // An answer that comes after closing is dropped without a message.
      if (revision !== this.#revision) return
      // Lands in the `catch` below, so a malformed answer looks like a failed one. The question
      // stays in its field and can be sent again.
      if (typeof answer?.response !== 'string') throw new Error('The answer has no words.')
      this.#show(answer)
      this.#say(texts.answered)
    } catch {
      if (revision === this.#revision) this.#say(texts.failed)
    } finally {
      // Only the current visit may clear the mark; otherwise a late answer would unlock a question
      // that is still running.
      if (revision === this.#revision) this.#busy = false
    }
  }

  #show({ response, featureId, walkthrough, nextAction }: GuideAnswer): void {
    // The feature decides, and the id of the walkthrough steps in where there is none.
    const about = featureId ?? walkthrough?.id ?? ''
    // `shared-poll` gives `poll`. An inherited name such as `constructor` would otherwise find
    // something that is no tour; an unknown one gives an empty id, which hides the button.
    this.#answeredTour = Object.hasOwn(tourOfFeature, about) ? tourOfFeature[about]! : ''
    this.#tour.hidden = !this.#hooks.tours.some(({ id }) => id === this.#answeredTour)
    this.#response.textContent = response
    this.#steps.show(walkthrough)
    this.#showNext(nextAction)
    this.#speechNote.textContent = ''
    this.#answer.hidden = false
  }

  /** Only a page of the makers' own is worth a link. */
  #showNext(action: GuideAnswer['nextAction']): void {
    const [origin] = this.#hooks.origins
    // `URL.parse` gives `null` for an unreadable address instead of throwing, and the link then
    // stays hidden.
    const address = action && URL.parse(action.href, origin)
    // Both the scheme and the origin have to fit: `javascript:` and `data:` fail at the first,
    // another site at the second.
    const known = address && /^https?:$/.test(address.protocol) && this.#hooks.origins.includes(address.origin)
    this.#link.hidden = !known
    if (!known) return
    this.#link.textContent = action.label
    // Assigned rather than added, so the handler of the previous answer is replaced. The link
    // keeps `#` as its address, which is why the default is prevented.
    this.#link.onclick = (event) => {
      event.preventDefault()
      this.close()
      this.#hooks.follow(action.href, action.desktopTask)
    }
  }

  #words(): string {
    return [this.#response.textContent, ...this.#steps.words].join(' ')
  }

  #silence(): void {
    // Forgetting the rest also takes away the next portion, so an old answer cannot be read on
    // after a new question.
    this.#rest = ''
    this.#more.hidden = true
    this.#stop.hidden = true
    this.#voice.stop()
  }

  #read(text: string): void {
    // Comes first because it clears `#rest`. `text` already holds its words, even when they came
    // from `#rest`.
    this.#silence()
    const { portion, rest } = firstPortion(text)
    this.#rest = rest
    this.#stop.hidden = false
    this.#more.hidden = rest === ''
    this.#speechNote.textContent = texts.audible + (rest ? texts.portion : texts.written)
    this.#voice.read(portion, (how) => {
      this.#stop.hidden = true
      // After a normal end the note stays as it is; otherwise it points to the written
      // instructions.
      if (how !== 'over') this.#speechNote.textContent = how === 'failed' ? texts.voiceFailed : texts.noVoice
    })
  }

  #say(sentence: string): void {
    this.#status.textContent = sentence
  }
}

/**
 * Each call adds another dialog to the body, so one guide for a page is enough.
 */
export function createMissionGuide(hooks: MissionGuideHooks): MissionGuide {
  return new MissionGuide(hooks)
}
