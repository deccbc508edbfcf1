/*
 * Shows the dialog in which a creator words a change, looks at the draft, compares it with the
 * original and applies it. The session owns the phase and the draft; the dialog derives its
 * buttons, labels, picture and list from `read` in a single refresh. Each action starts work on
 * the session first and refreshes next, so the controls show the phase that the work has just
 * begun. When the session can no longer be read, the dialog locks and leaves only the way out.
 * Every way of closing leads to `end`.
 */
import './design-review.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createStatusLine,
  element,
  placeChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { themeNames } from '../../overlay-projects/theme-names.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { createPreviewDialog } from '../../overlay-widgets/window/index.ts'
import type { OverlayDesignSession } from '../design-session.ts'
import { designChangeSummary, leftInSight } from '../design-summary.ts'

/**
 * `kept` is appended to an error message, hence its leading space.
 */
const texts = {
  preparing: 'Preparing your private preview…',
  ready: 'Review the preview or describe another change. Nothing has been saved.',
  kept: ' Your earlier preview is still shown; this request did not change it.',
  applying: 'Saving recovery copy and applying your reviewed design…',
  saved: 'Reviewed design saved.',
  failed: 'That did not work. Your saved design is unchanged.',
} as const

const LONGEST_PROMPT = 1000

/**
 * Everything is optional: title, help and placeholder have defaults, and the others are simply
 * left out.
 */
export interface DesignReviewWords {
  title?: string
  help?: string
  /** Who answers, and what becomes of the words. */
  note?: string
  placeholder?: string
  /** Tells how the picture stands. */
  state?: HTMLElement
  /** What the creator knows an item as. */
  nameOf?: (id: OverlayStudioWidgetId) => string
}

type Shown = ReturnType<OverlayDesignSession['read']>

/** Shows one review: what the creator asks for, the draft that it comes to, and what that changes. */
class DesignReview {
  readonly root: HTMLDialogElement
  readonly #session: OverlayDesignSession
  readonly #render: (scene: OverlayStudioScene) => HTMLElement
  /**
   * The scene as it was when the review opened. It is never replaced, so each revision is compared
   * with this and not with the draft before it.
   */
  readonly #original: OverlayStudioScene
  readonly #nameOf: DesignReviewWords['nameOf']
  #showsOriginal = false
  /**
   * Set from the session's phase in `#refresh` and nowhere else, so it is only as fresh as the
   * last refresh.
   */
  #busy = false
  #closed = false
  /** The latest press of the button; an older one has nothing to say any more. */
  #request = 0

  readonly #prompt: HTMLTextAreaElement
  /**
   * Buttons made with an empty label get theirs from `#refresh`.
   */
  readonly #generate = createButton('', 'secondary', () => void this.#ask())
  readonly #cancel = createButton('Cancel request', 'quiet', () => {
    this.#session.cancel()
    this.#refreshOrLock()
  })
  readonly #status = createStatusLine()
  readonly #theme = element('p', { class: 'help' })
  readonly #list = element('ul')
  readonly #changes = element(
    'section',
    { class: 'designChanges' },
    element('h3', { text: 'What changes' }),
    this.#list,
  )
  readonly #picture = element('div', { class: 'designPicture' })
  /**
   * Reads the session before it switches, so a project edited meanwhile locks the dialog instead
   * of showing an outdated comparison.
   */
  readonly #compare = createButton('', 'secondary', () => {
    if (!this.#readOrLeave()) return
    this.#showsOriginal = !this.#showsOriginal
    this.#refresh()
  })
  readonly #apply = createButton('Apply', 'primary', () => void this.#save())
  readonly #close = createButton('', 'quiet', () => this.root.close())

  constructor(
    session: OverlayDesignSession,
    render: (scene: OverlayStudioScene) => HTMLElement,
    {
      title = 'Describe a change',
      help,
      note,
      placeholder = 'Move chat to the top right',
      state,
      nameOf,
    }: DesignReviewWords,
  ) {
    this.#session = session
    this.#render = render
    this.#original = session.read().scene
    this.#nameOf = nameOf
    this.#prompt = element('textarea', { rows: 3, maxLength: LONGEST_PROMPT, placeholder })
    // Enter sends the wish and Shift+Enter starts a new line. An Enter that confirms a character
    // in an input method must not send anything.
    this.#prompt.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return
      event.preventDefault()
      void this.#ask()
    })
    const wish = element(
      'div',
      { class: 'designWish' },
      createField('What would you like to change?', this.#prompt),
      element('div', { class: 'actions' }, this.#generate, this.#cancel),
      this.#status.root,
    )
    this.root = createPreviewDialog({
      heading: element('h2', { text: title, id: 'designReviewTitle' }),
      help: element(
        'div',
        { class: 'help' },
        element('p', { text: help ?? 'Say it in your own words. Nothing is saved before you apply it.' }),
        note && element('p', { class: 'caption', role: 'status', text: note }),
      ),
      state,
      picture: this.#picture,
      controls: [wish, this.#changes],
      foot: [this.#theme, this.#close, this.#compare, this.#apply],
    })
    // While a design is being saved, nobody leaves it behind.
    this.root.addEventListener('cancel', (event) => {
      // Escape raises `cancel` on a dialog. Close is disabled exactly while a design is being
      // applied, so its state serves as the test.
      if (this.#close.disabled) event.preventDefault()
    })
    this.root.addEventListener('close', () => this.end())
    // Fills in the labels and draws the unchanged project before the dialog is first shown.
    this.#refresh()
  }

  /**
   * Reached through the `close` event and through the abort signal, and its own `close` call
   * raises that event again. The flag goes up first so that the second pass does nothing.
   */
  end(): void {
    if (this.#closed) return
    this.#closed = true
    try {
      // May throw while a save is running; the dialog has to go all the same.
      this.#session.close()
    } catch {
      // It goes on saving, and the project's own line says how that ends.
    }
    this.root.close()
    this.root.remove()
  }

  async #ask(): Promise<void> {
    if (this.#busy || !this.#readOrLeave()) return
    this.#showsOriginal = false
    this.#request += 1
    const request = this.#request
    const wish = this.#prompt.value
    // Started but not awaited yet, so that the refresh below already finds the session generating
    // and can offer “Cancel request”.
    const asked = this.#session.generate(wish)
    // Adds what the wish could not hide, with a space in front. When there is nothing to add,
    // trimming leaves an empty string.
    const left = (shown: Shown | undefined) =>
      (shown ? ` ${leftInSight(wish, shown.scene, this.#nameOf)}` : '').trimEnd()
    // An answer counts only if the dialog is open and no newer request was made. With request 1
    // pending and 2 sent, the answer to 1 is dropped.
    const isCurrent = () => !this.#closed && request === this.#request
    this.#refreshOrLock()
    this.#status.say(texts.preparing)
    try {
      await asked
      if (!isCurrent()) return
      this.#status.say(texts.ready + left(this.#refresh()))
    } catch (error) {
      if (!isCurrent()) return
      // A failed wish can leave an earlier draft standing. `changed` tells whether there is one to
      // mention.
      const shown = this.#refreshOrLock()
      const kept = shown?.changed ? texts.kept : ''
      this.#status.say(friendlyBridgeError(error, texts.failed) + kept + left(shown), 'waiting')
    }
    // The next wish takes the place of this one.
    this.#prompt.focus()
    // Focus works only now, because the prompt was disabled while the request ran. Selecting the
    // text lets typing replace it.
    this.#prompt.select()
  }

  async #save(): Promise<void> {
    if (this.#busy) return
    // Called before the refresh, so that Apply and Close are already off while the design is being
    // saved.
    const applied = this.#session.apply()
    this.#refreshOrLock()
    this.#status.say(texts.applying)
    try {
      await applied
      this.#status.say(texts.saved, 'good')
    } catch (error) {
      this.#status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
    // Locking leaves Close as it was, and it was disabled for the save. Without this line a
    // creator whose session became unreadable would be stuck in the dialog.
    if (!this.#refreshOrLock()) setFlag(this.#close, 'disabled', false)
  }

  /** Says why there is nothing more to do here. */
  #readOrLeave(): Shown | undefined {
    // Callers stop when this gives undefined; by then the dialog is locked and the reason is on
    // the status line.
    try {
      return this.#session.read()
    } catch (error) {
      this.#refreshOrLock()
      this.#status.say(friendlyBridgeError(error, texts.failed), 'waiting')
      return undefined
    }
  }

  /** Once the session can't be read any more, the creator can only leave. */
  #refreshOrLock(): Shown | undefined {
    try {
      return this.#refresh()
    } catch {
      for (const button of [this.#generate, this.#compare, this.#apply]) setFlag(button, 'disabled', true)
      setText(this.#close, 'Close')
      return undefined
    }
  }

  #refresh(): Shown {
    // Comes before any control is touched, so a throw leaves the dialog as it stood and
    // `#refreshOrLock` can take over.
    const now = this.#session.read()
    const { phase, changed } = now
    // Both phases end the review: the prompt and Generate stay off, and the last button reads
    // “Close”.
    const over = phase === 'applied' || phase === 'uncertain'
    this.#busy = phase === 'generating' || phase === 'applying'
    const original = this.#showsOriginal
    const off = (control: Element, is: boolean) => setFlag(control, 'disabled', is)
    off(this.#prompt, this.#busy || over)
    off(this.#generate, this.#busy || over)
    off(this.#compare, this.#busy || !changed)
    // Apply needs a finished draft that differs from the original and is the one in view. In phase
    // `review` with a change, pressing “Show original” is enough to turn it off.
    off(this.#apply, original || phase !== 'review' || !changed)
    off(this.#close, phase === 'applying')
    show(this.#cancel, phase === 'generating')
    setText(this.#generate, changed ? 'Revise preview' : 'Generate preview')
    setText(this.#compare, original ? 'Show proposed design' : 'Show original')
    setText(this.#close, over ? 'Close' : 'Keep current design')
    // The renderer gets a copy, so nothing it does to the scene can reach the baseline of the
    // comparison.
    const scene = original ? structuredClone(this.#original) : now.scene
    setText(this.#theme, `${original ? 'Original' : 'Preview'} theme: ${themeNames[scene.theme]}`)
    // Compares with the draft even while the original is in view, so the list stays the same when
    // the picture switches.
    const changes = designChangeSummary(this.#original, now.scene, this.#nameOf, (theme) => themeNames[theme])
    this.#list.replaceChildren(...changes.map((text) => element('li', { text })))
    show(this.#changes, changes.length > 0)
    placeChildren(this.#picture, [this.#render(scene)])
    return now
  }
}

/** Opens a review. It ends with its own button, or with the signal. */
export function openOverlayDesignReview(
  session: OverlayDesignSession,
  render: (scene: OverlayStudioScene) => HTMLElement,
  signal: AbortSignal,
  words: DesignReviewWords = {},
): HTMLDialogElement {
  const review = new DesignReview(session, render, words)
  // `showModal` throws on a dialog that is not in the document, so appending comes first.
  document.body.append(review.root)
  review.root.showModal()
  // A signal that is already aborted sends no event, so the caller has to check it beforehand, as
  // `DesignDesk.open` does.
  signal.addEventListener('abort', () => review.end(), { once: true })
  return review.root
}
