/*
 * Checks both readers of graphics information: the shell's list, which yields names without
 * memory, and the driver's text, which is refused as a whole when it makes no sense.
 */
import { expect, test } from 'vitest'
import { graphicsNames, parseNvidiaMemory } from './graphics-report.ts'

test('names real adapters alone', () => {
  const gpuDevice = [
    { vendorId: 0x8086 },
    { vendorId: 0x1414, deviceString: 'Microsoft Basic Render Driver' },
    { vendorId: 0x1002, deviceString: 'Radeon\u0007 RX' },
    'gpu',
  ]
  expect(graphicsNames({ gpuDevice }).map(({ name, vendor }) => [name, vendor])).toEqual([
    ['intel graphics', 'intel'],
    ['Radeon RX', 'amd'],
  ])
  expect(graphicsNames(undefined)).toEqual([])
})

test('reads what the driver measured', () => {
  const [card] = parseNvidiaMemory('GeForce RTX, 8192, 7000\r\n')
  expect(card).toMatchObject({ name: 'GeForce RTX', totalBytes: 8192 * 1024 ** 2, freeBytes: 7000 * 1024 ** 2 })
})

// 1048577 MiB is one more than the 1 TiB allowed. The seventeen lines are far below the longest
// report, so it is their number that is refused.
test.each([
  ['no memory', 'Card, 0, 0'],
  ['more free than there is', 'Card, 10, 11'],
  ['more than there can be', 'Card, 1048577, 1'],
  ['seventeen cards', 'Card, 2, 1\n'.repeat(17)],
  ['an error', 'NVIDIA-SMI has failed'],
])('refuses a report with %s', (_, report) => {
  expect(() => parseNvidiaMemory(report)).toThrow(/raphics memory/)
})
