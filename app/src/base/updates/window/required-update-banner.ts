/*
 * Draws a card that asks for a required update and offers to install it, download it or put it
 * away. Each sync turns the app's status into a view through requiredUpdateView, and render copies
 * that view to the page. The buttons change local state and render again, so a click shows its
 * effect without waiting for the next status. A dismissal is kept as a key, in memory and in the
 * given storage.
 */
import { text } from '../../core/normalize.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  type PageStorage,
  setAttribute,
  setClass,
  setFlag,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import { type RequiredUpdateStatus, type RequiredUpdateView, requiredUpdateView } from '../required-update.ts'

export interface RequiredUpdateBannerOptions {
  /** Remembers a dismissal until the app is started anew. */
  storage: PageStorage
  install(): Promise<unknown>
  openDownload(): Promise<unknown>
  focusAfterDismiss(): void
}

export interface RequiredUpdateBanner {
  readonly root: HTMLElement
  sync(status: RequiredUpdateStatus, streaming: boolean): void
}

const DISMISSED = 'qiv-required-update-dismissed'
const LONGEST_KEY = 60

function showSentence(line: HTMLElement, sentence: string): void {
  setText(line, sentence)
  show(line, sentence !== '')
}

/** Says that this version is too old. It installs and opens nothing by itself, and can be put away. */
export function createRequiredUpdateBanner(options: RequiredUpdateBannerOptions): RequiredUpdateBanner {
  const { storage, install, openDownload, focusAfterDismiss } = options
  // Undefined until the first sync has read the storage or the creator has dismissed the banner.
  let dismissedKey: string | undefined
  let view: RequiredUpdateView = { visible: false, key: '' }
  // True while an install started here is pending. It is kept apart from the view because each
  // sync replaces the view.
  let asked = false

  const message = element('p')
  const liveNote = element('p', { class: 'help' })
  const hint = element('p', { class: 'help' })
  const feedback = createStatusLine()
  const installButton = createButton('Update now', 'primary', () => void update(), {
    'data-required-update': 'install',
  })
  const downloadButton = createButton('Download from the website', 'secondary', () => void download(), {
    'data-required-update': 'download',
  })
  const dismissButton = createButton('Not now', 'quiet', dismiss, { 'data-required-update': 'dismiss' })
  const root = createCard(
    { id: 'requiredUpdateBanner', title: 'A required update is available.' },
    message,
    liveNote,
    hint,
    feedback.root,
    element('div', { class: 'actions' }, installButton, downloadButton, dismissButton),
  )

  // It stands above the page's own heading.
  root.querySelector('h3')?.setAttribute('aria-level', '2')

  function render(): void {
    show(root, view.visible)
    // A hidden view may carry nothing but its key, so the other fields must not be read past this
    // point.
    if (!view.visible) return
    // Screen readers announce an alert at once, but a status only when they are idle.
    setAttribute(message, 'role', view.enforced ? 'alert' : 'status')
    setText(message, view.message)
    showSentence(liveNote, view.liveNote)
    showSentence(hint, view.hint)
    show(installButton, view.showInstall)
    setText(installButton, view.installLabel)
    setFlag(installButton, 'disabled', view.installBusy || asked)
    // While the creator is live, nothing here is the next thing to do.
    const downloadsNext = !view.showInstall && !view.liveNote
    // Both classes hang on one flag, so the button has exactly one of them. With no install to
    // offer and an empty live note, the download becomes primary.
    setClass(downloadButton, 'primary', downloadsNext)
    setClass(downloadButton, 'secondary', !downloadsNext)
  }

  async function update(): Promise<void> {
    feedback.say('')
    asked = true
    render()
    // The failure ends here as a sentence, so the lines below run either way and the button can be
    // pressed again.
    await install().catch(() => feedback.say('The update could not be installed. Your settings are safe.', 'bad'))
    asked = false
    render()
  }

  async function download(): Promise<void> {
    feedback.say('')
    await openDownload().catch(() =>
      feedback.say('Your browser could not open. Check your default browser and try again.', 'bad'),
    )
  }

  function dismiss(): void {
    dismissedKey = view.key
    storage.write(DISMISSED, dismissedKey)
    // Hides the banner right away instead of waiting for the next sync.
    view = { visible: false, key: dismissedKey }
    render()
    // Comes after render, because hiding the card takes the focus away from the button just
    // pressed.
    focusAfterDismiss()
  }

  render()
  return {
    root,
    sync(status, streaming) {
      // Storage is read only while no key is known, so a dismissal made here isn't overwritten.
      dismissedKey ??= text(storage.read(DISMISSED), LONGEST_KEY)
      view = requiredUpdateView(status, { streaming, dismissedKey })
      render()
    },
  }
}
