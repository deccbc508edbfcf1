/*
 * Sends the window's requests through the bridge to readers that run on a fake core and a fake
 * service, and checks three things: what reached the service, what the window gets back, and what
 * changed in the status or was opened. A test sets the answer of a service path first and then
 * asks. The requests that name a creator do so as 'ada', whom the fakes accept; 'bo' stands for a
 * creator who isn't the connected one.
 */
import { expect, test } from 'vitest'
import { accountBridge } from '../../../base/account/bridge.ts'
import { refuse, silence } from '../../../base/account/main/fake-account.ts'
import { foreignPage } from '../../../base/core/main/fake-core.ts'
import { ApiRequestError } from '../../../base/core/main/index.ts'
import type { ServicePath } from '../../../base/core/service-contract.ts'
import { chatReadersBridge as bridge, type ChatReaderSettings } from '../bridge.ts'
import { validatedOriginalChatUrl } from '../original-chat.ts'
import { createFakeReaders } from './fake-chat-readers.ts'

/** The readers, with the requests that one path was sent. */
async function listening(path: ServicePath, answer: object = {}) {
  const fake = await createFakeReaders()
  const requests: object[] = []
  // Noted before the answer is given, so an empty `requests` proves that a wrong value was refused
  // without asking the service.
  fake.service[path] = (request) => {
    requests.push(request)
    return answer
  }
  return { ...fake, requests }
}

test('asks for a follower only by a Twitch account id', async () => {
  const { core, requests } = await listening('chat-follower', { follower: true })
  // A name, 31 digits and an empty id all give null, which means unknown and not "no follower".
  // None of them reaches the service, as the single request below shows.
  for (const id of ['ada', '1'.repeat(31), '']) {
    expect(await core.ask(bridge.chatFollower, id, 'ada')).toEqual({ follower: null })
  }
  expect(await core.ask(bridge.chatFollower, '42', 'ada')).toEqual({ follower: true })
  expect(requests).toEqual([{ authorId: '42' }])
  // A valid id doesn't help when the window shows another creator than the connected one.
  await expect(core.ask(bridge.chatFollower, '42', 'bo')).rejects.toThrow('Creator account changed.')
})

test('saves a chat length within its bounds and shows the new profile', async () => {
  const { core, requests } = await listening('chat-length', { profile: { chatMaxLength: 300 } })
  // One below and one above the bounds, a fraction, and a number written as text, which isn't
  // converted.
  for (const length of [19, 501, 20.5, '50' as never]) {
    await expect(core.ask(bridge.setChatLength, length, 'ada')).rejects.toThrow(
      'Choose a whole number from 20 to 500 characters.',
    )
  }
  expect(requests).toEqual([])
  // The request returns the whole status, with the profile from the service's answer already in
  // it.
  expect((await core.ask(bridge.setChatLength, 300, 'ada')).tavrinProfile.chatMaxLength).toBe(300)
  await expect(core.ask(bridge.setChatLength, 300, 'bo')).rejects.toThrow(/^Connect this computer to the selected/)
})

test('saves the five reader settings and nothing else', async () => {
  const { core, requests } = await listening('chat-reader-settings', { profile: { chatReaderEnabled: true } })
  const settings: ChatReaderSettings = {
    chatReaderEnabled: true,
    readAllChat: 'yes' as never,
    rememberChat: true,
    chatRetentionDays: 30,
    chatCooldownSeconds: 5,
  }
  // `personality` is dropped on the way, and 'yes' is sent as false, because it isn't a boolean
  // true.
  await core.ask(bridge.setChatReaderSettings, { ...settings, personality: 'Rude' } as never, 'ada')
  expect(requests).toEqual([{ ...settings, readAllChat: false }])
  const ask = (wrong: object) => core.ask(bridge.setChatReaderSettings, { ...settings, ...wrong }, 'ada')
  await expect(ask({ chatRetentionDays: 3 })).rejects.toThrow('Choose 1, 7, 30 or 90 days for remembered chat.')
  // Just outside 1 to 60 on both sides, and a fraction within it.
  for (const chatCooldownSeconds of [0, 61, 2.5]) {
    await expect(ask({ chatCooldownSeconds })).rejects.toThrow(/^Choose a whole number from 1 to 60 seconds/)
  }
})

test('leaves the reader settings that the creator didn’t change as they are by now', async () => {
  const { core, account, requests } = await listening('chat-reader-settings')
  // Puts a profile in place that differs from the defaults, so that the request below shows where
  // each value came from.
  await account.profile.take({ chatReaderEnabled: true, readAllChat: false, chatRetentionDays: 30 })
  // Only the cooldown is given, yet the service receives all five settings. Three come from the
  // current profile, and rememberChat, which that profile lacks, has its default of false. Without
  // this, saving one setting would reset the others.
  await core.ask(bridge.setChatReaderSettings, { chatCooldownSeconds: 9 }, 'ada')
  expect(requests).toEqual([
    {
      chatReaderEnabled: true,
      readAllChat: false,
      rememberChat: false,
      chatRetentionDays: 30,
      chatCooldownSeconds: 9,
    },
  ])
})

test('drops a profile that arrives after the creator left', async () => {
  const { core, service } = await createFakeReaders()
  // Holds the service's answer back until the test releases it, which puts the sign-out between
  // the request and its answer.
  const late = Promise.withResolvers<unknown>()
  service['chat-length'] = () => late.promise
  const saving = core.ask(bridge.setChatLength, 300, 'ada')
  // The sign-out has to finish before the answer is released; the other way round the save would
  // simply succeed.
  await core.ask(accountBridge.signOutDesktop)
  late.resolve({ profile: { chatMaxLength: 300 } })
  await expect(saving).rejects.toThrow('The selected creator changed. Reload their settings before saving.')
  // The late profile must not show up in the status of a computer that is signed out.
  expect(core.status.status().tavrinProfile).toEqual({})
})

test('sends a reply for the creator whom the window showed, and TikTok’s only through its own reader', async () => {
  const { core, readers, requests } = await listening('chat/respond', { sent: true, messageId: 'sent' })
  const reply = { platform: 'Twitch' as never, message: 'x'.repeat(600), expectedCreatorId: 'ada' }
  expect(await core.ask(bridge.sendChatResponse, reply)).toMatchObject({ sent: true, messageId: 'sent' })
  // The platform is written in lower case, 600 characters are cut to 500, and a missing reply id
  // becomes an empty string. The expected creator is checked here and not sent along.
  expect(requests).toEqual([{ platform: 'twitch', message: 'x'.repeat(500), replyToMessageId: '' }])
  await expect(core.ask(bridge.sendChatResponse, { ...reply, expectedCreatorId: 'bo' })).rejects.toThrow(
    /^The message creator could not be confirmed\./,
  )
  const tiktok = { ...reply, platform: 'tiktok' as const, message: 'Hi' }
  // Without a TikTok reader that has joined, the reply is refused and doesn't fall back to the
  // service.
  await expect(core.ask(bridge.sendChatResponse, tiktok)).rejects.toThrow(/^Start TikTok chat with Direct TikTok/)
  const lines: string[] = []
  const send = async (line: string) => void lines.push(line)
  // A reader that does nothing but collect the lines it is told to send.
  readers.joinTikTok({ switching: () => false, starting: () => false, async start() {}, async stop() {}, send })
  expect(await core.ask(bridge.sendChatResponse, tiktok)).toEqual({ sent: true, platform: 'tiktok', message: 'Hi' })
  // The line went to the reader, and the service still has only the one Twitch request from above.
  expect([lines, requests.length]).toEqual([['Hi'], 1])
  await core.ask(accountBridge.signOutDesktop)
  // The same reply that was sent before now fails for another reason: no creator is connected any
  // more.
  await expect(core.ask(bridge.sendChatResponse, reply)).rejects.toThrow(
    'Connect this computer in Connection Center before sending.',
  )
})

test('a line that the service only handed on counts as handed on', async () => {
  // The answer has no `sent` at all; the result must say false outright, so that a handed-on line
  // isn't taken for a sent one.
  const { core } = await listening('chat/respond', { handedOff: true })
  const reply = { platform: 'kick', message: 'Hi', expectedCreatorId: 'ada' } as const
  expect(await core.ask(bridge.sendChatResponse, reply)).toMatchObject({ sent: false, handedOff: true })
})

test('applies a removal only when the platform did it', async () => {
  const moderation = { id: 'r', platform: 'kick', kind: 'message', messageId: 'one', occurredAt: '' }
  const { core, service } = await createFakeReaders()
  const action = {
    platform: 'kick',
    action: 'delete',
    messageId: 'one',
    authorId: '',
    authorName: 'Viewer',
    reason: '',
    manual: true,
    expectedCreatorId: 'ada',
  } as const
  // This answer carries the same removal record as the one below. Only `acted` differs, so it
  // alone decides whether the window is told to remove the message.
  service['moderation/action'] = () => ({ acted: false, message: 'Too old.', moderation })
  expect(await core.ask(bridge.moderationAction, action)).toMatchObject({ acted: false, message: 'Too old.' })
  expect(core.valuesOf(bridge.onChatModeration)).toEqual([])
  service['moderation/action'] = () => ({ acted: true, message: 'Deleted.', moderation })
  await core.ask(bridge.moderationAction, action)
  // One entry, although two actions were asked for: the refused one left nothing behind.
  expect(core.valuesOf(bridge.onChatModeration)).toEqual([moderation])
})

// A gateway error leaves open whether the platform acted. The request then resolves with an answer
// that claims neither success nor a refusal, since an error could lead the creator to do it twice.
test.each([
  ['moderation/action', 502, { acted: false, message: '' }],
  ['moderation/action', 504, { acted: false, message: '' }],
  ['chat/respond', 504, {}],
] as const)('%s that ends with %i may have been done, and isn’t called refused', async (path, status, answer) => {
  const { core, service } = await createFakeReaders()
  service[path] = refuse(status)
  // One object holds the fields of both requests, so the cast lets either of them take it.
  const asked = { platform: 'kick', message: 'Hi', action: 'ban', expectedCreatorId: 'ada' }
  const request = path === 'chat/respond' ? bridge.sendChatResponse : bridge.moderationAction
  // toEqual overlooks fields that are undefined, so {} also fits an answer whose fields are
  // present without a value.
  expect(await core.ask(request, asked as never)).toEqual(answer)
  // With 503 the request does fail, which shows that not every server error is treated as an open
  // outcome.
  service[path] = refuse(503)
  await expect(core.ask(request, asked as never)).rejects.toThrow()
})

/**
 * An answer with status 409 whose `code` tells the conflicts apart; `current` is the reply that
 * the service already has.
 */
const conflict = (code: string) => () => {
  throw new ApiRequestError(409, { error: 'The service says why.', code, current: 'Mine' })
}

// If the service doesn't say what it saved, the text that was sent is returned; if it does, its
// own text wins. Of the conflicts only 'custom_reply' keeps its code as the reason, while 'busy'
// becomes 'error'. Silence is reported as unconfirmed, because the save may have gone through.
test.each([
  ['saved without a word', () => ({}), { ok: true, message: 'Saved.', response: 'Thanks' }],
  ['saved', () => ({ response: 'As kept' }), { ok: true, message: 'Saved.', response: 'As kept' }],
  [
    'own reply',
    conflict('custom_reply'),
    { reason: 'custom_reply', message: 'The service says why.', current: 'Mine' },
  ],
  ['other conflict', conflict('busy'), { reason: 'error', message: 'The service says why.' }],
  ['older service', refuse(404), { reason: 'unavailable' }],
  ['a web page', foreignPage, { ok: false }],
  ['no answer', silence, { message: 'Could not confirm the save. Check Chat commands before trying again.' }],
])('fills a chat command: %s', async (_, answer, result) => {
  const { core, service } = await createFakeReaders()
  service['chat-commands/fill'] = answer
  expect(await core.ask(bridge.fillChatCommand, { command: 'sponsors', response: 'Thanks' })).toMatchObject(result)
  // An unknown command is answered with a message and doesn't reject, so the window can show it
  // like the other results.
  expect(await core.ask(bridge.fillChatCommand, { command: 'discord' as never, response: '' })).toMatchObject({
    message: 'Choose !sponsors or !charity.',
  })
})

test('opens a viewer’s page by what the platform said of them', async () => {
  const { core } = await createFakeReaders()
  // For Kick the slug is used, trimmed, and not the user name, which may differ from it.
  await core.ask(bridge.openViewerChannel, { platform: 'kick', authorUsername: 'name', channelSlug: ' the-slug ' })
  expect(core.opened).toEqual(['https://kick.com/the-slug'])
  // Each viewer lacks something that an address needs: Kick has no slug, the Twitch name would
  // lead to another path, the YouTube id is one character too long, and Rumble isn't opened by
  // name.
  for (const viewer of [
    { platform: 'kick', authorUsername: 'name' },
    { platform: 'twitch', authorUsername: '../settings' },
    { platform: 'youtube', authorId: `UC${'x'.repeat(23)}` },
    { platform: 'rumble', authorUsername: 'name' },
  ] as const) {
    await expect(core.ask(bridge.openViewerChannel, viewer)).rejects.toThrow(/^A verified viewer channel/)
  }
})

/**
 * A channel id is "UC" and 22 more characters; the 23 in the test above are one too many.
 */
const channel = `https://www.youtube.com/channel/UC${'x'.repeat(22)}/live`

// The refused Twitch and Kick rows each change one part of an address that would pass: the query,
// the fragment, the host, the user name, the scheme or the path. URL parsing drops a trailing
// newline, so the row with "\n" is refused only if the text itself is checked as well.
test.each([
  ['twitch', 'https://www.twitch.tv/popout/ada_1/chat?popout=', true],
  ['twitch', 'https://www.twitch.tv/popout/ada_1/chat?popout=&x=1', false],
  ['twitch', 'https://www.twitch.tv/popout/ada_1/chat?popout=#x', false],
  ['twitch', 'https://www.twitch.tv.example/popout/ada_1/chat?popout=', false],
  ['kick', 'https://kick.com/ada-1', true],
  ['kick', 'https://kick.com/ada-1\n', false],
  ['kick', 'https://ada@kick.com/ada-1', false],
  ['kick', 'http://kick.com/ada-1', false],
  ['kick', 'https://kick.com/ada/settings', false],
  ['youtube', channel, true],
  ['tiktok', 'https://www.tiktok.com/@ada/live', false],
])('on %s opens %j: %s', (platform, address, opens) => {
  // An accepted address comes back exactly as it was given.
  expect(validatedOriginalChatUrl(platform, address)).toBe(opens ? address : undefined)
})

test('opens the original chat by the service’s address alone, and never fails', async () => {
  const { core, service } = await createFakeReaders()
  const open = () => core.ask(bridge.openOriginalChat, 'youtube')
  service['GET chat/original'] = () => ({ url: channel, detail: 'Opened.' })
  expect(await open()).toEqual({ detail: 'Opened.' })
  // The same channel with a query added is enough to be refused, and the service's own "Opened."
  // is replaced by a sentence that says so.
  service['GET chat/original'] = () => ({ url: `${channel}?x`, detail: 'Opened.' })
  expect((await open()).detail).toMatch(/^QIV could not verify/)
  // No answer and a web page in place of one count as a failed check; a proper answer without an
  // address gets a different sentence. In each case the request still resolves.
  for (const [noAnswer, sentence] of [
    [silence, /^Could not check this channel/],
    [foreignPage, /^Could not check this channel/],
    [() => ({}), /^Original chat is unavailable\. Check the platform connection/],
  ] as const) {
    service['GET chat/original'] = noAnswer
    expect((await open()).detail).toMatch(sentence)
  }
  // Of all the attempts only the first opened anything.
  expect(core.opened).toEqual([channel])
  // A platform outside the supported ones does reject: that is a wrong request, not a failed
  // lookup.
  await expect(core.ask(bridge.openOriginalChat, 'rumble')).rejects.toThrow('Choose a supported chat platform.')
})
