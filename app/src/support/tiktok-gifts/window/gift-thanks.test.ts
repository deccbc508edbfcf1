/*
 * Mounts the window's side of gift thanks on a fake window and a fake bridge, and plays gift news
 * into it on a fake clock. What would be spoken gathers in a list instead, and what the creator
 * would see is read from the real live attention. The tests move the clock by hand, since thanks
 * wait for more gifts and then keep a distance from each other.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { DirectGiftNews } from '../../../chat/tiktok/bridge.ts'
import { isOpen } from '../../../evening/live-attention/live-attention.ts'
import { mountLiveAttention } from '../../../evening/live-attention/window/index.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { normalizeInteractionSettings } from '../../../voice/interactions/interaction-settings.ts'
import type { Announcement } from '../../../voice/speech/window/speech.ts'
import { mountTikTokGifts } from './index.ts'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-10-01T20:00:00Z') }))
afterEach(() => void vi.useRealTimers())

function mount() {
  const told: Announcement[] = []
  const { shell, push: show } = openFakeWindow()
  const attention = mountLiveAttention(shell, fakeLiveScreen(shell), memoryStorage())
  show({ paired: true, creatorId: 'ada' })
  // Read anew at every question, so a test can change the permission or the settings after
  // mounting. The same object serves as the interactions.
  const state = { mayAnnounce: true, settings: normalizeInteractionSettings({}) }
  // Does nothing until mounting subscribes and puts its own listener here.
  let hear: (news: DirectGiftNews) => void = () => {}
  const speech = {
    mayAnnounce: () => state.mayAnnounce,
    announce: (announcement: Announcement) => void told.push(announcement),
    pauseChanged: { add() {} },
  }
  const bridge = {
    onDirectTikTokGifts(listener: typeof hear) {
      hear = listener
      return () => {}
    },
  }
  mountTikTokGifts(shell, bridge, { speech: speech as never, attention, interactions: state })
  const notice = (giftName: string, displayedQuantity = 1, observedAt = new Date().toISOString()) => {
    return { giftName, senderDisplayName: 'Bo', displayedQuantity, imageUrl: '', observedAt }
  }
  return {
    state,
    told,
    shown: () => attention.liveAttentionItems.filter(isOpen).map(({ detail }) => detail),
    notice,
    push: (news: Partial<DirectGiftNews>) => hear({ creatorId: 'ada', notices: [], prices: {}, ...news }),
  }
}

test('gifts that come together are thanked together, and then not for a while', () => {
  const { told, shown, notice, push } = mount()
  const rose = notice('Rose')
  push({ notices: [rose] })
  vi.advanceTimersByTime(2000)
  push({ notices: [{ ...rose, displayedQuantity: 40 }, notice('Heart')] })
  // News for a creator other than the one in the window's status is neither thanked nor shown.
  push({ creatorId: 'somebody else', notices: [notice('Lion')] })
  vi.advanceTimersByTime(3000)
  expect(told.map(({ text, sourcePlatform }) => [text, sourcePlatform])).toEqual([
    ['Thank you for the gifts!', 'tiktok'],
  ])
  // Rose came twice, with 1 and then 40, and is still one entry.
  expect(shown()).toEqual(['TikTok · Bo sent Heart', 'TikTok · Bo sent Rose'])
  push({ notices: [notice('Lion')] })
  // Lion came at 5 seconds. At 19.9 seconds it is still not thanked, at 20 it is.
  vi.advanceTimersByTime(14_900)
  expect(told).toHaveLength(1)
  vi.advanceTimersByTime(100)
  expect(told).toHaveLength(2)
})

test('gifts that came while nobody was to be thanked never are', () => {
  const { state, told, notice, push } = mount()
  const early = notice('Rose')
  state.mayAnnounce = false
  push({ notices: [early] })
  state.mayAnnounce = true
  // The same notice again, now that thanks are allowed: it was already taken in before and isn't
  // made up for.
  push({ notices: [early] })
  vi.advanceTimersByTime(60_000)
  expect(told).toEqual([])

  push({ notices: [notice('Lion')] })
  // Switched off between the gift and its thanks, so permission has to be asked again when it is
  // time to speak.
  state.settings = normalizeInteractionSettings({ platforms: { tiktok: false } })
  vi.advanceTimersByTime(5000)
  expect(told).toEqual([])

  state.settings = normalizeInteractionSettings({})
  push({ notices: [notice('Swan')] })
  vi.advanceTimersByTime(5000)
  expect(told[0]!.canSpeak!()).toBe(true)
  state.settings = normalizeInteractionSettings({ supporterThanks: false })
  // An announcement already handed over asks the current settings too, so one that still waits can
  // be dropped.
  expect(told[0]!.canSpeak!()).toBe(false)
})
