/*
 * Pins down which texts and objects count as a diagnostic and which are refused whole. Both
 * parsers and the copying function must give null for anything beyond the exact form.
 */
import { expect, test } from 'vitest'
import {
  localDiagnosticMessage,
  localEncoderDiagnostic,
  parseLocalDiagnosticInvocation,
  parseLocalDiagnosticMarker,
} from './local-diagnostic.ts'

const marker = '[QIV_BROADCAST_LOCAL:1:generated-probe:process-timeout]'
/**
 * The default request is the one whose wrapper the parser removes; any other name leaves the
 * wrapper in place, and the text is refused.
 */
const wrapped = (text: string, request = 'broadcast:output:configure') =>
  `Error invoking remote method '${request}': Error: ${text}`
const timeout = { version: 1, stage: 'generated-probe', reason: 'process-timeout', encoder: null }

test.each([marker, wrapped(marker)])('reads a diagnostic out of %s', (text) => {
  expect(parseLocalDiagnosticInvocation(text)).toEqual(timeout)
})

// Covers extra text on either side, another request, another version, a reason foreign to its
// stage, too great a length and a value that isn't text.
test.each([
  `${marker} rtmp://host/app/key`,
  `key ${marker}`,
  wrapped(marker, 'broadcast:live:start'),
  wrapped(`${marker} key`),
  marker.replace(':1:', ':2:'),
  marker.replace('generated-probe', 'manifest'),
  `${marker}${' '.repeat(200)}`,
  undefined,
])('finds none in %s', (text) => {
  expect(parseLocalDiagnosticInvocation(text)).toBeNull()
  expect(parseLocalDiagnosticMarker(text)).toBeNull()
})

const failed = {
  version: 1,
  stage: 'generated-probe',
  reason: 'process-exit',
  encoder: 'h264_mf',
  canvas: 'landscape',
  exitCode: 1,
}

test('copies a diagnostic whole, or not at all', () => {
  const copy = localEncoderDiagnostic(failed)
  expect(copy).toEqual(failed)
  expect(Object.isFrozen(copy)).toBe(true)
  // Each change breaks one rule of an otherwise valid value. `toString` is there because every
  // plain object inherits it, though it is no stage.
  for (const change of [
    { version: 2 },
    { key: 'live_123' },
    { encoder: 'libx264' },
    { exitCode: 0 },
    { stage: 'version' },
    { reason: 'unknown' },
    { canvas: 'square' },
    { stage: 'toString' },
  ]) {
    expect(localEncoderDiagnostic({ ...failed, ...change }), JSON.stringify(change)).toBeNull()
  }
})

test('tells the creator which encoder it is about', () => {
  expect(localDiagnosticMessage(localEncoderDiagnostic(failed)!)).toContain('software encoder')
  expect(localDiagnosticMessage(parseLocalDiagnosticMarker(marker)!)).toContain('timed out')
})
