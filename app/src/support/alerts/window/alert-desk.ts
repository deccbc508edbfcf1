import type { Shell } from '../../../base/window-shell/window/index.ts'
import { createGiftChoices, createGiftField } from '../../../chat/tiktok/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { testOf } from '../alert-tests.ts'
import { normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { AlertBook } from './alert-book.ts'
import { AlertEditor } from './alert-editor.ts'
import { AlertOverview } from './alert-overview.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import type { SendStudioTest } from './studio-test.ts'

/** All that alerts are changed with: one book, one editor and one overview, wherever the creator comes from. */
export interface AlertDesk {
  readonly book: AlertBook
  readonly editor: AlertEditor
  readonly overview: AlertOverview
}

export interface AlertDeskOptions {
  editing: Editing
  setUpTikTok(): void
  sendStudioTest: SendStudioTest
}

export function createAlertDesk(
  { settings, status }: Shell,
  bridge: AlertsBridge,
  { editing, setUpTikTok, sendStudioTest }: AlertDeskOptions,
): AlertDesk {
  const book = new AlertBook(bridge)
  const gifts = createGiftChoices(status, bridge)
  const tiktokDirect = () => status.current?.tiktokSource === 'direct'
  const editor = new AlertEditor({
    overlayOrigin: settings.overlayOrigin,
    book,
    editing,
    name: createGiftField(status, gifts, setUpTikTok),
    tiktokDirect,
    test(rule, say) {
      const test = testOf(rule, book.config ?? normalizeLocalAlertConfig(undefined))
      void sendStudioTest(test, say)
    },
    moved: () => overview.render(),
  })
  const overview: AlertOverview = new AlertOverview({
    book,
    editor,
    name: createGiftField(status, gifts, setUpTikTok),
    tiktokDirect,
    browseSounds: (page) => bridge.browseAlertSounds(page),
  })
  let direct = tiktokDirect()
  status.draw((_, { creator, creatorChanged }) => {
    if (creatorChanged) {
      editor.close()
      book.showCreator(creator)
      void book.load()
    }
    if (direct !== tiktokDirect()) overview.render()
    direct = tiktokDirect()
  })
  book.showCreator(status.creator)
  return { book, editor, overview }
}
