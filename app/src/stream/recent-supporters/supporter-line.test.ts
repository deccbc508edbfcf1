/*
 * Feeds twenty alert events, oldest first, through `supporterLines` to check the cap on the list,
 * its order and the fields that get out.
 */
import { expect, test } from 'vitest'
import { normalizeAlertEvent } from '../../support/stream-events/alert-event.ts'
import { MOST_SUPPORTERS, supporterLines } from './supporter-line.ts'

test('the stream hears of the newest supporters who they are and what they did, and nothing else', () => {
  const events = Array.from({ length: 20 }, (_, id) =>
    normalizeAlertEvent({
      id,
      platform: 'Twitch',
      title: `Ada ${id} cheered`,
      senderName: `Ada ${id}`,
      viewerId: '77',
    }),
  )
  // The empty event comes last, so as the newest; without a title it yields no line, and id 19
  // leads.
  const lines = supporterLines([...events, {}].map((event) => event!))
  expect(lines).toHaveLength(MOST_SUPPORTERS)
  expect(lines[0]).toEqual({
    id: '19',
    platform: 'Twitch',
    eventType: '',
    title: 'Ada 19 cheered',
    senderName: 'Ada 19',
    giftName: '',
  })
})
