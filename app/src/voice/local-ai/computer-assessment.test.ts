/*
 * Feeds made-up computers to the assessment and checks which capacity and which card come out.
 * `computer` has just what the highest level asks of memory and disk, so a case changes only what
 * it is about.
 */
import { expect, test } from 'vitest'
import { assessLocalAiResources, type GraphicsAdapter, type LocalAiResources } from './computer-assessment.ts'

/**
 * Rounded down because the assessment takes whole numbers of bytes only, and 5.9 GiB isn't one.
 */
const gib = (count: number) => Math.floor(count * 1024 ** 3)
const gpu = (total: number, free: number): GraphicsAdapter => ({
  ...{ name: 'Card', vendor: 'nvidia', memorySource: 'driver' },
  totalBytes: gib(total),
  freeBytes: gib(free),
})
const computer = (fields: Partial<LocalAiResources> = {}): LocalAiResources => ({
  ...{ logicalCpus: 16, totalMemoryBytes: gib(64), freeMemoryBytes: gib(20), freeDiskBytes: gib(40), gpus: [] },
  ...fields,
})

// The 10 GiB cards stay at the lowest level but have a budget of 7 GiB against 5.4 for the 8 GiB
// one; of these two equals the first wins, hence index 1.
test.each<[what: string, fields: Partial<LocalAiResources>, capacity: string, gpuIndex: number | null]>([
  ['without a measured card', { gpus: [{ ...gpu(24, 23), memorySource: 'unknown' }] }, 'cpu-limited', null],
  ['with a small card', { gpus: [gpu(8, 7)] }, 'gpu-compact', 0],
  ['with a large one', { gpus: [gpu(24, 23)] }, 'gpu-capable', 0],
  [
    'with less memory beside it',
    { gpus: [gpu(24, 23)], totalMemoryBytes: gib(32), freeMemoryBytes: gib(12), freeDiskBytes: gib(20) },
    'gpu-balanced',
    0,
  ],
  ['with the roomier of two', { gpus: [gpu(8, 7), gpu(10, 9), gpu(10, 9)] }, 'gpu-compact', 1],
  ['with little free memory', { freeMemoryBytes: gib(5.9) }, 'manual', null],
  ['with an unknown disk', { freeDiskBytes: null }, 'manual', null],
])('a computer %s', (_, fields, capacity, gpuIndex) => {
  expect(assessLocalAiResources(computer(fields))).toMatchObject({ capacity, gpuIndex, runtimeReady: false })
})

test.each([
  [9, 1],
  [10, 2],
  [64, 2],
])('%i processors carry %i threads', (logicalCpus, cpuThreads) => {
  expect(assessLocalAiResources(computer({ logicalCpus })).cpuThreads).toBe(cpuThreads)
})
