/*
 * Drives the message banner through its buttons and reads the result from its cards and from
 * storage. The helper `banner` builds a new one each time, which is how a test imitates a restart:
 * local storage stays, everything else begins anew.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { PageStorage } from '../../core/page-storage.ts'
import type { Message } from '../../core/service-contract.ts'
import { pageStorage } from '../../page-tools/window/page-storage.ts'
import { createAppMessageBanner } from './app-messages.ts'

/**
 * Pads the number to 12 digits, which makes each id 36 characters long, the same as `ID_LENGTH` in
 * the banner.
 */
const message = (number: number, more: Partial<Message> = {}): Message => ({
  id: `00000000-0000-0000-0000-${String(number).padStart(12, '0')}`,
  title: '<b>Hi</b>',
  body: 'Sign in again.',
  tone: 'info',
  action: '',
  ...more,
})
const messages = [message(1, { action: 'connections', tone: 'warning' }), message(2)]

beforeEach(() => localStorage.clear())

function banner(storage?: PageStorage) {
  const open = vi.fn()
  const created = createAppMessageBanner({ open, storage })
  const buttons = () => [...created.root.querySelectorAll('button')]
  return {
    ...created,
    open,
    cards: () => [...created.root.children],
    labels: () => buttons().map((button) => button.textContent),
    // Clicks the first button with this label, so 'Dismiss' takes away the uppermost card.
    press: (label: string) =>
      buttons()
        .find((button) => button.textContent === label)
        ?.click(),
  }
}

test('shows messages as plain text and leaves unchanged cards alone', () => {
  const { root, sync, cards, labels, press, open } = banner()
  sync(messages)
  expect(cards()[0]?.querySelector('strong')?.textContent).toBe('<b>Hi</b>')
  expect(labels()).toEqual(['Open Connection Center', 'Dismiss', 'Dismiss'])
  const [first] = cards()
  // The copies are new objects with equal content, so the card survives only if messages are
  // compared by value.
  sync(structuredClone(messages))
  expect(cards()[0]).toBe(first)
  press('Open Connection Center')
  expect(open).toHaveBeenCalledWith('connections')
  sync([])
  expect(root.hidden).toBe(true)
})

test('a dismissed message stays away, also after a restart', () => {
  const first = banner()
  first.sync(messages)
  first.press('Dismiss')
  first.sync(messages)
  expect(first.cards()).toHaveLength(1)
  const second = banner()
  second.sync(messages)
  expect(second.cards()).toHaveLength(1)
  expect(document.querySelectorAll('#appMessages')).toHaveLength(1)
})

test('without storage a dismissal holds while the page runs', () => {
  const refused = () => {
    throw new Error('refused')
  }
  const { sync, press, cards } = banner(pageStorage(refused))
  sync(messages)
  press('Dismiss')
  sync(messages)
  // The second dismissal must keep the first one in memory, or message 1 would come back with the
  // next sync.
  press('Dismiss')
  sync(messages)
  expect(cards()).toEqual([])
})

test('remembers the last fifty dismissals', () => {
  const { sync, press } = banner()
  for (let number = 0; number < 51; number++) {
    sync([message(number)])
    press('Dismiss')
  }
  const kept = JSON.parse(localStorage.getItem('qiv-dismissed-app-messages') ?? '')
  // Of the numbers 0 to 50 the earliest, 0, has dropped out, so the list runs from 1 to 50.
  expect([kept.length, kept[0], kept[49]]).toEqual([50, message(1).id, message(50).id])
})
