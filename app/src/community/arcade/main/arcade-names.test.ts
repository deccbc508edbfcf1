/*
 * Runs `startArcade` with real word rules and a bare `onStream` that only collects the field
 * readers, then calls two of those readers with a made-up answer. The filtering of names is
 * checked that way without a page or running alerts.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { startArcade } from './index.ts'

test('games bring no blocked name and nobody who was banned onto the stream', () => {
  const removed = new RemovedViewers()
  const removedAt = new Date().toISOString()
  removed.add({ platform: 'twitch', banned: true, words: '', authorId: '7', account: 'sub', name: 'Sub', removedAt })
  const moderation = { filterBlockedWords: true, blockedWords: ['badword'] }
  const words = streamWords({ inForce: normalizeProfile({ moderation }) }, removed)
  const fields: Record<string, (answer: object) => unknown> = {}
  const onStream = { provideGate() {}, provideField: (name: string, read: () => unknown) => (fields[name] = read) }
  startArcade({
    modules: { moduleOutputAllowed: () => true, moduleEnabledLocal: () => true },
    alerts: { onStream } as never,
    words,
  })
  const answer = {
    standings: {
      rows: [
        { viewer: 'Badword', platform: 'kick' },
        { viewer: 'Sub', platform: 'twitch' },
        { viewer: 'Sub', platform: 'youtube' },
      ],
    },
    pointGameNotices: ['Badword', 'Sub', 'Ada'].map((viewer) => ({
      id: viewer,
      viewer,
      message: `${viewer} can drop again in 3 minutes.`,
    })),
  }
  // The ban was on Twitch, so the row of the same name on YouTube stays. A blocked word costs
  // nobody their row, only the name in it.
  expect(fields.standings!(answer)).toEqual({
    rows: [
      { viewer: 'A viewer', platform: 'kick' },
      { viewer: 'Sub', platform: 'youtube' },
    ],
  })
  // Notices carry no platform, so here the ban reaches “Sub” by name alone. “Badword” goes
  // altogether, because its sentence would have to be changed.
  expect(fields.pointGameNotices!(answer)).toEqual([answer.pointGameNotices[2]])
})
