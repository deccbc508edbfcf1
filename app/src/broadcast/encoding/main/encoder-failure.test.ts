/*
 * Feeds BroadcastEncoderFailure sample FFmpeg messages and checks what it keeps of them. The table
 * runs each message twice, whole and one character per write, so a result must not depend on where
 * the chunks break. The other tests cover half-written phrases, an overlong line and input that is
 * no text.
 */
import { expect, test } from 'vitest'
import { BroadcastEncoderFailure } from './encoder-failure.ts'

/**
 * Writes come at 5 and the end at 6, so a test can tell from which of the two calls a time was
 * taken.
 */
function read(text: string, size = text.length): BroadcastEncoderFailure {
  const failure = new BroadcastEncoderFailure()
  for (let from = 0; from < text.length; from += size) failure.write(text.slice(from, from + size), 5)
  failure.finish(6)
  return failure
}

test.each<[string, object]>([
  ['Server error: Invalid stream key\n', { cause: 'destination-rejected', transport: null }],
  ['Server returned 404 Not Found', { cause: 'destination-rejected' }],
  [
    '[h264_nvenc @ 0x123] OpenEncodeSessionEx failed\nConnection refused\n',
    { cause: 'hardware', transport: { cause: 'connect-refused' } },
  ],
  ['CreateComponent(AMFVideoEncoderVCE_AVC) failed with error 30\n', { cause: 'hardware' }],
  [
    'Creating security context failed (0x80090308)\n',
    { cause: 'network', transport: { cause: 'tls-handshake', stage: 'unknown' } },
  ],
  [
    'Creating security context failed (0x80090308): certificate has expired\n',
    { transport: { cause: 'tls-certificate' } },
  ],
  [
    'Error opening output file rtmp://host/app/key.\nError opening output files: Input/output error\n',
    { stage: 'output-open', error: 'io-error', transport: { cause: 'open-io', stage: 'opening' } },
  ],
  [
    'av_interleaved_write_frame(): Broken pipe\nError writing trailer: Connection reset by peer\n',
    { stage: 'mux-write', transport: { cause: 'peer-reset', stage: 'writing' } },
  ],
  ['Error while opening encoder for output stream', { stage: 'codec-init', cause: undefined, transport: null }],
])('understands %j, in one piece or letter by letter', (text, expected) => {
  expect(read(text)).toMatchObject(expected)
  expect(read(text, 1)).toMatchObject(expected)
})

test('trusts no word before it has ended', () => {
  // At "TLS handshake failed" the phrase still touches the end of the line and doesn't count yet;
  // the next letter then takes away its word boundary.
  expect(read('TLS handshake failedish', 1).transport).toBeNull()
})

test('keeps the first cause, and finds the connection behind a line without an end', () => {
  const failure = read(`Server error: Invalid stream key abc\n${'x'.repeat(200_000)}\nConnection refused\n`)
  expect(failure).toMatchObject({ cause: 'destination-rejected', transport: { cause: 'connect-refused', atMs: 5 } })
})

test('hears nothing that is no text', () => {
  const failure = new BroadcastEncoderFailure()
  // An object may not even be turned into a string. The buffer then shows that text counts without
  // a line break and with an unusable time.
  failure.write({ toString: () => expect.unreachable() }, 0)
  failure.write(Buffer.from('Permission denied'), Number.NaN)
  expect(failure.error).toBe('permission-denied')
})
