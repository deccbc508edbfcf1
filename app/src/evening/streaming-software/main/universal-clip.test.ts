/*
 * Runs the clip command and the clip settings through a fake core and checks the results, the
 * stream's report and what was saved. `evening` starts the feature with doubles for the online
 * service, the key press and the report, so a test decides what Twitch answers and then looks at
 * what the doubles were given. The last tests call `keystroke` directly, because the keys differ
 * by operating system.
 */
import { expect, test, vi } from 'vitest'
import { createFakeCore, foreignPage } from '../../../base/core/main/fake-core.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import { wait } from '../../../base/core/wait.ts'
import { streamingSoftwareBridge as table } from '../bridge.ts'
import { startStreamingSoftware } from './index.ts'
import { keystroke } from './studio-shortcut.ts'

/** No OBS listens there. */
const noObs = { obsHost: 'localhost', obsPort: 1 }
const studio = { studioClipProgram: 'Lumen', studioClipHotkey: 'Ctrl+Shift+F8' }

/**
 * What is set up for one test. Giving `twitch` also makes Twitch count as connected, and what it
 * returns or throws becomes the service's answer.
 */
interface Evening {
  saved?: Partial<SavedSettings>
  twitch?: () => unknown
}

async function evening({ saved = {}, twitch }: Evening) {
  // Being async, this turns a `twitch` that throws at once into a rejected promise, as a failed
  // request would be.
  const service = vi.fn(async (_path: string, _request: object) => twitch?.())
  const core = await createFakeCore({ saved, service })
  if (twitch) core.status.provide({ connectedPlatforms: () => ['twitch'] })
  const press = vi.fn(async () => {})
  const record = vi.fn()
  startStreamingSoftware(core, { press, reports: { record } })
  return { core, service, press, record }
}

test('clips everywhere at once: nobody waits for Twitch, which is named first all the same', async () => {
  const answer = Promise.withResolvers<object>()
  const { core, service, press, record } = await evening({
    saved: { ...noObs, ...studio },
    twitch: () => answer.promise,
  })
  // The title is tidied on its way: white space shrinks to single spaces, the ends are trimmed and
  // 100 characters stay. `What a save ` takes 12 of them, which leaves 88 of the 150 exclamation
  // marks.
  const clip = core.ask(table.createClip, ` What a\n\t save ${'!'.repeat(150)}`)
  // Twitch's promise is still open here, so the press is seen only if the shortcut didn't wait for
  // it.
  await vi.waitFor(() => expect(press).toHaveBeenCalledWith('Ctrl+Shift+F8'))
  expect(service).toHaveBeenCalledWith('clip/twitch', { title: `What a save ${'!'.repeat(88)}` }, expect.anything())
  const pressedBy = Date.now()
  // These 20 ms put Twitch's answer after `pressedBy`, so a moment taken when the answer arrives
  // would fail the last check.
  await wait(20)
  answer.resolve({ chatPosted: true, discordNote: ` ${'d'.repeat(300)} `, url: '', editUrl: 'https://clips.example/1' })
  expect(await clip).toEqual({
    results: [
      {
        target: 'Twitch',
        ok: true,
        message: `Twitch clip created and posted in Twitch chat. ${'d'.repeat(200)}`,
        url: 'https://clips.example/1',
      },
      { target: 'OBS', ok: false, message: expect.stringContaining('Could not connect to OBS.') },
      { target: 'Lumen', ok: true, message: 'Lumen clip command sent.' },
    ],
    message: 'Clip command completed.',
  })
  // The moment is that of the press, however late Twitch answers.
  const [moment] = record.mock.lastCall!
  expect(moment).toMatchObject({ type: 'clip', detail: expect.stringMatching(/sent\. https:\/\/clips\.example\/1$/) })
  expect(Date.parse(moment.occurredAt)).toBeLessThanOrEqual(pressedBy)
})

test('a clip is made although Twitch says nothing more of it, but not when a network’s sign-in page answers', async () => {
  const made = await evening({ twitch: () => ({}) })
  const { results } = await made.core.ask(table.createClip)
  expect(results).toMatchObject([{ ok: true, message: expect.stringContaining('Twitch accepted the clip request.') }])
  const lost = await evening({ twitch: foreignPage })
  expect((await lost.core.ask(table.createClip)).results).toMatchObject([{ ok: false }])
  expect(lost.record).not.toHaveBeenCalled()
})

// An ordinary error keeps its own sentence, a programming error is replaced by the destination's
// general one, and a lost connection leaves open whether the clip was made.
test.each([
  [new Error('You are not live on Twitch.'), 'You are not live on Twitch.'],
  [new TypeError('x is not a function'), 'Twitch clipping failed.'],
  [new TypeError('fetch failed'), 'No answer came, so the clip may be there all the same.'],
])('says what went wrong when nothing was clipped: %s', async (failure, message) => {
  const twitch = () => {
    throw failure
  }
  const { core, record } = await evening({ twitch })
  expect(await core.ask(table.createClip)).toEqual({
    results: [{ target: 'Twitch', ok: false, message }],
    message: 'No clip destination succeeded.',
  })
  expect(record).not.toHaveBeenCalled()
})

test('says so when no place for clips is set up', async () => {
  const bare = await evening({})
  await expect(bare.core.ask(table.createClip)).rejects.toThrow(/^Set up Twitch, OBS Replay Buffer, or/)
})

// Case and spaces are evened out, and both `cmd` and `meta` become `Command`; a repeated modifier
// stays. `constructor` must be refused although every plain object inherits a property of that
// name, which a careless lookup would find.
test.each([
  ['ctrl + shift + f8', 'Ctrl+Shift+F8'],
  ['cmd+k', 'Command+K'],
  ['meta+1', 'Command+1'],
  ['F8', 'F8'],
  ['Ctrl+ctrl+A', 'Ctrl+Ctrl+A'],
  ['Ctrl+F13', 'Use a shortcut such as Ctrl+Shift+F8.'],
  ['Ctrl+Shift', 'Use a shortcut such as Ctrl+Shift+F8.'],
  ['', 'Use a shortcut such as Ctrl+Shift+F8.'],
  ['Win+F8', 'Use Ctrl, Alt, Shift, or Command as shortcut modifiers.'],
  ['constructor+F8', 'Use Ctrl, Alt, Shift, or Command as shortcut modifiers.'],
])('takes the shortcut "%s" as "%s"', async (hotkey, expected) => {
  const { core } = await evening({})
  const saved = core.ask(table.saveClipSettings, { program: ' Lumen ', hotkey })
  const answer = await saved.then(
    (settings) => settings.hotkey,
    (error) => error.message,
  )
  expect(answer).toBe(expected)
  // Both refusals begin with “Use”, and after one of them nothing may have been saved.
  expect(core.settings.saved?.studioClipHotkey).toBe(/^(Use)/.test(expected) ? undefined : expected)
})

// Only the end of the last argument is compared. Windows gets Ctrl before Shift whichever was
// written first, and nothing for Command; Linux knows Command as `super`. Letters are sent in
// lower case.
test.each([
  ['win32', 'Shift+Ctrl+F8', "SendWait('^+{F8}')"],
  ['win32', 'Command+K', "SendWait('k')"],
  ['darwin', 'Ctrl+Command+K', 'keystroke "k" using {control down, command down}'],
  ['darwin', '7', 'keystroke "7"'],
  ['linux', 'Ctrl+Command+F8', 'ctrl+super+F8'],
  ['linux', 'Ctrl+K', 'ctrl+k'],
] as const)('on %s, %s is pressed as %s', (system, shortcut, keys) => {
  expect(keystroke(shortcut, system).args.at(-1)?.endsWith(keys)).toBe(true)
})

// `F8` passes as a setting in the table above, so on a Mac it is the press that refuses it.
test('a Mac has no function keys to press', () => {
  expect(() => keystroke('F8', 'darwin')).toThrow('On macOS, choose a letter or number shortcut')
})
