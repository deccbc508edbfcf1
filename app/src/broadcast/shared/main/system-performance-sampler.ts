/*
 * Works out how busy the processors were between two looks, and whether memory runs short. `read`
 * gives back the last sample within a second of it; otherwise it compares the processor counters
 * with those kept from the look before, and the share feeds the runs of busy and calm looks that
 * switch the pressure on and off. An inactive read, an unusable clock or a reading that throws
 * clears all of this state together, so the look after it has no share.
 */
import { cpus, freemem, totalmem } from 'node:os'
import { isCount } from '../../../base/core/normalize.ts'
import type { SystemPerformance } from '../system-performance.ts'

const EVERY_MS = 1000
/** Over a longer time the share would say nothing of now. */
const LONGEST_MS = 10_000
const BUSY = 90
/**
 * A share from 80 up to 90 ends both runs and leaves the pressure as it is, so it doesn't flicker
 * around a single limit.
 */
const CALM = 80
const IN_A_ROW = 3
/**
 * The larger of the two limits counts: 512 MiB for 8 GiB of memory, but about 819 MiB for 16 GiB.
 */
const LEAST_FREE = 512 * 1024 * 1024
const LEAST_FREE_SHARE = 0.05

interface ProcessorTimes {
  idle: number
  total: number
}

export interface SystemReadings {
  processors(): ProcessorTimes
  freeMemory(): number
  totalMemory(): number
  now(): number
  epoch(): number
}

const ofThisComputer: SystemReadings = {
  processors() {
    // The times add up since the system started, so only differences tell of now. Summed over all
    // processors, one busy core of eight makes 12.5%.
    const times = cpus().map((cpu) => cpu.times)
    const sum = (of: (one: (typeof times)[number]) => number) => times.reduce((all, one) => all + of(one), 0)
    return {
      idle: sum(({ idle }) => idle),
      total: sum(({ user, nice, sys, idle, irq }) => user + nice + sys + idle + irq),
    }
  },
  freeMemory: freemem,
  totalMemory: totalmem,
  // Intervals need a clock that doesn't jump when the system time is set. The epoch time only
  // stamps the sample.
  now: () => performance.now(),
  epoch: () => Date.now(),
}

/** Measures the computer while a stream runs and somebody looks. It has no timer of its own. */
export class SystemPerformanceSampler {
  readonly #readings: SystemReadings
  #before: (ProcessorTimes & { at: number }) | undefined
  #sample: SystemPerformance | null = null
  #busy = 0
  #calm = 0
  #pressure = false

  constructor(readings: SystemReadings = ofThisComputer) {
    this.#readings = readings
  }

  read(active: boolean): SystemPerformance | null {
    // NaN sends an inactive read down the same path as a broken clock.
    const at = active ? this.#readings.now() : Number.NaN
    if (!Number.isFinite(at) || at < 0) return this.reset()
    const since = this.#before && at - this.#before.at
    if (since !== undefined && since >= 0 && since < EVERY_MS) return this.#sample
    try {
      this.#sample = this.#measure(at)
      return this.#sample
    } catch {
      return this.reset()
    }
  }

  reset(): null {
    this.#before = undefined
    this.#sample = null
    this.#busy = 0
    this.#calm = 0
    this.#pressure = false
    return null
  }

  #measure(at: number): SystemPerformance {
    const { processors, freeMemory, totalMemory, epoch } = this.#readings
    const [times, free, total, sampleAtEpochMs] = [processors(), freeMemory(), totalMemory(), epoch()]
    if (!isCount(sampleAtEpochMs)) throw new Error('The clock says nothing.')
    // Has to come before `#before` is replaced, or the time between would be zero and the share
    // null.
    const cpuPercent = this.#share(times, at)
    this.#before = { ...times, at }
    this.#judge(cpuPercent)
    const known = isCount(free) && isCount(total) && total > 0 && free <= total
    return {
      sampleAtEpochMs,
      cpuPercent,
      availableMemoryBytes: known ? free : null,
      totalMemoryBytes: known ? total : null,
      cpuPressure: this.#pressure,
      memoryPressure: known && free < Math.max(LEAST_FREE, total * LEAST_FREE_SHARE),
      gpuPercent: null,
    }
  }

  #share(times: ProcessorTimes, at: number): number | null {
    const before = this.#before
    if (!before || at - before.at < EVERY_MS || at - before.at > LONGEST_MS) return null
    const [total, idle] = [times.total - before.total, times.idle - before.idle]
    // Counters that stood still or ran backwards give no share.
    return total > 0 && idle >= 0 && idle <= total ? 100 * (1 - idle / total) : null
  }

  /** One busy moment is no pressure, and one calm one no end of it. */
  #judge(share: number | null): void {
    this.#busy = share !== null && share >= BUSY ? Math.min(this.#busy + 1, IN_A_ROW) : 0
    this.#calm = share !== null && share < CALM ? Math.min(this.#calm + 1, IN_A_ROW) : 0
    if (this.#busy === IN_A_ROW) this.#pressure = true
    // An unknown share ends the pressure at once, without three calm looks.
    if (this.#calm === IN_A_ROW || share === null) this.#pressure = false
  }
}
