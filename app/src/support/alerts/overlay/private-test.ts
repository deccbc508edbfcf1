import { text } from '../../../base/core/normalize.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { normalizePageAlert, type PageAlert } from './page-alert.ts'

/** What a preview plays when it is asked for an alert without being told which. */
const sample = {
  platform: 'Twitch',
  eventType: 'Follow',
  title: 'Skyler followed!',
  senderName: 'Skyler',
}

/** Hears the tests that the creator plays for themselves. */
export function onPrivateTest(kind: string, play: (alert: PageAlert) => void): void {
  hearPreview('qiv-project-test', (message) => {
    if (message.kind !== kind) return
    const alert = normalizePageAlert(message.alert) ?? normalizePageAlert(sample)!
    play({ ...alert, _moment: text(message.moment, 20) })
  })
}
