/*
 * Drives the following of a fullscreen window first in its parts, then joined.
 * BroadcastAutoCapture and BroadcastSourceAudio are tested alone with callbacks that record what
 * they are asked for; OutputSources then runs both over fake helper programs, whose output the
 * tests write and whose exit they cause. A target takes effect through a chain of promises, so the
 * tests let it settle before they look at a status or a list of calls.
 */
import { expect, test, vi } from 'vitest'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import { broadcastFullscreenAudioKey, broadcastFullscreenKey, type ProcessRun } from '../capture-kinds.ts'
import { BroadcastAutoCapture } from './auto-capture.ts'
import type { CaptureHelperPlace } from './capture-helper.ts'
import type { NativeCaptureWindow } from './native-windows.ts'
import { captureStatuses, OutputSources } from './output-sources.ts'
import { BroadcastSourceAudio } from './source-audio.ts'

const window = (number: string, pid = Number(number)): NativeCaptureWindow => ({ window: number, pid, created: '100' })
/**
 * A target is either whole or zero in all three fields; parseNativeWindow refuses a mixture.
 */
const none = { window: '0', pid: 0, created: '0' }
/**
 * Two rounds of the event loop give pending promise chains time to run. setImmediate is used
 * because it stays real where a test below fakes setTimeout.
 */
const settled = () => new Promise((resolve) => setImmediate(() => setImmediate(resolve)))

function following(replace: (number: string) => Promise<void> = async () => {}) {
  const shown: string[] = []
  const failure = vi.fn()
  const capture = new BroadcastAutoCapture({
    replace(target) {
      const number = target?.window ?? 'nothing'
      shown.push(number)
      return replace(number)
    },
    failure,
  })
  return { shown, failure, capture }
}

test('between two windows viewers see neither, and no window that was left meanwhile', async () => {
  const { shown, capture } = following()
  capture.target(window('12'))
  await settled()
  capture.target(none)
  await settled()
  capture.target(window('13'))
  capture.target(window('14'))
  await settled()
  // Window 12 gives a blank and then itself, and none gives one blank. 13 gets no further than its
  // blank because 14 is already waiting, and 14 gives a blank and itself: 2 + 1 + 1 + 2 = 6 calls.
  expect(shown).toEqual(['nothing', '12', 'nothing', 'nothing', 'nothing', '14'])
  capture.close()
  capture.target(window('15'))
  expect(shown).toHaveLength(6)
})

test('a newer window is followed although the last one could not be shown', async () => {
  const { shown, failure, capture } = following(async (number) => {
    if (number !== '12') return
    // The newer target arrives while 12 is still being shown, so the failure that follows must not
    // take 13 down with it.
    capture.target(window('13'))
    throw new Error('The window is gone.')
  })
  capture.target(window('12'))
  await settled()
  expect(shown).toEqual(['nothing', '12', 'nothing', '13'])
  // OutputSources ends the output only for the step "blank", when an old picture may still be
  // visible. A window that could not be shown is no reason to end it.
  expect(failure.mock.calls).toEqual([['window']])
})

test('each program is heard once, and the page learns when a sound is another one', () => {
  const made: { target: ProcessRun; close: () => void }[] = []
  const audio = new BroadcastSourceAudio({
    bindings: [
      { id: 'music', key: 'qiv:process-audio:11:100' },
      { id: 'auto', key: broadcastFullscreenAudioKey },
    ],
    check() {},
    create(target) {
      const close = vi.fn()
      made.push({ target, close })
      return { read: () => Buffer.alloc(8), close }
    },
  })
  const read = (id: string) => {
    const { samples, generation } = audio.readPacket(id)
    return [samples.length, generation]
  }
  // The second reading of "music" uses the program opened by the first, so its generation stays 1.
  // "auto" has had no target yet and stays at 0.
  expect([read('music'), read('music'), read('auto')]).toEqual([
    [8, 1],
    [8, 1],
    [0, 0],
  ])
  // Window 5 belongs to program 11, which "music" already hears. "auto" therefore wants nothing,
  // and its generation does not move.
  audio.fullscreen(window('5', 11))
  expect(read('auto')).toEqual([0, 0])
  audio.fullscreen(window('6', 12))
  expect(read('auto')).toEqual([8, 1])
  audio.fullscreen(none)
  // Turning silent counts as a change too, so the generation rises to 2. It is this reading that
  // closes program 12; fullscreen() only remembers the window.
  expect(read('auto')).toEqual([0, 2])
  expect(made.map(({ target }) => target.pid)).toEqual([11, 12])
  expect(made[1]!.close).toHaveBeenCalledOnce()
  expect(() => read('gone')).toThrow('Audio source was not prepared.')
  audio.close()
  expect(made[0]!.close).toHaveBeenCalledOnce()
  expect(() => read('music')).toThrow('Source audio was closed.')
})

/**
 * Only window 42 is in the list of sources, so any other number is a window that can't be found.
 * The callback stands in for the output's page: it gets a key to show, or undefined to go blank.
 */
function openSources(replaceCapture: (key: string | undefined) => Promise<void>) {
  const { started, programs } = fakePrograms()
  const helper = { programs, executable: 'capture', ownPid: 1 } as unknown as CaptureHelperPlace
  const failed = vi.fn()
  const sources = new OutputSources(
    {
      run: 'run',
      bindings: [
        { id: 'screen', kind: 'display', key: broadcastFullscreenKey },
        { id: 'sound', kind: 'audio-input', key: broadcastFullscreenAudioKey },
      ],
      check() {},
      replaceCapture: (_, key) => replaceCapture(key),
      failed,
    },
    { helper, windows: async () => [{ id: 'window:42:0' }] as Electron.DesktopCapturerSource[], closed() {} },
  )
  sources.follow()
  const sees = async (target: NativeCaptureWindow) => {
    // A watcher that has died is replaced by a new one with its own pipes, so the line has to go
    // to the latest.
    const watcher = started.findLast(({ words }) => words[0] === 'watch')!
    watcher.pipes[1]!.write(`${JSON.stringify(target)}\n`)
    await settled()
    await settled()
    return sources.captureStatus
  }
  return { sources, started, failed, sees }
}

test('an output shows and hears the fullscreen window, and nothing while there is none', async () => {
  const replaced: (string | undefined)[] = []
  const { sources, started, failed, sees } = openSources(async (key) => void replaced.push(key))
  expect(await sees(window('42'))).toBe(captureStatuses.active)
  sources.readPacket('sound')
  // The audio helper starts at the first reading, not when the window is found.
  expect(started.map(({ words }) => words[0])).toEqual(['watch', 'audio'])
  expect(await sees(window('43'))).toBe(captureStatuses.waiting)
  expect(await sees(window('42'))).toBe(captureStatuses.active)
  // Nobody would tell that the window is left.
  started[0]!.exit(1)
  await settled()
  await settled()
  expect(sources.captureStatus).toBe(captureStatuses.waiting)
  // 42 is blanked for and shown, 43 only blanks since it has no source, 42 comes back the same
  // way, and the watcher's exit blanks once more.
  expect(replaced).toEqual([undefined, 'window:42:0', undefined, undefined, 'window:42:0', undefined])
  expect(failed).not.toHaveBeenCalled()
  sources.close()
})

test('a game that can not be captured at once is tried again each second, and so is a watcher that has died', async () => {
  // Only these two are faked; settled() would hang if setImmediate were as well.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let opens = false
  const { sources, started, sees } = openSources(async (key) => {
    // Blanking still works here, so the output goes on and only the window is tried again.
    if (key && !opens) throw new Error('The window has no picture yet.')
  })
  const aSecondLater = async () => {
    vi.advanceTimersByTime(1000)
    await settled()
    await settled()
    return sources.captureStatus
  }
  expect([await sees(window('42')), await aSecondLater()]).toEqual([captureStatuses.waiting, captureStatuses.waiting])
  opens = true
  expect(await aSecondLater()).toBe(captureStatuses.active)
  started[0]!.exit(1)
  await settled()
  // This second starts the next watcher, but the status stays at waiting until that one reports a
  // window.
  expect(await aSecondLater()).toBe(captureStatuses.waiting)
  expect(await sees(window('42'))).toBe(captureStatuses.active)
  sources.close()
  // Neither a retry of the window nor a restart of the watcher may outlive the output.
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
