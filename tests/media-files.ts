/** Half a second of silence. */
export function soundFile(): Buffer {
  const header = Buffer.from(
    'RIFF\0\0\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\0\0\0\0\0\0\0\0\x01\0\x08\0data\0\0\0\0',
    'latin1',
  )
  // In eight-bit sound, 128 is the middle and thus silence. 4000 samples at 8000 a second last
  // half a second.
  const samples = Buffer.alloc(4000, 128)
  // The size leaves out the first eight bytes: 44 - 8 + 4000 = 4036.
  header.writeUInt32LE(header.length - 8 + samples.length, 4)
  header.writeUInt32LE(8000, 24)
  header.writeUInt32LE(8000, 28)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

/** One purple pixel. */
export function pictureFile(): Buffer {
  const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mOoSfv/HwAFhwKcm0Y2nwAAAABJRU5ErkJggg=='
  return Buffer.from(pixel, 'base64')
}
