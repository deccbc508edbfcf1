import { remembered } from '../../../base/core/remembered.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { phraseTest } from '../../../chat/chat-rules/chat-classifier.ts'
import { isFromCreator } from '../../../chat/chat-rules/sender-names.ts'

const testOf = remembered((names: readonly string[]) =>
  phraseTest(names.flatMap((name) => [name, name.replaceAll(' ', '')])),
)

/**
 * Tells whether a message names the creator or the assistant. The account's name isn't always known, and each platform
 * has its own, so the names under which the creator writes in chat count too.
 */
export function createMentions(status: StatusView): (message: TavrinChatMessage) => boolean {
  let creator = ''
  let writesAs = new Set<string>()

  return (message) => {
    if (creator !== status.creator) writesAs = new Set()
    creator = status.creator
    const { authorName, authorUsername = '', reply } = message
    if (isFromCreator(message)) writesAs.add(authorName).add(authorUsername)
    const { accountDisplayName = '', tavrinName = '' } = status.current ?? {}
    return testOf([accountDisplayName, tavrinName, ...writesAs])(`${message.message} ${reply?.authorName ?? ''}`)
  }
}
