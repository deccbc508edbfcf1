/*
 * Checks that the widget answers a donation and the follow moment of the same alert with a single
 * reaction, while a later follow counts for itself.
 */
import { MOMENT_EVENT } from '@qiv/events/moment-event'
import { expect, test, vi } from 'vitest'
import { REACTION_EVENT, type ReactionSignal } from '../reaction-signal.ts'
import { tellDonation } from './donation-signal.ts'
import { extraLifeWidget } from './extra-life-widget.ts'

test('a donation is answered as one, though its alert is a follow to all other designs', () => {
  vi.useFakeTimers()
  const canvas = document.body
  const widget = extraLifeWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const heard: string[] = []
  document.addEventListener(REACTION_EVENT, (event) => heard.push((event as CustomEvent<ReactionSignal>).detail.kind))
  const follow = () => document.dispatchEvent(new CustomEvent(MOMENT_EVENT, { detail: 'follow' }))
  // The follow comes 0 ms after the donation, within the 500 ms of one alert, and is dropped.
  // After 5000 ms on the fake clock the next one passes.
  tellDonation()
  follow()
  vi.advanceTimersByTime(5000)
  follow()
  expect(heard).toEqual(['donation', 'follow'])
  widget.dispose()
  vi.useRealTimers()
})
