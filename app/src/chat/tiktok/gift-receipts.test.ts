/*
 * Checks that a bad coin value costs a receipt only its coins, that a bad id, quantity or time
 * costs the whole receipt, and that the creator reads fixed sentences only.
 */
import { expect, test } from 'vitest'
import { directGiftReceipt, nativeGiftCaptureMessage, receivedGiftId } from './gift-receipts.ts'

const receipt = { id: '200:300:400:m100', giftName: 'Rose', quantity: 3, coins: 15, createdAt: 1000, observedAt: 2000 }

test('a receipt without a sound value is one of unknown value', () => {
  expect(directGiftReceipt({ ...receipt, sender: 'Ada' })).toEqual(receipt)
  expect(receivedGiftId(receipt)).toBe('400')
  const { coins: _, ...unknown } = receipt
  // Coins must be a whole number from 1 to 100,000,000, so 0 and 100,000,001 both leave them out.
  for (const coins of [undefined, 0, 1.5, 100_000_001, '15']) {
    expect(directGiftReceipt({ ...receipt, coins })).toEqual(unknown)
  }
})

test.each([
  ...['200:300:m100', '200:300:400:x100', '200:300:m400:100', `200:300:400:g${'1'.repeat(31)}`].map((id) => ({ id })),
  ...[0, 1.5, 10_000_001].map((quantity) => ({ quantity })),
  { createdAt: '1000' },
])('a receipt with %j never counts', (fault) => {
  expect(directGiftReceipt({ ...receipt, ...fault })).toBeUndefined()
})

// `toString` and `__proto__` exist on plain objects, so these cases would fail if the sentences
// were looked up in one instead of a Map.
test.each([
  ['native-rejected', 'time', /^The last TikTok gift was not added\. The native gift send time/],
  ['native-rejected', 'toString', /not added\. Native receipt validation failed\.$/],
  ['captured', 'time', /timer acceptance is not yet confirmed\.$/],
  ['__proto__', 'time', /^$/],
])('the creator reads of "%s" for "%s" only what is written here', (state, reason, sentence) => {
  expect(nativeGiftCaptureMessage(state, reason)).toMatch(sentence)
})
