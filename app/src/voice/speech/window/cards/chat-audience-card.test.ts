/*
 * Drives the card through its real form in a fake window and reads the warning that a creator
 * would see. Each row gives a mode, the platforms in use and the expected warning, where undefined
 * means that none is shown.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../../../base/core/platforms.ts'
import { openFakeWindow } from '../../../../base/window-shell/window/fake-window.ts'
import { createCreatorAudience } from '../creator-audience.ts'
import { createChatAudienceCard } from './chat-audience-card.ts'

test.each<[string, PlatformId[], string | undefined]>([
  ['subscribers', ['tiktok'], 'Nobody on TikTok is read aloud with this choice.'],
  ['vips', ['twitch', 'youtube', 'rumble'], 'Nobody on YouTube or Rumble is read aloud with this choice.'],
  ['moderators', ['twitch', 'kick'], undefined],
  ['everyone', ['tiktok', 'rumble'], undefined],
  ['selected', ['twitch'], 'Nobody is read aloud until you name somebody.'],
])('the choice of %s on %j says who is never heard', (mode, platforms, sentence) => {
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'ada' })
  const { root, update } = createChatAudienceCard(createCreatorAudience(shell.status), () => platforms)
  update('ada')
  const choice = root.querySelector('select')!
  choice.value = mode
  // A browser sends both events, in this order, when somebody picks an option; setting `value`
  // from code sends neither.
  choice.dispatchEvent(new Event('input', { bubbles: true }))
  choice.dispatchEvent(new Event('change', { bubbles: true }))
  // The card has other help texts too, so hidden ones are dropped and the warning is found by its
  // first word.
  const shown = [...root.querySelectorAll('p.help')].filter((help) => !help.closest('[hidden]'))
  expect(shown.map(({ textContent }) => textContent).find((text) => text.startsWith('Nobody'))).toBe(sentence)
})
