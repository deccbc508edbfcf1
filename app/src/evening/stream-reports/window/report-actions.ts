/*
 * Holds the buttons for the shown report and the line that tells their outcome. show sets the
 * report, and a press takes hold of it and runs one of the work methods with a say function tied
 * to that report. Each method asks the bridge. Refreshing totals and deleting get a new collection
 * of recaps back and give it to the book, which tells its listeners.
 */
import {
  createButton,
  createStatusLine,
  onceAtATime,
  type StateName,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { StreamRecap } from '../stream-recap.ts'
import type { RecapTools } from './recap-tools.ts'

type Say = (sentence: string, state?: StateName) => void

/** What can be done with the shown report. Its buttons rest until they are done, and speak only of that report. */
export class ReportActions {
  readonly line = createStatusLine()
  readonly copySummary: HTMLButtonElement
  readonly saveSummary: HTMLButtonElement
  readonly copy: HTMLButtonElement
  readonly copyMoments: HTMLButtonElement
  readonly refreshTotals: HTMLButtonElement
  readonly remove: HTMLButtonElement
  readonly #tools: RecapTools
  #recap: StreamRecap | undefined

  constructor(tools: RecapTools) {
    this.#tools = tools
    this.copySummary = this.#create('Copy summary', 'secondary', this.#copySummary)
    this.saveSummary = this.#create('Save summary', 'secondary', this.#saveSummary)
    this.copy = this.#create('Copy full report', 'quiet', this.#copy)
    this.copyMoments = this.#create('Copy notes', 'quiet', this.#copyMoments)
    this.refreshTotals = this.#create('Refresh YouTube totals', 'quiet', this.#refreshTotals)
    this.remove = this.#create('Delete report', 'quiet', this.#remove)
  }

  show(recap: StreamRecap): void {
    // The same report arrives again as a new object after a refresh, so the ids are compared. Its
    // last message then stays.
    if (this.#recap?.id !== recap.id) {
      this.line.say('')
      setText(this.copy, 'Copy full report')
    }
    // Replaced for the same id too, so that the next press works with the newest object.
    this.#recap = recap
  }

  #create(
    label: string,
    kind: 'secondary' | 'quiet',
    work: (recap: StreamRecap, say: Say) => Promise<unknown>,
  ): HTMLButtonElement {
    const button = createButton(label, kind, () => {
      // Taken at the press, so the work stays with this report even if another one is shown before
      // it is done.
      const recap = this.#recap
      if (!recap) return
      const say: Say = (...words) => {
        // A message that comes after another report was opened is dropped, as it would seem to
        // speak of that one.
        if (this.#recap?.id === recap.id) this.line.say(...words)
      }
      // The methods are handed over without their object, and call gives them back the this that
      // they need for their private fields.
      void onceAtATime(button, () => work.call(this, recap, say))
    })
    return button
  }

  #copySummary({ id }: StreamRecap, say: Say): Promise<void> {
    return this.#tools.bridge.copyStreamRecap(id, 'summary').then(
      () => say('Report summary copied. Nothing was posted.', 'good'),
      () => say('Could not copy the summary. Your recap is still saved here.', 'bad'),
    )
  }

  async #saveSummary({ id }: StreamRecap, say: Say): Promise<void> {
    const done =
      'Report summary saved. It includes retained moment labels; review it before sharing. Nothing was posted.'
    try {
      // A false answer is told as a cancelled save, apart from a failure, which throws.
      if (await this.#tools.bridge.saveStreamRecap(id)) say(done, 'good')
      else say('Save cancelled. Your recap is still saved here.')
    } catch {
      say('Could not save the summary. Try another location or copy it instead.', 'bad')
    }
  }

  #copy({ id }: StreamRecap, say: Say): Promise<void> {
    // Success shows only on the button, so an older message has to be cleared first.
    say('')
    return this.#tools.bridge.copyStreamRecap(id).then(
      () => setText(this.copy, 'Copied'),
      () => say('Could not copy the recap. It is still saved here; try copying again.', 'bad'),
    )
  }

  #copyMoments({ id }: StreamRecap, say: Say): Promise<void> {
    return this.#tools.bridge.copyStreamMoments(id).then(
      () => say('Moment notes copied. Nothing was posted.', 'good'),
      () => say('Could not copy moment notes. They are still saved here.', 'bad'),
    )
  }

  async #refreshTotals({ id }: StreamRecap, say: Say): Promise<void> {
    const { bridge, book, scope } = this.#tools
    const view = scope()
    say('Checking available YouTube video totals…')
    try {
      const recaps = await bridge.refreshRecapProviderSummary(id)
      if (!view.isCurrent()) return
      say('')
      // Forced, so that listeners draw everything anew, including parts being edited.
      book.take(recaps, true)
    } catch {
      // Asks only whether the creator is still the same, which is looser than the isCurrent check
      // after a success.
      if (scope().creator !== view.creator) return
      const kept = 'Your saved report is kept; quota or connection limits may still apply.'
      say(`Could not refresh provider values. ${kept}`, 'bad')
    }
  }

  async #remove({ id }: StreamRecap, say: Say): Promise<void> {
    const { bridge, book, confirmInApp, streamThanksUi } = this.#tools
    // Nothing was sent yet at this point, so a refusal leaves the report as it is.
    if (!(await confirmInApp('Delete this local stream recap? This cannot be undone.'))) return
    try {
      const recaps = await bridge.deleteStreamRecap(id)
      // Comes after the bridge has answered: if the deletion fails, the thanks for this report
      // aren't forgotten.
      streamThanksUi.forget(id)
      book.take(recaps)
    } catch {
      say('Could not confirm deletion. Choose Refresh recaps to check its status before trying again.', 'bad')
    }
  }
}
