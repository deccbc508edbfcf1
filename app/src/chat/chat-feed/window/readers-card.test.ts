/*
 * Checks the words on the readers card by pushing statuses into a fake chat page and reading the
 * resulting text from the document.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { openFakeChat } from './fake-chat.ts'

test('a reader that rests for an hour doesn’t reconnect', () => {
  const { push } = openFakeChat()
  // Both statuses say "reconnecting" and differ in `stalled` alone, so the change of word can come
  // from nothing else.
  const words = [false, true].map((stalled) => {
    const youtube = { state: 'reconnecting', detail: '', lastMessageAt: '', stalled } as const
    push({ connectedPlatforms: ['youtube'], activePlatforms: ['youtube'], readerHealth: { youtube } })
    return document.querySelector('#chatReadersCard .row:has([data-platform="youtube"]) .state')!.textContent
  })
  expect(words).toEqual(['Reconnecting', 'Not being read'])
})

test('no chat is called read while chat access is off', () => {
  const { push } = openFakeChat()
  const twitch = { state: 'waiting', detail: '', lastMessageAt: '' } as const
  const on: PlatformId[] = ['twitch']
  const word = (chatReaderEnabled: boolean) => {
    push({
      connectedPlatforms: on,
      activePlatforms: on,
      readerHealth: { twitch },
      tavrinProfile: { chatReaderEnabled },
    })
    return document.querySelector('#chatReadersCard .state')!.textContent
  }
  // The calls run from left to right, so the page is left with chat access off, which the next
  // line relies on.
  expect([word(true), word(false)]).toEqual(['Reading', 'Switched off'])
  expect(document.querySelector('.chatEmpty')!.textContent).toMatch(/^Messages stay away/)
})
