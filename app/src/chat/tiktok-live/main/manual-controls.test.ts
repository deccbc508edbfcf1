/*
 * Plays sending and muting against a fake TikTok page and checks what reached the page, what the
 * caller is told and what changes in the chat. `open` starts the reader, shows a chat and keeps
 * the control questions in `done`, answering probes by itself. Tests go through readers.send,
 * which probes the account before it sends, or call tiktok.controls.handle, which asks the page
 * once at most.
 */
import { expect, test, vi } from 'vitest'
import { chatReadersBridge } from '../../chat-readers/bridge.ts'
import type { ChatModerationEvent } from '../../chat-readers/chat-message.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import type { DirectTikTokControlResult } from '../bridge.ts'
import type { PageControl } from '../page-bridge.ts'
import { createFakeDirectTikTok, type FakeDirectTikTok } from './fake-direct-tiktok.ts'

const able = { ok: true, actor: 'ada.live', capabilities: { send: true, mute: true, unmute: true, block: true } }

/** TikTok's page with the answers to what is done there; what it was asked for is kept. */
async function open(answer: (control: PageControl) => DirectTikTokControlResult | object) {
  const fake = await createFakeDirectTikTok()
  await fake.readers.startTavrinChat('tiktok')
  const page = fake.page()
  page.shows('chat')
  const done: PageControl[] = []
  page.answer = (question) => {
    if (question.ask !== 'control') return true
    done.push(question.control)
    return question.control.action === 'probe' ? able : answer(question.control)
  }
  // `page` is pinned to the first window, while `pages` still grows, so a test that restarts the
  // reader must take the new window from `pages`.
  return { ...fake, done, page: () => page } as FakeDirectTikTok & { done: PageControl[] }
}
/**
 * Leaves out the probe that `done` also holds for a send.
 */
const sends = (done: PageControl[]) => done.filter(({ action }) => action === 'send').length

test.each<[object, RegExp]>([
  [{ ok: false, code: 'blocked' }, /blocked by your chat safety settings/],
  [{ ok: false, code: 'rejected' }, /did not accept this action/],
  [{ ok: false, code: '<b>invented</b>' }, /^TikTok didn’t confirm this. Check TikTok before you repeat it\.$/],
])('a line that TikTok answers with %j is sent once, and the creator hears why', async (answer, sentence) => {
  // The third code is no known refusal, so it is dropped and the creator reads the general
  // sentence, never the page's own text.
  const { readers, done } = await open(() => answer)
  await expect(readers.send({ platform: 'tiktok', message: 'hi' })).rejects.toThrow(sentence)
  expect(sends(done)).toBe(1)
})

test('while TikTok asks for a sign-in, that is the reason', async () => {
  const { tiktok, core, page, done } = await open(() => ({ ok: true }))
  page().shows('sign-in')
  const probe = tiktok.controls.handle({ creatorId: core.account.creatorId, action: 'probe' })
  // `done` stays empty because the sign-in is checked before the page is asked, even for a probe.
  expect([await probe, done]).toEqual([{ ok: false, code: 'sign-in' }, []])
})

test('a reply goes out as it was typed', async () => {
  const { tiktok, done } = await open(() => ({ ok: true }))
  const send = (message: string) =>
    tiktok.controls.handle({ creatorId: 'ada', action: 'send', actor: 'ada.live', message })
  // Trimming serves the check for an empty line alone; the page gets the text untouched. That is
  // why ' \n' below is invalid, though it has two characters.
  expect(await send(' hi  there\n')).toEqual({ ok: true })
  expect(done).toMatchObject([{ action: 'send', message: ' hi  there\n' }])
  expect(await send(' \n')).toEqual({ ok: false, code: 'invalid' })
})

test('a send whose answer is lost is never repeated', async () => {
  const { readers, done } = await open(() => {
    // Rejects the page's answer, which handle turns into { ok: false } without a code. The line
    // may have gone out all the same, so a second try could write it twice.
    throw new Error('The page was closed.')
  })
  await expect(readers.send({ platform: 'tiktok', message: 'hi' })).rejects.toThrow(/Check TikTok before/)
  expect(sends(done)).toBe(1)
})

test('nothing is sent as another account, after a stop, or when it is too long', async () => {
  const { readers, done } = await open(() => ({ ok: true }))
  const send = (more: object) => readers.send({ platform: 'tiktok', message: 'hi', ...more })
  await expect(send({ tiktokAccount: 'somebody' })).rejects.toThrow('Nothing was sent.')
  await expect(send({ message: 'x'.repeat(201) })).rejects.toThrow('1–200 characters')
  // Runs once the probe has answered, so the stop falls between the two questions and the second
  // look at ready() holds the line back.
  const check = () => void readers.stopTavrinChat('tiktok')
  await expect(send({ check })).rejects.toThrow('Your TikTok setup changed. Nothing was sent.')
  expect(sends(done)).toBe(0)
})

test('the creator is no viewer of theirs: neither on their channel nor as the account that writes for them', async () => {
  const fake = await open(() => ({ ok: true }))
  const page = fake.page()
  const write = (handle: string) => page.rows(page.line('How are you all doing?', { handle }))
  const own = () => fake.core.valuesOf(chatReadersBridge.onChatMessage).map(isFromCreator)
  page.answer = () => ({ ...able, actor: 'ada.team' })
  for (const handle of ['Ada.Live', 'ada.team', 'ben']) write(handle)
  // Case doesn't matter for the channel's own handle. ada.team still counts as a viewer, since no
  // probe has told yet who is signed in.
  expect(own()).toEqual([true, false, false])
  await fake.readers.send({ platform: 'tiktok', message: 'hi' })
  for (const handle of ['ada.team', 'ben']) write(handle)
  // The probe before the send stored ada.team as the account, so its next line is the creator's.
  // The three earlier lines keep the mark they were delivered with.
  expect(own().slice(3)).toEqual([true, false])
})

test('acts on the author of the message, for the creator in force alone', async () => {
  const fake = await open(() => ({ ok: true }))
  fake.page().rows(fake.page().line('rude', { id: '7', handle: 'troll' }), fake.page().line('kind', { id: '9' }))
  const removal = vi.fn<(event: ChatModerationEvent) => void>()
  fake.readers.listen('game queue', { removal })
  const onStream = () => fake.readers.recentLines().map(({ message }) => message)
  expect(onStream()).toEqual(['rude', 'kind'])
  // Number 7 on the page is 'tiktok:7' in the chat. The timeout reaches the page as a mute of 300
  // seconds for the author found under that id.
  const mute = { action: 'timeout', actor: 'ada.live', messageId: 'tiktok:7' } as const
  await expect(fake.tiktok.controls.handle({ creatorId: 'ben', ...mute })).rejects.toThrow('Creator changed.')
  expect(await fake.tiktok.controls.handle({ creatorId: 'ada', ...mute })).toEqual({ ok: true })
  expect(fake.done).toMatchObject([{ action: 'mute', handle: 'troll', seconds: 300, actor: 'ada.live' }])
  expect(onStream()).toEqual(['kind'])
  const muted = { kind: 'user', authorId: 'troll', viewer: { banned: true, account: 'troll' } }
  expect(removal.mock.calls).toMatchObject([[muted]])
  expect(fake.core.valuesOf(chatReadersBridge.onChatModeration)).toMatchObject([muted])
  // No line has this id, so no author is found and the page isn't asked: `done` keeps its single
  // mute.
  const unknown = { creatorId: 'ada', ...mute, messageId: 'tiktok:8' }
  expect(await fake.tiktok.controls.handle(unknown)).toMatchObject({ ok: false })
  expect(fake.done).toHaveLength(1)

  // After a restart of the reader, its lines still stand in the chat.
  await fake.readers.stopTavrinChat('tiktok')
  await fake.readers.startTavrinChat('tiktok')
  // This window never showed message 7. The mute still finds troll, because authors are kept
  // beyond the reader that saw them.
  const next = fake.pages.at(-1)!
  next.answer = fake.page().answer
  next.shows('chat')
  expect(await fake.tiktok.controls.handle({ creatorId: 'ada', ...mute })).toEqual({ ok: true })
})
