/*
 * Builds a modal dialog in which the owner types a message or a subscriber's name and reads the
 * sentence that comes back. `choose` adapts the field to the chosen kind, and `run` sends it and
 * shows the result. The two share a request counter and the `current` callback, so that an answer
 * is shown only while the dialog is open, the request is the newest and the same owner is looking.
 * Closing by whatever way passes through one listener that cancels and removes it.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createSegments,
  createStatusLine,
  element,
  setFlag,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { OwnerPreviewAnswer, OwnerPreviewInput } from '../bridge.ts'

export interface OwnerPreviewDialogOptions {
  preview(input: OwnerPreviewInput): Promise<OwnerPreviewAnswer>
  cancel(): Promise<void>
  /** Whether the same owner still looks at it. */
  current(): boolean
}

const kinds = {
  reply: { label: 'A viewer writes', field: 'What they write', most: 1000 },
  subscription: { label: 'Somebody subscribes', field: 'Their name', most: 100 },
} as const
type Kind = keyof typeof kinds

/** Lets the owner read what the assistant would say to a viewer. Nothing of it is spoken or posted. */
export function openOwnerPreview({ preview, cancel, current }: OwnerPreviewDialogOptions): void {
  let kind: Kind = 'reply'
  /** Only the latest request has something to say. */
  let request = 0
  const status = createStatusLine()
  const answer = element('output', { class: 'ownerReply' })
  const input = element('textarea', { rows: 2 })
  const field = createField('', input)
  const choices = createSegments(
    'What happens',
    (Object.keys(kinds) as Kind[]).map((value) => ({ value, label: kinds[value].label })),
    choose,
  )
  const ask = createButton('Preview', 'primary', () => void run())
  const dialog = element(
    'dialog',
    { class: 'ownerPreview', 'aria-labelledby': 'ownerPreviewTitle' },
    element('h2', { id: 'ownerPreviewTitle', text: 'Try viewer replies' }),
    element('p', { class: 'help', text: 'Only you see the answer. Nothing is spoken or posted.' }),
    ...[choices.root, field, answer, status.root],
    element(
      'div',
      { class: 'dialogActions' },
      createButton('Close', 'quiet', () => dialog.close()),
      ask,
    ),
  )

  // Also sets up the first view: the field is created with an empty label, which gets its text
  // only here. The old answer is cleared because it belongs to the other kind.
  function choose(next: Kind): void {
    kind = next
    choices.choose(next)
    setText(field.querySelector('label')!, kinds[next].field)
    input.maxLength = kinds[next].most
    setText(answer, '')
  }

  async function run(): Promise<void> {
    request += 1
    const own = request
    // A removed dialog is no longer connected, so an answer that comes after closing changes
    // nothing.
    const isLatest = () => dialog.isConnected && own === request && current()
    setText(answer, '')
    status.say('Waiting for the answer…')
    setFlag(ask, 'disabled', true)
    try {
      const { response, elapsedMs, simulated } = await preview({
        kind,
        [kind === 'reply' ? 'message' : 'name']: input.value,
      })
      if (!isLatest()) return
      setText(answer, response)
      // The time is shown in seconds with one decimal: 2340 ms becomes "2.3 s".
      status.say(simulated ? 'This sentence is always the same.' : `Answered in ${(elapsedMs / 1000).toFixed(1)} s.`)
    } catch (error) {
      if (isLatest()) status.say(friendlyBridgeError(error, 'There is no answer now. Try again.'), 'waiting')
    } finally {
      // Runs after late and failed answers too, so the button never stays disabled.
      setFlag(ask, 'disabled', false)
      // If the owner changed during the wait, the dialog closes, which also sets off the listener
      // below.
      if (!current()) dialog.close()
    }
  }

  // The close event also follows the Escape key, so the cancelling belongs here and not in the
  // button. A failed cancel is ignored, as the dialog goes away regardless.
  dialog.addEventListener('close', () => {
    void cancel().catch(() => {})
    dialog.remove()
  })
  choose('reply')
  document.body.append(dialog)
  dialog.showModal()
  input.focus()
}
