import { createButton, createStateWord, element, setState, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { sayOfChats } from '../../../chat/chat-readers/chats-being-read.ts'
import type { SessionReaders } from './session-readers.ts'

/**
 * A single reader, such as TikTok's after its setup, turns the header's button to "End" although nobody has pressed
 * "Start". This line offers the rest of the session, or an evening's other chats would go unread without a word. Until
 * the creator is live there, nobody misses them.
 */
export function createSessionRest(
  { status, session }: Pick<Shell, 'status' | 'session'>,
  readers: Pick<SessionReaders, 'unread'>,
  startRest: () => void,
): HTMLElement {
  const words = createStateWord('quiet', '')
  const root = element(
    'p',
    { id: 'streamSessionRest', class: 'headerNotice', role: 'status', hidden: true },
    words,
    ' ',
    createButton('Start everything', 'quiet', startRest),
  )
  status.draw(() => {
    const unread = readers.unread()
    const { livePlatforms = [] } = status.current ?? {}
    const missed = unread.filter((platform) => livePlatforms.includes(platform))
    const partial = status.assistantRunning && !session.streamAssistantRequested && session.change === undefined
    if (missed.length > 0) setState(words, 'waiting', sayOfChats(missed, 'is off.', 'are off.'))
    else setState(words, 'quiet', 'Going live soon?')
    show(root, partial && (livePlatforms.length > 0 ? missed : unread).length > 0)
  })
  return root
}
