import { capitalized } from '../../../base/core/capitalized.ts'
import { counted } from '../../../base/core/counted.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import type { LocalAlertReliabilityEvent, ReliabilityActivity, ReliabilityState } from '../alert-delivery.ts'

export const reliabilityStateNames: Readonly<Record<ReliabilityState, string>> = {
  needs_attention: 'Attention',
  delivered: 'Delivered',
  received: 'Received',
  skipped: 'Skipped',
}

const names: Readonly<Record<string, string>> = {
  ...platformNames,
  qiv_control: 'QIV Control',
  kicks: 'KICKs',
  super_chat: 'Super Chat',
  rule_matching: 'Alert rule',
  sound_asset: 'Sound file',
  visual_asset: 'Picture file',
  browser_source: 'Browser source',
  audio_playback: 'Sound',
}

/** A stored label such as "incoming_raid" as people say it. */
export function readableLabel(label: string): string {
  const key = label.toLowerCase().replaceAll(' ', '_')
  if (Object.hasOwn(names, key)) return names[key]!
  return capitalized(label.replace(/[_\s]+/g, ' ').trim())
}

export function stepCount({ deliveries }: LocalAlertReliabilityEvent): string {
  const { length } = deliveries
  return `${length > 0 ? counted(length, 'action') : 'No actions'} recorded`
}

export function shownSentence(shown: number, total: number): string {
  if (total === 0) return 'No alert or automation activity has been recorded yet.'
  if (shown === 0) return 'No recent events match this filter.'
  return `Showing ${shown} of ${counted(total, 'recent event')}.`
}

function reportLine({ occurredAt, platform, type, state, deliveries }: LocalAlertReliabilityEvent): string {
  const steps = deliveries.map(({ action, status }) => `${action}:${status}`).join(', ')
  return [occurredAt, platform, type, state, steps || 'no action'].join(' | ')
}

/** A report that a creator can hand to anybody: labels alone, no sentence that could name someone. */
export function safeReliabilityReport({ checkedAt, summary, activity }: ReliabilityActivity): string {
  const { total, needsAttention, delivered, received, skipped } = summary
  return [
    'QIV Tavrin Safe Reliability Report',
    `Checked: ${checkedAt}`,
    `Events: ${total}; attention: ${needsAttention}; delivered: ${delivered}; awaiting action: ${received}; skipped: ${skipped}`,
    ...activity.map(reportLine),
    'Privacy: Passwords, tokens, chat text, viewer details, and private connection addresses are not included.',
  ].join('\n')
}
