/*
 * Feeds short file heads, written as hex, to `pictureSize` and `checkPictureSize`, which need no
 * whole picture. The first test hides the same 300 × 200 in six encodings. The others build heads
 * whose first frame or number of points is far larger than the file suggests, or which end before
 * any size.
 */
import { expect, test } from 'vitest'
import { checkPictureSize, pictureSize } from './picture-size.ts'

const png = '89504e470d0a1a0a0000000d494844520000012c000000c8010300000068114e'
/**
 * The length 0xfffe counts its own two bytes, so 0xfffc follow it, and the frame comes only after
 * 64 KiB of notes.
 */
const notes = `ffe1fffe${'00'.repeat(0xfffc)}`

test.each([
  ['png', png],
  ['gif', '4749463839612c01c800f00000ff000000000021f90400000000002c00000000'],
  ['webp', '52494646c40000005745425056503820b8000000f010009d012a2c01c8003e6d'],
  ['lossless webp', '5249464624000000574542505650384c170000002f2bc131000710fd8ffe0700'],
  ['webp with an alpha channel', '52494646e800000057454250565038580a000000100000002b0100c70000414c'],
  ['jpeg after long notes', `ffd8${notes}ffdb000400ffffc000110800c8012c03011100021101`],
])('reads the size of a %s from its head', (_, head) => {
  expect(pictureSize(Buffer.from(head, 'hex'))).toEqual({ width: 300, height: 200 })
})

test('a picture is as large as its first frame', () => {
  const note = '21fe03616263022122' // its first byte would begin another block
  const frame = '2c00000000204e204e00'
  const gif = (...parts: string[]) =>
    Buffer.from(['47494638396164006400800000ff0000000000', ...parts, '02024401003b'].join(''), 'hex')
  expect(pictureSize(gif(`${note}00`, frame))).toEqual({ width: 20_000, height: 20_000 })
  expect(() => checkPictureSize(gif(frame))).toThrow('fewer points')
  // Without the closing zero, the bytes after the note are read as further blocks. The last one,
  // 0x3b, skips 59 bytes past the end, so no frame is found and the stated size stands.
  expect(pictureSize(gif(note))).toEqual({ width: 100, height: 100 })
})

test('refuses what is small as a file and huge on stream, and lets heads without a size pass', () => {
  const huge = Buffer.from(png, 'hex')
  huge.writeUInt32BE(16_000, 16)
  huge.writeUInt32BE(16_000, 20)
  expect(() => checkPictureSize(huge)).toThrow('fewer points')
  checkPictureSize(Buffer.from('ffd8ffe0', 'hex'))
  checkPictureSize(Buffer.alloc(0))
})
