import { record } from '../../core/normalize.ts'
import { normalizePageAlert, type PageAlert } from './page-alert.ts'

/** What a preview plays when it is asked for an alert without being told which. */
const sample = {
  platform: 'Twitch',
  eventType: 'Follow',
  title: 'Skyler followed!',
  senderName: 'Skyler',
}

/** Hears the tests that the creator plays for themselves. Only the preview that embeds this page may ask for one. */
export function onPrivateTest(kind: string, play: (alert: PageAlert) => void): void {
  addEventListener('message', ({ source, origin, data }) => {
    const message = record(data)
    // A preview is a document without an address, so its origin is this word.
    if (source !== window.parent || origin !== 'null') return
    if (message.type !== 'qiv-project-test' || message.kind !== kind) return
    play(normalizePageAlert(message.alert) ?? normalizePageAlert(sample)!)
  })
}
