/*
 * Builds one sentence out of a moderation outcome and shows it in a single fading line, coloured
 * by the outcome's state.
 */
import { platformNames } from '../../../../base/core/platforms.ts'
import { createFadingLine } from '../../../../base/page-tools/window/index.ts'
import { shownName } from '../../../chat-readers/chat-display-name.ts'
import { actionNames, type ModerationOutcome } from './moderation.ts'

export interface OutcomeLine {
  readonly root: HTMLElement
  show(outcome: ModerationOutcome): void
}

/** Keeps the last moderation action in sight, also when its row has long moved on. */
export function createOutcomeLine(): OutcomeLine {
  const { root, say } = createFadingLine('chatModerationOutcome')
  return {
    root,
    show({ chat: { message }, action, state, sentence }) {
      // A ban begins "Ban · ", then come the viewer's shown name and the platform; the outcome's
      // own sentence follows after a colon.
      const what = `${actionNames[action]} · ${shownName(message)} · ${platformNames[message.platform]}`
      say(`${what}: ${sentence}`, state)
    },
  }
}
