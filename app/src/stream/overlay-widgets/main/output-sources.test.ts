/*
 * Plays browser sources that ask and fall silent, and checks which ones `OutputSources` reports as
 * open and how often the status tells of a change. Time is faked, so the repeated looks run
 * without waiting.
 */
import { expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { OverlayRequest } from '../../../base/core/main/index.ts'
import { OUTPUT_HEADER } from '../outputs-seen.ts'
import { OutputSources } from './output-sources.ts'

test('the window hears which browser sources come and go', async () => {
  const { status } = await createFakeCore()
  vi.useFakeTimers()
  const sources = new OutputSources(status)
  const ask = (project: string, headers = { [OUTPUT_HEADER]: 'foreground' }) =>
    sources.note(
      { headers, query: new URLSearchParams({ project }), source: {} } as unknown as OverlayRequest,
      'landscape',
    )
  const open = () => status.status().openOutputs.map(({ project }) => project)
  const heard = vi.fn()
  status.changed.add(heard)
  ask('live')
  ask('brb')
  // Without the header it's no browser source, and isn't listed.
  ask('preview', {} as never)
  expect(open()).toEqual(['brb', 'live'])
  for (let second = 0; second < 12; second += 1) {
    vi.advanceTimersByTime(1000)
    ask('live')
  }
  expect(open()).toEqual(['live'])
  vi.advanceTimersByTime(12_000)
  expect(open()).toEqual([])
  // Once each for `live` coming, `brb` coming, `brb` going and `live` going; looks that find the
  // same say nothing.
  expect(heard).toHaveBeenCalledTimes(4)
  vi.useRealTimers()
})
