import { createButton, element, setClass, setText, show } from '../../../../base/page-tools/window/index.ts'
import type { PreviewStatus } from '../../preview-messages.ts'
import { previewWords } from './preview-words.ts'

/** Says on the picture itself that its pages are loading, or that they didn't load. */
export function createPreviewNotice(retry: () => void) {
  // The line below the picture says the same to people who use a screen reader.
  const words = element('p', { 'aria-hidden': 'true' })
  const again = createButton('Retry preview', 'secondary', retry)
  const root = element('div', { class: 'previewNotice' }, words, again)
  return {
    root,
    say(status: Pick<PreviewStatus, 'state' | 'layers'>): void {
      const ready = status.state === 'ready'
      const failed = status.state === 'error'
      setText(words, ready ? '' : previewWords(status))
      setClass(root, 'failed', failed)
      show(again, failed)
      show(root, !ready)
    },
  }
}
