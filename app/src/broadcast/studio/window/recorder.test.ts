/*
 * Plays recordings from start to end against a fake studio, to check what the creator is told and
 * how often. The recorder, the watch and the fake bridge share one recording state. A test alters
 * it with becomes and then refreshes the watch, which passes the news on.
 */
import { expect, test, vi } from 'vitest'
import type { BroadcastRecordingState } from '../../shared/recording-state.ts'
import { openFakeStudio, unopened } from './fake-studio.ts'
import { OutputWatch } from './output-watch.ts'
import { Preparation } from './preparation.ts'
import { Recorder } from './recorder.ts'
import { StartBar, type StartDeeds } from './start-bar.ts'

function openRecorder() {
  const { studio, main, bridge: requests } = openFakeStudio()
  // Alters the object in place, so main.status and broadcastState go on telling the same.
  const becomes = (change: Partial<BroadcastRecordingState>) => void Object.assign(main.status.recording, change)
  const bridge = {
    ...requests,
    broadcastState: async () => main.status.recording,
    broadcastCommand: vi.fn(async ({ action }: { action: string }) => {
      // Whatever isn't a start ends the recording at once, with a.mkv as its valid file.
      becomes(
        action === 'record.start'
          ? { phase: 'recording' }
          : { phase: 'completed', lastRecording: { valid: true, output: 'a.mkv' } },
      )
      return { ok: true } as never
    }),
    completedBroadcastRecordings: async () => 1,
    openBroadcastRecordings: async () => {},
    broadcastRecordingSeen() {},
  }
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const recorder = new Recorder({ studio, bridge, watch, preparation: new Preparation(studio, bridge) })
  // An end that nobody asked for is noticed only through this, as followEnd compares each change
  // with what it saw before.
  studio.changed.add(() => recorder.followEnd())
  return { studio, main, watch, recorder, becomes }
}

test.each([
  [{ valid: true, output: 'a.mkv' }, 'Recording saved. Open recordings folder to review it.'],
  [{ valid: false, failure: 'disk-full' }, "This computer's disk is full. Free some space, then record again."],
] as const)('a recording that ends by itself tells how it came out', async (lastRecording, sentence) => {
  const { studio, watch, recorder, becomes } = openRecorder()
  await recorder.toggle(30)
  expect(studio.now.notice).toBe('')
  becomes({ phase: lastRecording.valid ? 'completed' : 'failed', lastRecording })
  await watch.refresh()
  expect(studio.now.notice).toBe(sentence)
  // With the notice cleared, a second look at the same ended recording must leave it empty.
  studio.say('')
  await watch.refresh()
  expect(studio.now.notice).toBe('')
})

test('one that broke off before the studio was opened tells it there', async () => {
  const { studio, watch, becomes } = openRecorder()
  // Nothing was started here, so the recorder awaits no end. The phase "failed" at its first look
  // is enough to speak.
  becomes({ phase: 'failed', lastRecording: { valid: false, failure: 'disk-full' } })
  await watch.refresh()
  expect(studio.now.notice).toContain('disk is full')
})

test('a recording that is stopped tells it once, and another creator hears nothing of it', async () => {
  const { studio, watch, recorder, becomes } = openRecorder()
  // The same call starts and then stops, as toggle goes by the phase that the studio knows at that
  // moment.
  await recorder.toggle(30)
  await recorder.toggle(30)
  expect(studio.now.notice).toContain('Recording saved.')
  studio.say('')
  await recorder.toggle(30)
  // The recording still runs when the creator changes. If the wait for its end outlived that, the
  // idle phase below would be told as a recording without a validated file.
  studio.setCreator('omar')
  becomes({ phase: 'idle', lastRecording: null })
  await watch.refresh()
  expect(studio.now.notice).toBe('')
})

test('a recording that the app’s sudden end cut off is told once it is saved', async () => {
  const { studio, recorder } = openRecorder()
  // The fake bridge counts one completed recording. With none, nothing would be said.
  await recorder.tellCompleted()
  expect(studio.now.notice).toContain('is saved now. Open recordings folder')
})

test('a recording takes the place of the stream that failed before it', async () => {
  const { studio, main, watch, recorder } = openRecorder()
  const bar = new StartBar(studio, {} as StartDeeds)
  studio.changed.add(() => bar.draw())
  Object.assign(main.status.live, unopened)
  await watch.refresh()
  expect(bar.root.textContent).toContain('could not be opened')
  // The start marks the stream as past, so its failure must stay away even after the recording has
  // ended.
  await recorder.toggle(30)
  await recorder.toggle(30)
  expect(bar.root.textContent).toContain('Recording saved.')
  expect(bar.root.textContent).not.toContain('could not be opened')
})
