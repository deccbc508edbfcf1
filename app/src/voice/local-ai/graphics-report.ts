/*
 * Turns two outside reports into the adapters that the assessment weighs. The shell's list is read
 * leniently: what doesn't fit is left out. The driver's text is read strictly, and one bad line
 * throws away the whole report, because its figures decide the budget.
 */
import { isRecord, text } from '../../base/core/normalize.ts'
import type { GraphicsAdapter } from './computer-assessment.ts'

const LONGEST_REPORT = 8192
const MOST_ADAPTERS = 16
const LONGEST_NAME = 160
const MIB = 1024 ** 2
const MOST_MEMORY = 1024 ** 4

const vendors: Readonly<Record<number, GraphicsAdapter['vendor']>> = { 4318: 'nvidia', 4098: 'amd', 32902: 'intel' }
const SOFTWARE = /swiftshader|llvmpipe|software|microsoft basic/i

/**
 * Control characters go, and anything but a string becomes an empty name.
 */
const named = (value: unknown) =>
  text(typeof value === 'string' ? value.replace(/[\u0000-\u001f\u007f]/g, '') : '', LONGEST_NAME)

/** The adapters that the desktop shell names. It knows nothing of their memory. */
export function graphicsNames(information: unknown): GraphicsAdapter[] {
  const devices = isRecord(information) && Array.isArray(information.gpuDevice) ? information.gpuDevice : []
  // Cut before the filter, so entries that are dropped count towards the sixteen too.
  return devices.slice(0, MOST_ADAPTERS).flatMap((device): GraphicsAdapter[] => {
    if (!isRecord(device)) return []
    // A missing or unknown id finds no vendor and becomes 'other'.
    const vendor = vendors[Number(device.vendorId)] ?? 'other'
    const name = named(device.deviceString) || `${vendor} graphics`
    if (SOFTWARE.test(name)) return []
    return [{ name, vendor, totalBytes: null, freeBytes: null, memorySource: 'unknown' }]
  })
}

/** The adapters that NVIDIA's driver has measured, in MiB: "name, total, free" on each line. */
export function parseNvidiaMemory(report: string): GraphicsAdapter[] {
  const invalid = 'Invalid graphics memory report.'
  if (report.length > LONGEST_REPORT) throw new Error(invalid)
  // An empty report gives an empty list, not an error.
  const lines = report.trim().split(/\r?\n/).filter(Boolean)
  if (lines.length > MOST_ADAPTERS) throw new Error(invalid)
  return lines.map((line) => {
    // A line that doesn't match leaves `name` undefined, which is how an error message in place of
    // figures is noticed.
    const [, name, total, free] = /^([^,\r\n]{1,160}), *(\d+), *(\d+) *$/.exec(line) ?? []
    if (!name) throw new Error('Graphics memory is unavailable.')
    const [totalBytes, freeBytes] = [Number(total) * MIB, Number(free) * MIB]
    // The upper bound also catches numbers with so many digits that they became Infinity.
    if (totalBytes <= 0 || totalBytes > MOST_MEMORY || freeBytes > totalBytes) throw new Error(invalid)
    return { name: named(name.trim()), vendor: 'nvidia', totalBytes, freeBytes, memorySource: 'driver' }
  })
}
