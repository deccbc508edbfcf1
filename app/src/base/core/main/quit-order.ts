import { NamedPlaces } from '../named-steps.ts'
import { type QuitPlace, quitPlaces } from './quit-places.ts'

/** Something that must be confirmed closed before the app may end: an encoder, a preview, a recording. */
export interface ClosingTask {
  needed(): boolean
  close(): Promise<void>
  /** What viewers lose with it now. Whoever ends the app is asked first. */
  question?(): LeaveQuestion | undefined
}

/** State that must be safely written before the app may end. */
export interface SavingTask {
  needed(): boolean
  save(): Promise<void>
  /** The quit was called off after all: take back what `save` paused. */
  resume?(): void
}

export interface QuitQuestion {
  title: string
  message: string
  detail: string
}

export interface LeaveQuestion extends QuitQuestion {
  stay: string
  leave: string
}

export interface QuitOptions {
  quit(): void
  /** Answers whether the creator leaves. */
  ask(question: LeaveQuestion): Promise<boolean>
  /** Tells the creator why the app stayed open. */
  explain(question: QuitQuestion): void
  /** Brings the main window back and pushes the status after a quit that was called off. */
  stayOpen(): void
}

const STILL_BROADCASTING: QuitQuestion = {
  title: 'Broadcast is still closing',
  message: 'Tavrin stayed open because source or encoder shutdown is not confirmed.',
  detail: 'Review Broadcast status and stop any preview, recording or stream before quitting again.',
}

const NOT_SAVED: QuitQuestion = {
  title: 'Stream state could not be saved',
  message: 'Tavrin stayed open to protect your saved timer and stream report.',
  detail:
    'Check that this computer has free disk space and try quitting again. Your previously saved report has not been replaced.',
}

type Step = 'open' | 'closing' | 'closed' | 'saving' | 'saved'

/**
 * Ends the app in three steps: close what broadcasts, save what the stream left, release everything. `quitPlaces` is the
 * order within each. A quit request that a step still needs is cancelled and made again when the step is done; a step that
 * fails keeps the app open, and the next quit begins anew.
 */
export class QuitOrder {
  #step: Step = 'open'
  #quitting = false
  #allowed = false
  #asking = false
  readonly #closing = new NamedPlaces<QuitPlace<'close'>, ClosingTask>(quitPlaces.close)
  readonly #saving = new NamedPlaces<QuitPlace<'save'>, SavingTask>(quitPlaces.save)
  readonly #releases = new NamedPlaces<QuitPlace<'release'>, () => void>(quitPlaces.release)
  readonly #endings = new NamedPlaces<QuitPlace<'end'>, () => void>(quitPlaces.end)
  readonly #options: QuitOptions

  constructor(options: QuitOptions) {
    this.#options = options
  }

  /** True once the app is on its way out: late work is dropped, nothing new begins. */
  get quitting(): boolean {
    return this.#quitting
  }

  /** True once nothing needs the app any more. Until then its window stays. */
  get allowed(): boolean {
    return this.#allowed
  }

  beforeQuitClose(place: QuitPlace<'close'>, task: ClosingTask): void {
    this.#closing.add(place, task)
  }

  beforeQuitSave(place: QuitPlace<'save'>, task: SavingTask): void {
    this.#saving.add(place, task)
  }

  /** Runs once the windows are closed, so nothing can keep the app open any more. */
  onQuit(place: QuitPlace<'release'>, release: () => void): void {
    this.#releases.add(place, release)
  }

  onEnd(place: QuitPlace<'end'>, ending: () => void): void {
    this.#endings.add(place, ending)
  }

  /** The creator closes the app. Answers whether it may quit, or they stay for their viewers. */
  async mayLeave(): Promise<boolean> {
    if (this.#asking) return false
    // Once it is ending, they have been asked.
    const tasks = this.#step === 'open' ? this.#closing.inOrder() : []
    const [question] = tasks.flatMap((task) => task.question?.() ?? [])
    if (!question) return true
    this.#asking = true
    try {
      return await this.#options.ask(question)
    } finally {
      this.#asking = false
    }
  }

  /** The creator chose to quit: features stand down while the steps run. */
  announce(): void {
    this.#quitting = true
  }

  /** The shell is about to quit. Answers whether it must wait. */
  request(): 'wait' | 'quit' {
    if (this.#step === 'closing' || this.#step === 'saving') return 'wait'
    if (this.#step === 'open') {
      if (this.#closing.inOrder().some((task) => task.needed()))
        return this.#run('closing', this.#close, STILL_BROADCASTING)
      this.#step = 'closed'
    }
    if (this.#step === 'closed' && this.#saving.inOrder().some((task) => task.needed())) {
      this.#quitting = true
      return this.#run('saving', this.#save, NOT_SAVED)
    }
    this.#quitting = true
    this.#allowed = true
    return 'quit'
  }

  /** The windows are closed, and the process ends after this. */
  end(): void {
    runAll(this.#releases.inOrder())
    runAll(this.#endings.inOrder())
  }

  #run(step: 'closing' | 'saving', work: () => Promise<void>, question: QuitQuestion): 'wait' {
    this.#step = step
    work.call(this).then(
      () => {
        this.#step = step === 'closing' ? 'closed' : 'saved'
        this.#options.quit()
      },
      () => {
        // Everything may have changed by the next quit, so it starts with the first step again.
        this.#step = 'open'
        this.#quitting = false
        this.#options.explain(question)
        this.#options.stayOpen()
      },
    )
    return 'wait'
  }

  async #close(): Promise<void> {
    for (const task of this.#closing.inOrder()) if (task.needed()) await task.close()
  }

  async #save(): Promise<void> {
    const begun: SavingTask[] = []
    try {
      for (const task of this.#saving.inOrder()) {
        if (!task.needed()) continue
        begun.push(task)
        await task.save()
      }
    } catch (error) {
      runAll(begun.map((task) => () => task.resume?.()))
      throw error
    }
  }
}

/** One that fails must not leave the others undone. */
function runAll(tasks: (() => void)[]): void {
  for (const task of tasks) {
    try {
      task()
    } catch (error) {
      console.error('A part of QIV Tavrin did not close cleanly.', error)
    }
  }
}
