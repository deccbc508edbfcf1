/*
 * Runs the notice against a small document of its own: a sentence hides the switches except those
 * of platforms read elsewhere, and an empty sentence brings them all back.
 */
import { expect, test } from 'vitest'
import { showReaderNotice } from './reader-notice.ts'

test('during a session the page keeps only its switches for chats that it may read itself', () => {
  const names = ['chat', 'twitch', 'kick', 'tiktok']
  const switches = names.map((name) => `<button id="${name}ReaderToggle">${name}</button>`).join('')
  document.body.innerHTML = `<section><h2>Live chat reader</h2>${switches}</section>`
  const shown = () => [...document.querySelectorAll('button')].filter(({ style }) => style.display !== 'none')

  // 'twitch' becomes the id `twitchReaderToggle`, so of the four switches that one stays visible.
  showReaderNotice('Kick is being read.', ['twitch'])
  expect(shown().map(({ textContent }) => textContent)).toEqual(['twitch'])
  expect(document.querySelector('h2 + .notice')?.textContent).toBe('Kick is being read.')
  showReaderNotice('', [])
  expect(shown()).toHaveLength(4)
  expect(document.querySelector('.notice')).toBeNull()
})
