import './alert-header.css'
import { element } from '@qiv/events/element'
import { CHARITY_LOGO } from '../../charity/charity-alert-event.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { extraLifeClip } from '../extra-life-media.ts'

const labels: ReadonlyMap<unknown, string> = new Map([
  ['donation', 'Charity donation'],
  ['gift', 'Platform gift'],
  ['subscription', 'New subscriber'],
  ['membership', 'New member'],
  ['follow', 'Welcome'],
  ['raid', 'Incoming raid'],
])

/**
 * Heads an alert's card with the marathon's sign and what the alert is about. Nothing for other events, and for clips that
 * have the sign in them. The answer takes it away.
 */
export function presentExtraLifePopup(
  host: HTMLElement,
  { eventType, platform, charityModuleRevision, extraLifeMediaId }: AlertEvent,
  enabled: boolean,
): (() => void) | undefined {
  const label = labels.get(eventType)
  if (!enabled || !label || extraLifeClip(extraLifeMediaId)?.kind === 'donation') return undefined
  const isOurs = eventType === 'donation' && platform === 'Extra Life' && charityModuleRevision !== undefined
  const logo = element('img', { src: CHARITY_LOGO, alt: 'Extra Life' })
  logo.addEventListener('error', () => logo.remove())
  const text = element('span', { text: isOurs ? 'Extra Life donation' : label })
  const header = element('div', { class: 'qivExtraLifePopupBrand' }, logo, text)
  host.prepend(header)
  host.dataset.extraLifePopup = 'on'
  return () => {
    header.remove()
    delete host.dataset.extraLifePopup
  }
}
