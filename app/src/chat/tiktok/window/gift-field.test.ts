/*
 * Exercises the gift field together with the real gift choices, against a catalog whose answers
 * the test holds back. mount builds both on one fake status view and records each catalog request
 * as a promise that the test settles by hand. Status changes go through show, which redraws what
 * subscribed, and the expectations read the page the field has drawn. One test covers how
 * overlapping loads and a refresh share requests, the other what happens when the TikTok handle
 * changes mid-request.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { GiftCatalogRefresh } from '../bridge.ts'
import type { TikTokGiftCatalogEntry } from '../gift-pictures.ts'
import { createGiftChoices, createGiftField } from './index.ts'

/**
 * Gives queued promise callbacks their turn, so that what follows sees the page after an answer
 * has been handled.
 */
const settled = () => wait(0)
const gift = (giftId: string, name: string): TikTokGiftCatalogEntry => {
  return { giftId, name, coinValue: 0, firstSeenAt: '', lastSeenAt: '', eventCount: 0, catalogSource: 'tiktok' }
}

/** The field on a list that answers when the test says so. */
function mount() {
  const drawings: Parameters<StatusView['draw']>[0][] = []
  const view = { creator: 'ada', draw: (drawing: (typeof drawings)[number]) => void drawings.push(drawing) }
  const asked: { request?: GiftCatalogRefresh; answer: PromiseWithResolvers<TikTokGiftCatalogEntry[]> }[] = []
  const choices = createGiftChoices(view as never, {
    tiktokGiftCatalog(request) {
      const answer = Promise.withResolvers<TikTokGiftCatalogEntry[]>()
      // A plain load leaves the request key out altogether, so its record differs from that of a
      // refresh.
      asked.push({ ...(request && { request }), answer })
      return answer.promise
    },
  })
  const field = createGiftField(view as never, choices, () => {})
  function show(creator: string, handle: string): void {
    const current: BridgeStatus = { ...quietStatus(), directTikTok: { connected: true, state: 'observing', handle } }
    // The view is changed in place because field and choices keep this same object and read
    // creator and current from it later.
    Object.assign(view, { creator, current })
    for (const drawing of drawings) drawing(current, { creator, creatorChanged: false, creatorLeft: false })
  }
  show('ada', 'ada.live')
  const names = () => [...field.root.querySelectorAll('option')].map(({ value }) => value)
  const refresh = () => field.root.querySelector('button')!
  return { asked, choices, field, show, names, refresh }
}

test('everybody who asks at once is served by one request, and a refresh by the next', async () => {
  const { asked, choices, field, names, refresh } = mount()
  field.write('rose ')
  field.offerGifts(true)
  const loads = [choices.load(), choices.load()]
  await settled()
  // Matching against an array also checks its length: offering the gifts and two further loads
  // made one request.
  expect(asked).toMatchObject([{}])
  refresh().click()
  void choices.load()
  asked[0]!.answer.resolve([gift('1', 'Rose')])
  await settled()
  expect(names()).toEqual(['Rose'])
  expect(field.gift?.giftId).toBe('1')
  expect(asked[1]?.request).toEqual({ creatorId: 'ada', refresh: true, force: true })
  expect(refresh().disabled).toBe(true)
  asked[1]!.answer.reject(new Error('TikTok didn’t confirm its gift list. Your cached gifts are kept.'))
  // These loads began before the refresh, yet they end with its error and not with the first list:
  // whoever waits is carried along to the last request.
  await expect(Promise.all(loads)).rejects.toThrow()
  await settled()
  expect([asked.length, names(), field.read(), refresh().disabled]).toEqual([2, ['Rose'], 'rose', false])
  expect(field.root.textContent).toContain('TikTok didn’t confirm its gift list.')
})

test('a list that comes after the channel changed is dropped', async () => {
  const { asked, field, show, names } = mount()
  field.offerGifts(true)
  await settled()
  // The creator stays ada and just the handle differs, which is enough for the pending answer to
  // be dropped and the list asked for again.
  show('ada', 'other')
  asked[0]!.answer.reject(new Error('Creator or TikTok connection changed.'))
  await settled()
  asked[1]!.answer.resolve([gift('2', 'Lion')])
  await settled()
  expect(names()).toEqual(['Lion'])
})
