/*
 * Runs a report through the real word rules and then through the supporter list, to check what
 * finally stands in public.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from '../../base/account/tavrin-profile.ts'
import { RemovedViewers } from '../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../chat/chat-rules/stream-words.ts'
import { fakeRecap } from './fake-recap.ts'
import type { CreditEntry } from './stream-recap.ts'
import { supporterList } from './stream-thanks.ts'
import { thankable } from './thankable.ts'

test('a thank-you in public names nobody whom a platform has removed, and advertises for nobody', () => {
  const removed = new RemovedViewers()
  const removal = { platform: 'twitch', banned: true, words: '', authorId: '', account: '' }
  removed.add({ ...removal, name: 'Troll', removedAt: new Date().toISOString() })
  // One name for each outcome: "Ada" stays, the removed "Troll" loses the whole row, and the name
  // that looks like a web address becomes "A viewer" inside its sentence.
  const credits = ['Ada', 'Troll', 'free-skins.com'].map((name): CreditEntry => {
    const viewer = { name, platform: 'twitch' }
    // The viewer is given beside the title, so the name to replace needn't be guessed from the
    // sentence.
    return { category: 'followers', title: `${name} followed`, platform: 'Twitch', reference: name, viewer }
  })
  const words = streamWords({ inForce: normalizeProfile({}) }, removed)
  expect(supporterList(thankable(fakeRecap({ credits }), words))).toBe(
    'Ada followed (Twitch)\nA viewer followed (Twitch)',
  )
})
