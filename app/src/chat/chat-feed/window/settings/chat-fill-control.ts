import {
  type ConfirmInApp,
  createButton,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { ChatFillRequest, ChatFillResult } from '../../../chat-readers/bridge.ts'

const unknown = 'Could not confirm the save. Check Chat commands before trying again.'

export interface ChatFillOptions {
  command: 'sponsors' | 'charity'
  /** The creator to save for; empty while nobody is connected. */
  creator(): string
  /** The reply to save, if there is one. */
  build(): string | undefined
  /** What is missing while there is no reply. */
  emptyHint(): string
  fill(request: ChatFillRequest): Promise<ChatFillResult>
  confirm: ConfirmInApp
  storage?: Pick<Storage, 'getItem' | 'setItem'>
}

export interface ChatFillControl {
  readonly root: HTMLElement
  refresh(): void
}

function attempt<Result>(read: () => Result): Result | undefined {
  try {
    return read()
  } catch {
    // What can't be read counts as missing.
    return undefined
  }
}

/** Shows what a chat command will answer, and saves that answer on the creator's word. */
export function createChatFillControl(options: ChatFillOptions): ChatFillControl {
  const { command, fill, confirm, storage = localStorage } = options
  const preview = element('p', { class: 'help' })
  const earlier = element('p', { class: 'help' })
  const use = createButton(`Use for !${command}`, 'secondary', () => void save())
  const line = createStatusLine()
  const root = element(
    'section',
    { class: 'chatFill', 'aria-label': `!${command} chat command` },
    element('h4', { text: `Chat command !${command}` }),
    preview,
    earlier,
    use,
    line.root,
  )
  let running = false
  /** The answer that the line tells of. */
  let told = ''

  const read = () => ({ reply: attempt(options.build) ?? '', creator: attempt(options.creator) ?? '' })
  const keyOf = (creator: string) => `qiv-chat-fill:${creator}:${command}`
  const savedFor = (creator: string) => attempt(() => storage.getItem(keyOf(creator))) ?? ''

  function refresh(): void {
    const { reply, creator } = read()
    const missing = reply ? '' : options.emptyHint()
    if (reply !== told) line.say('')
    setText(preview, missing || `Viewers will see: ${reply}`)
    // It may lead to the donation page of a fundraiser that is over, until the creator replaces it.
    const saved = savedFor(creator)
    show(earlier, !running && saved !== '' && saved !== reply)
    setText(earlier, `The answer saved so far: ${saved}`)
    setFlag(use, 'disabled', running || !reply || !creator)
    use.title = creator ? missing : 'Connect your creator profile first.'
  }

  /** Answers nothing when the creator changed meanwhile. */
  async function send(creator: string, response: string): Promise<ChatFillResult | undefined> {
    const isCurrent = () => read().creator === creator
    const request = { command, response, previous: savedFor(creator) }
    const answer = await fill(request)
    if (!isCurrent()) return undefined
    if (answer.ok || answer.reason !== 'custom_reply') return answer
    const question = `Your current !${command} reply:\n\n${answer.current ?? ''}\n\nReplace it with:\n\n${response}`
    const agreed = await confirm(question, `Replace your !${command} reply?`)
    if (!agreed || !isCurrent()) return { ...answer, message: `Kept your own !${command} reply.` }
    const replaced = await fill({ ...request, replaceCustom: true })
    return isCurrent() ? replaced : undefined
  }

  async function save(): Promise<void> {
    const { reply, creator } = read()
    if (running || !reply || !creator) return
    running = true
    told = reply
    refresh()
    line.say(`Saving !${command}…`)
    try {
      const answer = await send(creator, reply)
      // A copy that can't be kept only means that the creator is asked once more next time.
      if (answer?.ok) attempt(() => storage.setItem(keyOf(creator), answer.response))
      line.say(answer?.message ?? '', answer?.ok ? 'good' : 'waiting')
    } catch {
      if (read().creator === creator) line.say(unknown, 'waiting')
    }
    running = false
    refresh()
  }

  refresh()
  if (typeof IntersectionObserver === 'function') new IntersectionObserver(refresh).observe(root)
  return { root, refresh }
}
