/*
 * Wires one alert book, editor and overview together and keeps them in step with the connected
 * creator, the stream design and the TikTok source. The editor and the overview share the book and
 * the gift choices, and the editor has the overview drawn again when it opens, moves on after a
 * save or closes. Each status change goes through one draw callback, which closes the editor, lets
 * the book follow and loads it anew for another creator. A test on stream starts in the editor and
 * ends in `sendStudioTest`.
 */
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { samplePlatform } from '../../../chat/chat-readers/chat-platforms.ts'
import { createGiftChoices, createGiftField } from '../../../chat/tiktok/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import { normalizeStreamDesign } from '../../../stream/stream-design/stream-design.ts'
import { tiktokGiftPictureApplies } from '../alert-draft.ts'
import { testOf } from '../alert-tests.ts'
import { type LocalAlertRule, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { AlertBook } from './alert-book.ts'
import { AlertEditor } from './alert-editor.ts'
import { AlertOverview } from './alert-overview.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import type { SendStudioTest } from './studio-test.ts'

const noGiftPicture =
  'Refresh TikTok gifts during a LIVE or receive a gift observation so its image is available. Save alert settings before testing.'

/** All that alerts are changed with: one book, one editor and one overview, wherever the creator comes from. */
export interface AlertDesk {
  readonly book: AlertBook
  readonly editor: AlertEditor
  readonly overview: AlertOverview
  /** Where an alert for all platforms is tried first. */
  samplePlatform(): PlatformId
}

export interface AlertDeskOptions {
  editing: Editing
  onStream: Pick<OnStream, 'onAir'>
  setUpTikTok(): void
  sendStudioTest: SendStudioTest
}

export function createAlertDesk(
  { settings, status }: Shell,
  bridge: AlertsBridge,
  { editing, onStream, setUpTikTok, sendStudioTest }: AlertDeskOptions,
): AlertDesk {
  const book = new AlertBook(bridge)
  const gifts = createGiftChoices(status, bridge)
  const tiktokDirect = () => status.current?.tiktokSource === 'direct'
  const usualPlatform = () => samplePlatform(status.current)

  /** An alert that shows whatever gift came is tried with one whose picture is known. */
  async function test(rule: LocalAlertRule, say: StatusLine['say']): Promise<void> {
    // Only an alert that shows the gift picture, names no gift and fits TikTok gifts needs a
    // sample gift. Any other is sent as itself, with the default config while the book has none.
    if (!rule.useTikTokGiftImage || rule.detail || !tiktokGiftPictureApplies(rule)) {
      await sendStudioTest(testOf(rule, book.config ?? normalizeLocalAlertConfig(undefined)), say)
      return
    }
    // A failed load is passed over, since gifts that are already known may still include one with
    // a picture.
    await gifts.load().catch(() => {})
    const gift = gifts.gifts.find(({ imageUrl }) => imageUrl)
    if (!gift) say(noGiftPicture, 'waiting')
    else await sendStudioTest({ platform: 'tiktok', eventType: 'gift', detail: gift.name, giftId: gift.giftId }, say)
  }

  const editor = new AlertEditor({
    overlayOrigin: settings.overlayOrigin,
    book,
    editing,
    name: createGiftField(status, gifts, setUpTikTok),
    tiktokDirect,
    samplePlatform: usualPlatform,
    test: (rule, say) => void test(rule, say),
    // `overview` is declared further down. This works because the editor calls `moved` only on
    // opening, saving or closing, never while it is being built.
    moved: () => overview.render(),
    onAir: () => onStream.onAir !== undefined,
  })
  const overview: AlertOverview = new AlertOverview({
    book,
    editor,
    name: createGiftField(status, gifts, setUpTikTok),
    tiktokDirect,
    overlayOrigin: settings.overlayOrigin,
    design: () => (editing.ready ? normalizeStreamDesign(editing.layout.design) : undefined),
    browseSounds: (page) => bridge.browseAlertSounds(page),
  })
  // The design drawn last, compared by reference, so that other changes to the layout don't draw
  // the overview again.
  let worn: unknown
  editing.onChange(() => {
    const { design } = editing.layout
    if (worn === design) return
    worn = design
    overview.render()
  })
  let direct = tiktokDirect()
  status.draw((_, { creatorChanged }) => {
    // Closing comes before the book follows the new status, so that no alert of the former creator
    // is still open by then.
    if (creatorChanged) editor.close()
    book.follow(status)
    if (creatorChanged) void book.load()
    if (direct !== tiktokDirect()) overview.render()
    direct = tiktokDirect()
  })
  book.follow(status)
  return { book, editor, overview, samplePlatform: usualPlatform }
}
