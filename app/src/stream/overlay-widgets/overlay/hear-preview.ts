import { isRecord, type UnknownRecord } from '../../../base/core/normalize.ts'

/** Hears what the preview or the window that embeds this page says. Nobody else can say it, whatever page they hold. */
export function hearPreview(type: string, heard: (message: UnknownRecord) => void): void {
  addEventListener('message', ({ source, origin, data }) => {
    // The window is a file, and a preview a part of it: the origin of both is this word.
    if (source !== window.parent || origin !== 'null') return
    if (isRecord(data) && data.type === type) heard(data)
  })
}
