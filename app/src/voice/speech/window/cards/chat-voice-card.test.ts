/*
 * These tests build the card over a fake window and a fake speech, change the speech or push a
 * status, and read what the card then shows. A pause reaches the card by itself through its
 * listener on pauseChanged. The tests that depend on other changes call update first, because the
 * card shows those only when it is told to.
 */
import { expect, test } from 'vitest'
import { createStatusLine } from '../../../../base/page-tools/window/index.ts'
import { openFakeWindow } from '../../../../base/window-shell/window/fake-window.ts'
import { createFakeSpeech } from '../fake-speech.ts'
import { VoiceTrouble } from '../voice-trouble.ts'
import { createChatVoiceCard } from './chat-voice-card.ts'

function openCard() {
  const { shell, push } = openFakeWindow()
  const { speech, output } = createFakeSpeech()
  const trouble = new VoiceTrouble(output, shell.status)
  const timing = createStatusLine()
  const card = createChatVoiceCard({ shell, speech, output, trouble, timing, isNarrow: () => false })
  return { speech, card, push }
}

test('the button follows a pause that a spoken command or a control deck begins and ends', () => {
  const { speech, card } = openCard()
  // The text is read straight after each pauseSpeech, without update, so the test fails if the
  // card stops listening to pauseChanged.
  const shown = [true, false].map((paused) => {
    speech.pauseSpeech(paused)
    return card.pause.textContent
  })
  expect(shown).toEqual(['Resume chat voice', 'Pause chat voice'])
})

test('whoever pauses the chat voice for a quiet moment reads that thanks are still said', () => {
  const { speech, card } = openCard()
  speech.pauseSpeech(true)
  expect(card.root.textContent).toContain('Only chat is paused, not thanks.')
})

test('on standby the creator reads that thanks go on, and where they end', () => {
  const { card, push } = openCard()
  push({ paired: true, creatorId: 'ada', activePlatforms: ['twitch'], standbyPlatforms: ['twitch'] })
  card.update()
  expect(card.root.querySelector('.speechNow')!.textContent).toBe('Only thanks are said here.')
  const help = [...card.root.querySelectorAll('p')].find(({ textContent }) => textContent.includes('Automation'))
  expect(help?.hidden).toBe(false)
})

test('while chat waits for a word of the creator’s, they read so', () => {
  const { speech, card } = openCard()
  // While the hold lasts, the announced thanks isn't spoken, so the card names the reason for the
  // wait; once released, it shows the quoted text.
  const release = speech.hold()
  speech.announce({ kind: 'thanks', text: 'Thank you!' })
  const shown = () => {
    card.update()
    return card.root.querySelector('.speechNow')!.textContent
  }
  expect(shown()).toBe('Listening to you for a moment.')
  release()
  expect(shown()).toBe('“Thank you!”')
})

test('a platform that a spoken command silenced is read again with one press', () => {
  const { speech, card } = openCard()
  const offered = () => {
    card.update()
    // The button stays in the page while nothing is silenced; just its wrapper is hidden, so
    // hidden ancestors have to be ruled out.
    const buttons = [...card.root.querySelectorAll('button')].filter((button) => !button.closest('[hidden]'))
    return buttons.find(({ textContent }) => textContent.endsWith('aloud again'))
  }
  expect(offered()).toBeUndefined()
  speech.readAloud('twitch', false)
  speech.readAloud('kick', false)
  expect(offered()?.textContent).toBe('Read Twitch, Kick aloud again')
  // One press covers both platforms, and offered updates the card again before it looks, so the
  // button is gone.
  offered()?.click()
  expect([speech.silentPlatforms.size, offered()]).toEqual([0, undefined])
})
