import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyBroadcastMixer } from '../../devices/mixer.ts'
import type { BroadcastProgramFrame } from '../program-frame.ts'
import { BroadcastProgramMonitor } from './program-monitor.ts'

const ann = { creatorId: 'ann', sessionId: '1' }
const image = 'data:image/jpeg;base64,AAAA'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The case's fields are spread last, so each case spoils one field of a frame that would otherwise
 * be shown.
 */
function output(frame: Partial<BroadcastProgramFrame> = {}) {
  const read = vi.fn(async () => ({ width: 640, height: 360, image, ...frame }) as BroadcastProgramFrame)
  return { read, mix: vi.fn(async () => {}), control: vi.fn(async () => {}) }
}

test('however many look at an output, it is read once in its time', async () => {
  const monitor = new BroadcastProgramMonitor()
  const controls = output()
  monitor.bind(ann, controls)
  const frames = await Promise.all([monitor.read(ann), monitor.read(ann)])
  expect(frames[0]).toBe(frames[1])
  expect(await monitor.read(ann)).toBe(frames[0])
  expect(controls.read).toHaveBeenCalledOnce()
  // At exactly 80 ms the frame is already too old, because it is reused just while its age is
  // below 80.
  vi.advanceTimersByTime(80)
  await monitor.read(ann)
  expect(controls.read).toHaveBeenCalledTimes(2)
})

test('only the owner of the output that is open now sees it and changes it', async () => {
  const monitor = new BroadcastProgramMonitor()
  const other = { ...ann, sessionId: '2' }
  expect(await monitor.mix(ann, emptyBroadcastMixer())).toBe(false)
  const first = output()
  const unbind = monitor.bind(ann, first)
  // Left pending on purpose: the next bind replaces the output while this read is still under way.
  const late = monitor.read(ann)
  monitor.bind(other, output())
  expect(await late).toBeUndefined()
  // This release belongs to the replaced output, so the newer binding has to survive it.
  unbind()
  expect([await monitor.read(ann), (await monitor.read(other))?.width]).toEqual([undefined, 640])
  await expect(monitor.control(ann, 'media-film', 'play')).rejects.toThrow('Media output is unavailable.')
  expect(first.control).not.toHaveBeenCalled()
})

test.each([{ width: 641 }, { image: '' }, { image: image + 'A'.repeat(1024 * 1024) }])(
  'a picture that is none, or too large, is not shown',
  async (frame) => {
    const monitor = new BroadcastProgramMonitor()
    monitor.bind(ann, output(frame))
    expect(await monitor.read(ann)).toBeUndefined()
  },
)
