import { isRecord, type UnknownRecord } from '../../core/normalize.ts'
import type { PreviewMessages } from '../preview-messages.ts'

/** Hears what the preview that embeds this page says. Nobody else can say it, whatever window they hold. */
export function hearPreview(type: keyof PreviewMessages, heard: (message: UnknownRecord) => void): void {
  addEventListener('message', ({ source, origin, data }) => {
    // A preview is a document without an address, so its origin is this word.
    if (source !== window.parent || origin !== 'null') return
    if (isRecord(data) && data.type === type) heard(data)
  })
}
