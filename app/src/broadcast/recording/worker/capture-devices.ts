import { execute } from './execute.ts'

/** A camera or a sound input as FFmpeg lists it on Windows. */
export interface DirectShowDevice {
  name: string
  kind: 'video' | 'audio'
  /** Tells it apart from every other device. */
  id: string
  /** Which of several devices with this name it is. */
  number: number
}

/** How a camera is opened. */
export interface CameraMode {
  formatType: 'pixel_format' | 'vcodec'
  format: string
  width: number
  height: number
  fps: number
}

const LONGEST_ID = 2048
const bounds = { width: [160, 640], height: [120, 480], fps: [15, 30] } as const
const DEVICE = /\]\s+"(.+)"\s+\((audio|video)\)\s*$/
/** Other devices are listed too, whose ids must not be taken for that of the one before. */
const OTHER_DEVICE = /\]\s+".+"\s+\(.*\)\s*$/
const ALTERNATIVE = /Alternative name\s+"(.*)"/
const MODE = /\b(pixel_format|vcodec)=(\S+)/
const RANGE = /min s=(\d+)x(\d+) fps=([\d.]+) max s=(\d+)x(\d+) fps=([\d.]+)/

/** Reads FFmpeg's list of devices. One without an id can't be opened, so it is left out. */
export function parseDevices(listing: string): DirectShowDevice[] {
  const found: Omit<DirectShowDevice, 'number'>[] = []
  let current: Omit<DirectShowDevice, 'number'> | undefined
  for (const line of listing.split(/\r?\n/)) {
    const [, name, kind] = DEVICE.exec(line) ?? []
    const id = ALTERNATIVE.exec(line)?.[1]
    if (name) {
      current = { name, kind: kind as DirectShowDevice['kind'], id: '' }
      found.push(current)
    } else if (id !== undefined) {
      if (current) current.id = id
    } else if (OTHER_DEVICE.test(line)) {
      current = undefined
    }
  }
  const usable = found.filter(({ id }) => id)
  return usable.map((device, place) => {
    const earlier = usable.slice(0, place)
    const alike = earlier.filter(({ name, kind }) => name === device.name && kind === device.kind)
    return { ...device, number: alike.length }
  })
}

export async function discoverDevices(ffmpeg: string): Promise<DirectShowDevice[]> {
  const words = ['-hide_banner', '-list_devices', 'true', '-f', 'dshow', '-i', 'dummy']
  const { error, diagnostic } = await execute(ffmpeg, words)
  // It always fails after it has listed them.
  if (error) throw new Error('Device discovery could not start.')
  return parseDevices(diagnostic)
}

export function deviceId(device: DirectShowDevice | null | undefined, kind: DirectShowDevice['kind']): string {
  const { id } = device ?? {}
  const named = typeof id === 'string' && id !== '' && id.length <= LONGEST_ID && !/[\r\n\0"]/.test(id)
  if (device?.kind !== kind || !named) throw new Error(`Invalid selected ${kind} device.`)
  return id
}

/** The device as an argument of its own. It goes through no shell, and a colon would begin another device. */
export function directShowInput(kind: unknown, name: unknown): string {
  const known = kind === 'video' || kind === 'audio'
  if (!known || typeof name !== 'string' || name === '' || /[\r\n\0:]/.test(name))
    throw new Error('Unsupported DirectShow device name.')
  return `${kind}=${name}`
}

export function selectedNumber({ number = 0 }: Pick<Partial<DirectShowDevice>, 'number'>): string {
  if (!Number.isInteger(number) || number < 0 || number > 100) throw new Error('Invalid selected device index.')
  return String(number)
}

const isWithin = (mode: CameraMode) =>
  (['width', 'height', 'fps'] as const).every((side) => mode[side] >= bounds[side][0] && mode[side] <= bounds[side][1])

/** The largest and quickest mode of a camera that costs little beside a game; null where it has none. */
export function parseCameraModes(listing: string): CameraMode | null {
  const modes = listing.split(/\r?\n/).flatMap((line) => {
    const [, formatType, format] = MODE.exec(line) ?? []
    const range = RANGE.exec(line)?.slice(1).map(Number)
    if (!format || !range) return []
    return [range.slice(0, 3), range.slice(3)].map(([width = 0, height = 0, fps = 0]) => {
      return { formatType: formatType as CameraMode['formatType'], format, width, height, fps }
    })
  })
  const better = (one: CameraMode, other: CameraMode) =>
    other.width * other.height - one.width * one.height || other.fps - one.fps
  return modes.filter(isWithin).sort(better)[0] ?? null
}

export async function discoverCameraMode(camera: DirectShowDevice, ffmpeg: string): Promise<CameraMode | null> {
  const device = ['-video_device_number', selectedNumber(camera), '-i', directShowInput('video', camera.name)]
  const words = ['-hide_banner', '-list_options', 'true', '-f', 'dshow', ...device]
  return parseCameraModes((await execute(ffmpeg, words)).diagnostic)
}

export function cameraModeArgs(mode: CameraMode | null): string[] {
  if (!mode) return []
  const { formatType, format, width, height, fps } = mode
  const typed = formatType === 'vcodec' || formatType === 'pixel_format'
  const sized = Number.isInteger(width) && Number.isInteger(height) && Number.isFinite(fps) && isWithin(mode)
  if (!typed || !/^[\w-]+$/.test(format) || !sized) throw new Error('Invalid camera mode.')
  const option = formatType === 'vcodec' ? '-vcodec' : '-pixel_format'
  return ['-video_size', `${width}x${height}`, '-framerate', String(fps), option, format]
}
