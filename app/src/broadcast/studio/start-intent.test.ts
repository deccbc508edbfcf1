/*
 * Checks when a countdown may begin and which changes of the status give a start another
 * fingerprint. The cases put one change each on a ready status and pass it to readyForCountdown;
 * the last test compares fingerprints of the portrait canvas.
 */
import { expect, test } from 'vitest'
import type { BroadcastOutputStatus } from '../output/output-status.ts'
import { readyForCountdown, startFingerprint } from './start-intent.ts'
import { readyStatus } from './window/ready-status.ts'

const status = readyStatus()
const [landscape] = status.routes!
const both = [landscape!, { ...landscape!, id: 'upright', canvas: 'portrait' as const }]
const recording = (phase: BroadcastOutputStatus['recording']['phase']) => ({ ...status.recording, phase })
/**
 * The stream as a whole and its landscape output are live here, so the portrait output's phase
 * alone decides whether that canvas can still join.
 */
const live = (upright: string) =>
  ({
    ...status.live,
    phase: 'live',
    live: true,
    outputs: [
      { id: 'primary', canvas: 'landscape', phase: 'live' },
      { id: 'upright', canvas: 'portrait', phase: upright },
    ],
  }) as BroadcastOutputStatus['live']

// With both routes on, mode landscape fails because the portrait route is of another canvas, while
// dual accepts both. Joining a live stream needs dual and a named canvas: portrait at idle may
// join, at stopping it still counts as running.
test.each([
  ['one output of this canvas', {}, 'landscape', undefined, true],
  ['outputs for both canvases on one', { routes: both }, 'landscape', undefined, false],
  ['outputs for both canvases on both', { routes: both }, 'dual', undefined, true],
  ['no list of outputs', { routes: null }, 'landscape', undefined, false],
  ['no encoder', { videoSettings: null }, 'landscape', undefined, false],
  ['a recording that runs', { recording: recording('recording') }, 'landscape', undefined, false],
  ['a recording that is done', { recording: recording('completed') }, 'landscape', undefined, true],
  ['a stream that runs', { routes: both, live: live('idle') }, 'dual', undefined, false],
  ['a canvas that joins it', { routes: both, live: live('idle') }, 'dual', 'portrait', true],
  ['a canvas that is still stopping', { routes: both, live: live('stopping') }, 'dual', 'portrait', false],
] as const)('a start with %s', (_, change, mode, canvas, ready) => {
  expect(readyForCountdown(readyStatus(change as object), mode, canvas)).toBe(ready)
})

test('what the other canvas does meanwhile calls no start off, and another server does', () => {
  const before = readyStatus({ routes: both, live: live('idle') })
  const reconnecting = structuredClone(before)
  // This is the landscape output, which the portrait fingerprint filters out, and live.phase
  // itself stays live.
  reconnecting.live.outputs[0]!.phase = 'starting'
  expect(startFingerprint(reconnecting, 'portrait')).toBe(startFingerprint(before, 'portrait'))
  // Routes enter the fingerprint whole, so a new server address changes the text.
  const moved = { ...before, routes: [landscape!, { ...both[1]!, server: 'rtmps://b.example/app' }] }
  expect(startFingerprint(moved, 'portrait')).not.toBe(startFingerprint(before, 'portrait'))
})
