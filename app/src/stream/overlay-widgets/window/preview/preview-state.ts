import { createButton, element, setState, show } from '../../../../base/page-tools/window/index.ts'
import type { PreviewStatus } from '../../preview-messages.ts'
import { previewWords } from './preview-words.ts'

/** How the picture of a dialog stands, with the button that loads it again when it failed. */
export function createPreviewState(retry: () => void) {
  const words = element('p', { class: 'caption', role: 'status' })
  const again = createButton('Retry preview', 'quiet', retry, { hidden: true })
  return {
    root: element('div', { class: 'previewState' }, words, again),
    say(status: Pick<PreviewStatus, 'state' | 'layers'>): void {
      const failed = status.state === 'error'
      setState(words, failed ? 'bad' : 'quiet', previewWords(status))
      show(again, failed)
    },
  }
}
