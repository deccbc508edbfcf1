/*
 * Publishes lines through fake chat readers and checks which requests reach `chat/respond`, which
 * outcome each platform gets and which sentence `status` then tells. The service's answers are set
 * by path, and chats are started or joined, before a line is published. Refused, silent and
 * withdrawn lines must end as outcomes, not as errors. The last test needs no readers and checks
 * only how the messages are worded.
 */
import { expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import {
  giveawayEntryMessage,
  giveawayWinnerMessage,
  noClaimWinnerMessage,
  pollEntryMessage,
  soleSurvivorWinnerMessage,
} from '../announcement-messages.ts'
import { createFakeReaders } from './fake-chat-readers.ts'

const opening = { creator: 'ada', id: 'giveaway-open:1', feature: 'giveaways', message: 'Type hello to enter!' }

test('tries every chat and counts only what a platform took', async () => {
  const { readers, service, asked } = await createFakeReaders()
  for (const platform of ['twitch', 'kick', 'youtube', 'rumble'] as const) await readers.startTavrinChat(platform)
  // Each answer takes another way through `#post`: Twitch's refusal is caught and becomes
  // "unconfirmed", Kick's `handedOff` without `sent` becomes "handed over", and YouTube's is the
  // only one that counts as sent.
  service['chat/respond'] = (request) => {
    const { platform } = request as { platform: string }
    if (platform === 'twitch') return refuse(500)()
    return platform === 'kick' ? { sent: false, handedOff: true } : { sent: true }
  }
  expect(await readers.announcements.publish(opening)).toEqual([
    { platform: 'twitch', status: 'unconfirmed' },
    { platform: 'kick', status: 'handed over' },
    { platform: 'youtube', status: 'sent' },
    { platform: 'rumble', status: 'unconfirmed' },
  ])
  expect(readers.announcements.status('giveaways')).toBe(
    'Announced in chat on YouTube. Not confirmed on Twitch and Kick: look at that chat before posting it yourself. On Rumble only you can post it.',
  )
  await readers.stopTavrinChat()
  // Four chats, but three requests: `#post` returns for Rumble at `canWriteTo`, before it sends
  // anything.
  expect(asked('chat/respond')).toHaveLength(3)
})

test('sends nobody to look at the chat of a platform that they aren’t live on', async () => {
  const { readers, service, health } = await createFakeReaders()
  const platforms = ['twitch', 'youtube', 'rumble'] as const
  // `refuse` gives back a handler, so the polls take it as it is, while the handler of
  // `chat/respond` has to call it.
  const refused = refuse(409, 'No active YouTube livestream was found.')
  for (const platform of ['youtube', 'rumble'] as const) service[`chat/${platform}/poll`] = refused
  service['chat/respond'] = (request) =>
    (request as { platform: string }).platform === 'twitch' ? { sent: true } : refused()
  for (const platform of platforms) await readers.startTavrinChat(platform)
  // The reason is known only after a poll has failed. Without this wait, YouTube could still count
  // as live in `open`.
  await vi.waitFor(() => expect(health('rumble')?.reason).toBe('stream_unavailable'))
  expect(readers.announcements.open).toEqual(['twitch'])
  // All three outcomes come back. The sentence leaves out YouTube and Rumble, because neither was
  // sent and both wait for a stream.
  expect(await readers.announcements.publish(opening)).toHaveLength(3)
  expect(readers.announcements.status('giveaways')).toBe('Announced in chat on Twitch.')
  await readers.stopTavrinChat()
})

test('tells each chat at once, whichever is silent, in the words that it takes', async () => {
  const { readers, service } = await createFakeReaders()
  const posted: string[] = []
  service['chat/respond'] = (request) => {
    const { platform, message } = request as { platform: string; message: string }
    posted.push(`${platform} ${message.length}`)
    return platform === 'twitch' ? new Promise(() => {}) : { sent: true }
  }
  const platforms = ['twitch', 'kick', 'youtube'] as const
  for (const platform of platforms) await readers.startTavrinChat(platform)
  // Not awaited: `#publish` waits for all its chats, and Twitch never answers here.
  void readers.announcements.publish({ ...opening, platforms, message: 'x'.repeat(300) })
  void readers.announcements.publish({ ...opening, platforms: ['youtube'], shortMessage: 'Enter!' })
  // `#post` passes all 300 characters on for YouTube, as there is no `shortMessage`, and 200
  // arrive; the second call has one, of 6. Sorted, so that the order of arrival doesn't matter.
  await vi.waitFor(() => expect(posted.toSorted()).toEqual(['kick 300', 'twitch 300', 'youtube 200', 'youtube 6']))
  await readers.stopTavrinChat()
})

test('posts nothing that is no longer wanted', async () => {
  const { readers, asked } = await createFakeReaders()
  const platforms = ['twitch', 'kick'] as const
  for (const platform of platforms) await readers.startTavrinChat(platform)
  // `check` throws before `send` is called, so each chat gets an outcome though no request leaves.
  const outcomes = await readers.announcements.publish({ ...opening, platforms, allowed: () => false })
  expect(outcomes.map(({ status }) => status)).toEqual(['unconfirmed', 'unconfirmed'])
  // The readers' creator is "ada", so a line asked for under another name fails the same check.
  await readers.announcements.publish({ ...opening, platforms, creator: 'bo' })
  expect(asked('chat/respond')).toEqual([])
  await readers.stopTavrinChat()
})

test('holds a TikTok line back when it is no longer wanted right before it leaves', async () => {
  const { readers, asked } = await createFakeReaders()
  const sent: string[] = []
  let wanted = true
  const link = readers.joinTikTok({
    switching: () => false,
    starting: () => false,
    async start() {},
    async stop() {},
    async send(line, check) {
      // The check in `#post` has passed by now. Changing the answer here shows that the second
      // check, inside the reader's own `send`, is what holds the line back.
      wanted = false
      check()
      sent.push(line)
    },
  })
  link.setRunning(true)
  const announcement = { ...opening, platforms: ['tiktok'] as const, allowed: () => wanted }
  expect(await readers.announcements.publish(announcement)).toEqual([{ platform: 'tiktok', status: 'unconfirmed' }])
  expect([sent, asked('chat/respond')]).toEqual([[], []])
})

test('words the announcements', () => {
  // 61 characters go in and 60 come out, so this is the first length that is cut.
  expect(giveawayEntryMessage('x'.repeat(61), 'hello')).toBe(
    `Giveaway: ${'x'.repeat(60)}. Type hello in chat to enter!`,
  )
  expect(giveawayWinnerMessage('Mystic', 'a hydration pack')).toBe(
    'Mystic wins a hydration pack! Type in chat to claim before the countdown ends.',
  )
  expect(noClaimWinnerMessage('Mystic', '')).toBe('Mystic wins the giveaway prize! No claim needed.')
  expect(soleSurvivorWinnerMessage('Mystic', 'a hydration pack')).toBe(
    'Mystic is the Sole Survivor and wins a hydration pack! No claim needed.',
  )
  expect(pollEntryMessage('Next game?', [{ label: 'One' }, { label: 'Two' }])).toBe(
    'Next game? — Vote with !vote 1 = One; !vote 2 = Two',
  )
})
