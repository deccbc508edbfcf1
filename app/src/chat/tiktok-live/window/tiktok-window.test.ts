/*
 * Runs the TikTok window against a fake shell and a fake bridge, and checks the setup dialog and
 * the message controls through the document. `mount` joins the fakes and pushes a first creator.
 * The tests then push status changes, press buttons by their label and compare the texts and the
 * recorded calls. Work begun by a press is asynchronous, so `pass` has to come between the press
 * and what is expected of it.
 */
import { expect, test, vi } from 'vitest'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import { optionsOpenedEvent } from '../../../base/page-tools/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { ChatBroadcast } from '../../chat-feed/chat-broadcast.ts'
import type { TikTokChat } from '../../chat-feed/window/index.ts'
import type { DirectTikTokControlRequest, DirectTikTokControlResult, tiktokLiveBridge } from '../bridge.ts'
import { mountTikTokLive } from './index.ts'

const online: Partial<BridgeStatus> = { paired: true, serverOnline: true, creatorId: 'nina' }
const off = { connected: false, state: 'stopped', handle: '' }
/**
 * `block` is false so that one moderation button can be seen to stay disabled after a successful
 * look.
 */
const capabilities = { send: true, mute: true, unmute: true, block: false, delete: false, pin: false }
/**
 * Gives the promises that a press has started a turn to settle.
 */
const pass = () => wait(0)

/**
 * `answer` decides the outcome of everything but a probe, which succeeds with the same account
 * each time. An `answer` that rejects plays a call that broke off.
 */
function mount(answer: (request: DirectTikTokControlRequest) => object = () => ({ ok: true })) {
  const { shell, push } = openFakeWindow()
  const asked: DirectTikTokControlRequest[] = []
  const bridge = {
    setTikTokSource: vi.fn(async () => push()),
    directTikTokNavigate: vi.fn(async () => true),
    onSourceReset: () => () => {},
    async directTikTokControl(request: DirectTikTokControlRequest) {
      // Noted before it is answered, so requests that fail are counted too.
      asked.push(request)
      const found = { ok: true, actor: 'nina.live', capabilities }
      return (request.action === 'probe' ? found : answer(request)) as DirectTikTokControlResult
    },
  }
  // Pushes the new active platforms as its result, so the dialog sees TikTok start or stop after
  // the call.
  const read = vi.fn(
    async (_platform: string, wanted: boolean) => void push({ activePlatforms: wanted ? ['tiktok'] : [] }),
  )
  const setup = new Listeners<void>()
  const focusPlatform = vi.fn()
  let chat: TikTokChat | undefined
  // `follow` works on an actual `ChatBroadcast`, so a test can ask it whether a line that comes
  // back is the creator's own.
  const broadcast = new ChatBroadcast(async () => ({ sent: false }))
  mountTikTokLive(shell, bridge as unknown as BridgeOf<typeof tiktokLiveBridge>, {
    connections: { provideTikTok() {}, focusPlatform },
    hosted: { tiktokSetupAsked: setup },
    stream: { read },
    chat: {
      provideTikTok(given) {
        chat = given
      },
      follow: (...post) => broadcast.follow(...post),
    },
  })
  push({ ...online, directTikTok: off })
  return { push, bridge, asked, read, setup, focusPlatform, broadcast, chat: () => chat! }
}

const dialog = () => document.querySelector<HTMLDialogElement>('#directTikTokSetupDialog')!
const button = (label: string, place: ParentNode = document) =>
  [...place.querySelectorAll('button')].find(({ textContent }) => textContent === label)!
const feedback = () => document.querySelector('#tiktokSetupFeedback')!.textContent

test('opens only for a creator, and closes when another one comes', async () => {
  const { push, setup, bridge, read } = mount()
  // Takes away the creator that `mount` has pushed, so the dialog has no owner when the setup is
  // asked for.
  push({ paired: false, creatorId: '' })
  await setup.tell()
  expect(dialog().open).toBe(false)
  push({ ...online, creatorId: 'bo' })
  await setup.tell()
  expect(dialog().open).toBe(true)
  push({ creatorId: 'nina' })
  expect(dialog().open).toBe(false)
  // Neither opening the dialog nor a change of creator may save a name or start TikTok.
  expect([bridge.setTikTokSource, read].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
})

test('gives the keyboard back when the creator closes it, though what opened it is gone', async () => {
  const { push, setup, focusPlatform } = mount()
  await setup.tell()
  // Escape raises `cancel` on an open dialog. No browser closes it here, so the closing has to
  // come from the dialog's own listener.
  dialog().dispatchEvent(new Event('cancel', { cancelable: true }))
  expect([dialog().open, focusPlatform.mock.calls]).toEqual([false, [['tiktok']]])
  await setup.tell()
  push({ creatorId: 'bo' })
  // Still the one call from before: a dialog closed by a change of creator doesn't move the focus.
  expect(focusPlatform).toHaveBeenCalledTimes(1)
})

test('saves and connects with a username, and says what is wrong with anything else', async () => {
  const { bridge, read } = mount()
  const field = document.querySelector<HTMLInputElement>('#tiktokUsername')!
  const connect = async (typed: string) => {
    field.value = typed
    // Setting `value` fires no event. Without this one the name wouldn't count as edited and would
    // never be saved.
    field.dispatchEvent(new Event('input'))
    button('Save and connect').click()
    await pass()
  }
  await connect('')
  expect(feedback()).toBe('Type your TikTok username in step 1.')
  await connect('https://tiktok.com/@nina')
  expect(feedback()).toMatch(/^That does not look like a TikTok username/)
  // Both refusals come before saving, so a bad name never reaches the bridge.
  expect(bridge.setTikTokSource).not.toHaveBeenCalled()
  // The blank in front is trimmed away, while the `@` is passed on as typed.
  await connect(' @nina.live')
  expect(bridge.setTikTokSource).toHaveBeenCalledWith({ source: 'direct', handle: '@nina.live' })
  expect(read).toHaveBeenCalledWith('tiktok', true)
  expect(bridge.directTikTokNavigate).toHaveBeenCalledWith('sign-in-if-needed')
  expect(feedback()).toBe('')
})

test('whoever has stopped TikTok meanwhile doesn’t hear that it did not connect', async () => {
  const { push, read } = mount()
  // The saved handle lets the empty-handed press below start TikTok without anything being typed.
  push({ directTikTok: { ...off, handle: 'nina.live' }, wantedPlatforms: ['tiktok'] })
  // Stays open until the test rejects it, which lets the stop overtake the start.
  const start = Promise.withResolvers<undefined>()
  read.mockReturnValueOnce(start.promise)
  button('Save and connect').click()
  await pass()
  button('Stop TikTok').click()
  await pass()
  start.reject(new Error('TikTok setup changed. Try again.'))
  await pass()
  // The two reads are the start and the stop. The late failure belongs to an attempt that is no
  // longer the newest, so it isn't shown.
  expect([read.mock.calls.length, feedback()]).toEqual([2, ''])
})

/** The menu of one message, opened by the creator. */
function openMenu({ chat }: ReturnType<typeof mount>) {
  const menu = document.createElement('div')
  const said = document.createElement('p')
  document.body.append(menu)
  const message = { id: 'tiktok:7', platform: 'tiktok', authorName: 'troll', authorHandle: 'troll', message: 'rude' }
  chat().appendControls(menu, said, { message } as Parameters<TikTokChat['appendControls']>[2])
  return { menu, said, open: () => menu.dispatchEvent(new Event(optionsOpenedEvent)) }
}

test('each action on TikTok rests on a new look at the account', async () => {
  const window = mount()
  const { menu, said, open } = openMenu(window)
  const mute = button('Mute for 5 minutes', menu)
  // Building the controls asks TikTok nothing, and without a look no action is enabled.
  expect([mute.disabled, window.asked.length]).toEqual([true, 0])
  open()
  await pass()
  expect([mute.disabled, button('Block viewer on TikTok', menu).disabled]).toEqual([false, true])
  mute.click()
  await pass()
  // `actor` was not given by the test: it is the account that the look before the action has
  // found.
  expect(window.asked.at(-1)).toEqual({
    creatorId: 'nina',
    action: 'timeout',
    actor: 'nina.live',
    messageId: 'tiktok:7',
  })
  // The action has used up the look, so the button is disabled again although TikTok confirmed it.
  expect([mute.disabled, said.textContent]).toMatchObject([true, expect.stringContaining('confirmed by TikTok')])
})

test('a reply that may have arrived stays in its field, isn’t sent again, and is known when it comes back', async () => {
  // The rejection leaves open whether the reply has reached TikTok, which is why the text must
  // stay and nothing may be repeated.
  const window = mount(() => Promise.reject(new Error('The page was closed.')))
  const { menu, said, open } = openMenu(window)
  open()
  await pass()
  button('Reply on TikTok', menu).click()
  const text = menu.querySelector('textarea')!
  expect(text.value).toBe('@troll ')
  text.value = '@troll be kind'
  menu.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await pass()
  expect([text.value, said.textContent]).toMatchObject([
    '@troll be kind',
    expect.stringContaining('Check TikTok before'),
  ])
  // One request for one submit: the failure leads to no second try.
  expect(window.asked.filter(({ action }) => action === 'send')).toHaveLength(1)
  expect(button('Send to TikTok', menu).disabled).toBe(true)
  // The text was handed to `follow` along with the call, so it is still recognised after the
  // failure, here under a new message id.
  expect(await window.broadcast.isOwnEcho('tiktok', 'tiktok:8', '@troll be kind')).toBe(true)
})

test('an answer for a creator who has left changes nothing', async () => {
  const window = mount()
  const { menu, said, open } = openMenu(window)
  open()
  // Comes before the probe's promise settles, so its answer arrives when the controls are no
  // longer valid.
  window.push({ creatorId: 'bo' })
  await pass()
  // The waiting text stays, as neither the account nor a failure is reported to the next creator.
  expect(said.textContent).toBe('Checking your signed-in TikTok account…')
  expect([...menu.querySelectorAll('button')].every(({ disabled }) => disabled || disabled === undefined)).toBe(true)
})
