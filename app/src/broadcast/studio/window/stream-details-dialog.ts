/*
 * Lends the control center's panel to a modal dialog and gives it back when that closes. Opening
 * first waits until the page is free, then leaves a marker in the panel's place, moves the panel
 * and starts a load. The dialog's close event undoes this, however the dialog was closed. A
 * counter that rises with each load and each return makes late results of an older load count for
 * nothing.
 */
import { ExplainedError } from '../../../base/core/explained-error.ts'
import { HOSTED_PAGES } from '../../../base/core/service-contract.ts'
import { awaitWebviewGuest, type HostedPages, runInPage } from '../../../base/hosted-pages/window/index.ts'
import { createButton, element, setClass, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import detailsPage from './hosted/details-page.ts?script'

const LOADED = 'Update your title and supported platform game/category here. Broadcast stays open.'
const FAILED = 'Stream details could not load. Your broadcast and saved details are unchanged. Retry to reconnect.'

export interface StreamDetailsOptions {
  /** Holds the control center's pages. */
  panel: HTMLElement
  hosted: Pick<HostedPages, 'page' | 'bringHome' | 'openRemotePath' | 'syncControlWebviewSize'>
  creator(): string
  /** The studio is open, so that the dialog may be. */
  allowed(): boolean
}

/** The stream's title and category over the studio, on the control center's own page. */
export class StreamDetailsDialog {
  readonly #options: StreamDetailsOptions
  /**
   * Marks the panel's place. It is in the document only while the panel is away, so its parent
   * also tells whether there is anything to put back.
   */
  readonly #home = document.createComment('the control center is in the studio')
  readonly #status = element('p', { class: 'help', role: 'status' })
  readonly #retry = createButton('Retry stream details', 'secondary', () => void this.#load())
  readonly #body = element('div', { class: 'broadcastDetailsBody' })
  readonly #dialog: HTMLDialogElement
  /** Rises with every load, and when the page has gone home. */
  #loads = 0
  #wasHidden = true

  constructor(options: StreamDetailsOptions) {
    this.#options = options
    this.#dialog = element(
      'dialog',
      { id: 'broadcastDetails', 'aria-labelledby': 'broadcastDetailsTitle' },
      element(
        'header',
        { class: 'cardHead' },
        element('h2', { id: 'broadcastDetailsTitle', text: 'Stream details' }),
        createButton('Back to Studio', 'primary', () => this.close(), { autofocus: true }),
      ),
      this.#status,
      this.#retry,
      this.#body,
    )
    this.#dialog.addEventListener('close', () => this.#putBack())
    document.body.append(this.#dialog)
  }

  async open(): Promise<void> {
    const { panel, allowed, hosted } = this.#options
    // The project editor may have the page, with something in it that isn't saved.
    if (!(await hosted.bringHome()) || !allowed() || this.#dialog.open) return
    // Has to be read before the panel is shown below, because this is what closing restores.
    this.#wasHidden = panel.hasAttribute('hidden')
    // The marker goes in while the panel is still there; after the move its old place couldn't be
    // found.
    panel.before(this.#home)
    this.#body.append(panel)
    setClass(panel, 'projectWidgetPage', true)
    show(panel, true)
    this.#dialog.showModal()
    void this.#load()
  }

  close(): void {
    if (this.#dialog.open) this.#dialog.close()
  }

  async #load(): Promise<void> {
    const { panel, hosted, allowed } = this.#options
    this.#loads += 1
    // Each load remembers its own number. If load 1 is still waiting when a retry starts load 2,
    // neither the result nor the error of load 1 changes anything.
    const load = this.#loads
    const isCurrent = () => load === this.#loads && this.#dialog.open
    show(this.#retry, false)
    // Nobody can type into the panel until the right page is there. After a failure it stays inert
    // until a retry succeeds or the dialog closes.
    setFlag(panel, 'inert', true)
    setText(this.#status, 'Loading stream details…')
    try {
      await this.#openPage(isCurrent)
      if (!isCurrent()) return
      // Asked again because the studio may have closed during the wait.
      if (!allowed()) {
        this.close()
        return
      }
      setFlag(panel, 'inert', false)
      setText(this.#status, LOADED)
      hosted.syncControlWebviewSize()
    } catch (error) {
      if (!isCurrent()) return
      // A retry alone wouldn't help then.
      setText(this.#status, error instanceof ExplainedError ? `${FAILED} ${error.message}` : FAILED)
      show(this.#retry, true)
    }
  }

  async #openPage(isCurrent: () => boolean): Promise<void> {
    const { hosted, creator } = this.#options
    // Kept for comparison after the waits, so that a change of creator meanwhile ends in an error
    // instead of the wrong details.
    const wanted = creator()
    if (!wanted) throw new Error('Creator unavailable.')
    // Moving it costs the view its page.
    await awaitWebviewGuest(hosted.page.view)
    await hosted.openRemotePath(`${HOSTED_PAGES.streamDetails}?creatorId=${encodeURIComponent(wanted)}`)
    if (!isCurrent()) return
    if (creator() !== wanted) throw new Error('Creator changed.')
    if (!hosted.page.remotePageReady || hosted.page.remotePath !== HOSTED_PAGES.streamDetails)
      throw new ExplainedError('Sign in through Connection Center before editing stream details.')
    await runInPage(hosted.page.view, detailsPage, 'showDetailsAlone', wanted)
  }

  #putBack(): void {
    const { panel } = this.#options
    // Comes before the early return, so that a load still under way is outdated in either case.
    this.#loads += 1
    if (!this.#home.parentNode) return
    this.#home.replaceWith(panel)
    setClass(panel, 'projectWidgetPage', false)
    // Closing in the middle of a load would otherwise leave the panel inert in its own place.
    setFlag(panel, 'inert', false)
    show(panel, !this.#wasHidden)
  }
}
