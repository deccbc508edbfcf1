/*
 * Shows the control center's settings page for the current selection inside a card of the editor,
 * with a local card above it where there is one. Each update works out which settings belong to
 * the selection and asks for the page only if the creator or the task differs, or if the page has
 * left its place. The host then reports its progress through a callback, which sets the message
 * and the buttons. What was asked for last is remembered as text, and late answers are measured
 * against it.
 */
import type { EditorTask, EditorTaskState } from '../../../base/hosted-pages/window/index.ts'
import { createButton, createStatusLine, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { type HostedEditorId, hostedEditorOf, hostedEditors } from '../hosted-editors.ts'
import type { EditorTools } from './editor-tools.ts'

const intros = {
  giveaways:
    'Use these controls to manage entries and the giveaway. Project Undo changes layout; community actions use their own save and confirmation controls.',
  others: 'These settings save with their own Save buttons. Project Undo only changes the layout on the canvas.',
} as const

/**
 * One text for each state a task can report; the type makes a new state without a text an error.
 */
const texts: Readonly<Record<EditorTaskState, string>> = {
  loading: 'Loading your saved community controls…',
  ready: '',
  failed:
    'Could not load these controls for the connected creator. Refresh editor to retry, or check Connection Center. Saved settings are kept.',
  'signed-out':
    'Sign in again to change these settings. Your computer stays connected, and what you saved is unchanged.',
  kept: 'Another page of the control center holds something unsaved. Save it there, then use Refresh editor.',
}

const UNPAIRED = 'Connect an eligible creator account to edit. Private illustrative samples remain in Feature Library.'

const SIGNING_IN = 'Approve this computer in your browser. These settings then open here by themselves.'

export interface HostedTasks {
  showEditorTask(task: EditorTask): Promise<void>
  signInAgain(): void
  /** What this computer keeps for them, above the control center's page. Made when it is first needed. */
  beside?: Partial<Record<HostedEditorId, () => StudioCard>>
}

export interface HostedEditorCard extends StudioCard {
  /** Brings these settings into view. */
  reveal(id: HostedEditorId): void
}

/** The control center's own settings of what is selected, inside the editor. */
export function createHostedEditorCard({ shell, selection }: EditorTools, hosted: HostedTasks): HostedEditorCard {
  const title = element('h3', { id: 'projectHostedTitle' })
  const intro = element('p', { id: 'projectHostedIntro', class: 'help' })
  const status = createStatusLine('projectHostedStatus')
  const container = element('div', { class: 'hostedPlace' })
  const own = element('div', { class: 'hostedOwn' })
  // An id is entered even if nothing is made for it, so `has` tells whether it was tried, and each
  // local card is made at most once.
  const made = new Map<HostedEditorId, StudioCard | undefined>()
  const refresh = createButton('Refresh editor', 'quiet', () => {
    if (open) made.get(open)?.update()
    // Calls load directly, past the comparison in update, so the same page is asked for again.
    load()
  })
  const connections = () => shell.navigation.openSidebarRoute('connections')
  const mend = createButton('Open Connection Center', 'secondary', connections, { hidden: true })
  const signIn = createButton('Sign in again in your browser', 'primary', () => {
    status.say(SIGNING_IN)
    hosted.signInAgain()
  })
  show(signIn, false)
  const root = element(
    'section',
    { id: 'projectHostedWidget', class: 'card', 'aria-labelledby': title.id, hidden: true },
    element('header', { class: 'cardHead' }, title, refresh),
    intro,
    own,
    status.root,
    element('div', { class: 'actions' }, signIn, mend),
    container,
  )
  let open: HostedEditorId | undefined
  /** Whose settings the page shows, and which. */
  let loaded = ''
  /** Nothing while the page that was there before decides whether it goes. */
  let state: EditorTaskState | undefined

  function load(): void {
    if (!open) return
    const { task, focus, title: name } = hostedEditors[open]
    const { creator } = shell.status
    // The three values together stand for one page; another creator with the same task gives
    // another text and so a new load.
    loaded = JSON.stringify([creator, task, focus])
    const wanted = loaded
    // With no state yet, update does not take the still empty container for a page that has left,
    // and so doesn't ask twice.
    state = undefined
    show(signIn, false)
    show(container, creator !== '')
    show(mend, creator === '')
    // `loaded` is already set with the empty creator, so further updates stay quiet. Once a
    // creator is connected the text differs, and update loads the page.
    if (!creator) {
      status.say(UNPAIRED)
      return
    }
    void hosted.showEditorTask({
      container,
      title: name,
      task,
      focus,
      tell(next) {
        // Answers to an earlier request are dropped once another page is wanted. Select one item
        // and then another, and a late 'failed' for the first can't overwrite the second's
        // message. After a refresh of the same page the texts are equal, and earlier answers still
        // count.
        if (wanted !== loaded) return
        state = next
        status.say(texts[next], next === 'failed' ? 'bad' : 'quiet')
        show(mend, next === 'failed')
        show(signIn, next === 'signed-out')
        // There stands a sign-in that doesn't know this computer.
        show(container, next !== 'signed-out')
        container.dataset.state = next
      },
    })
  }

  /** The page stays as it is while something else is selected, and is there at once when it is wanted again. */
  function update(): void {
    open = hostedEditorOf(selection.key)
    show(root, open !== undefined)
    if (!open) return
    const { task, focus, title: name } = hostedEditors[open]
    setText(title, name)
    if (!made.has(open)) made.set(open, hosted.beside?.[open]?.())
    const card = made.get(open)
    // Children are replaced only when the card differs, as putting the same element in again would
    // lose its focus. With no card and an empty place both sides are null.
    if (own.firstChild !== (card?.root ?? null)) own.replaceChildren(...(card ? [card.root] : []))
    card?.update()
    setText(intro, task === 'giveaways' ? intros.giveaways : intros.others)
    // A task has reported, yet the container is empty: the page now stands elsewhere and has to be
    // fetched back. 'kept' is left out, because unsaved work holds the page there and each update
    // would ask again.
    const away = state !== undefined && state !== 'kept' && !container.hasChildNodes()
    if (loaded !== JSON.stringify([shell.status.creator, task, focus]) || away) load()
  }

  const scrollHere = () => root.scrollIntoView({ block: 'start' })
  selection.onChange(() => {
    update()
    // Only settings selected by their own 'hosted:' key scroll the page. Selecting a widget on the
    // canvas fills this card too, but leaves the view where it is.
    if (selection.key?.startsWith('hosted:')) scrollHere()
  })
  return {
    root,
    update,
    // Scrolls by itself as well, so the card comes into view even when these settings were
    // selected already.
    reveal(id) {
      selection.select(`hosted:${id}`)
      scrollHere()
    },
  }
}
