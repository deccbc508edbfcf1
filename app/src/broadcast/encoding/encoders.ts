/**
 * The encoders that a stream may use, in the order in which they are tried. None but these is ever named to FFmpeg: what
 * a creator hears about their encoder must be true of the one that works.
 */
export const broadcastHardwareEncoders = Object.freeze(['h264_amf', 'h264_nvenc', 'h264_qsv'] as const)
export const broadcastSoftwareEncoder = 'h264_mf'
export const broadcastVideoEncoders = Object.freeze([...broadcastHardwareEncoders, broadcastSoftwareEncoder] as const)
export type BroadcastVideoEncoder = (typeof broadcastVideoEncoders)[number]
export type BroadcastEncoderChoice = BroadcastVideoEncoder | 'auto'

export const broadcastQualities = ['speed', 'balanced', 'quality'] as const
export type BroadcastQuality = (typeof broadcastQualities)[number]

export const BROADCAST_SOFTWARE_ENCODER_LABEL = 'Software encoder (uses your processor)'
export const BROADCAST_SOFTWARE_ENCODER_WARNING =
  'Software encoding uses your processor instead of a graphics card. It can slow games and other apps and may drop frames on busy computers. 720p at 30 fps is recommended.'

/** One worker each for colours: several encoders run beside a game. */
export const broadcastVideoThreads: readonly string[] = Object.freeze([
  '-filter_threads',
  '1',
  '-filter_complex_threads',
  '1',
])

const labels: Readonly<Record<BroadcastVideoEncoder, string>> = {
  h264_amf: 'AMD Radeon (AMF)',
  h264_nvenc: 'NVIDIA (NVENC)',
  h264_qsv: 'Intel Quick Sync',
  h264_mf: BROADCAST_SOFTWARE_ENCODER_LABEL,
}

const CONSTANT_RATE = ['-rc', 'cbr', '-bf', '0']
const nvencPresets = { speed: 'p1', balanced: 'p4', quality: 'p6' }
const qsvPresets = { speed: 'veryfast', balanced: 'medium', quality: 'slow' }

const liveSettings: Readonly<Record<BroadcastVideoEncoder, (quality: BroadcastQuality) => string[]>> = {
  h264_amf: (quality) => ['-usage', 'ultralowlatency', '-quality', quality, ...CONSTANT_RATE],
  h264_nvenc: (quality) => ['-preset', nvencPresets[quality], '-tune', 'ull', ...CONSTANT_RATE],
  h264_qsv: (quality) => ['-preset', qsvPresets[quality], '-bf', '0'],
  // Its hardware switch could pick an encoder that nobody tried, and its quality asks for a varying bit rate.
  h264_mf: () => ['-hw_encoding', '0', '-scenario', 'live_streaming', '-rate_control', 'cbr', '-bf', '0'],
}

export function isBroadcastVideoEncoder(value: unknown): value is BroadcastVideoEncoder {
  return (broadcastVideoEncoders as readonly unknown[]).includes(value)
}

/** Nothing in the app calls it yet. */
export function isBroadcastHardwareEncoder(value: unknown): value is (typeof broadcastHardwareEncoders)[number] {
  return (broadcastHardwareEncoders as readonly unknown[]).includes(value)
}

export function isBroadcastSoftwareEncoder(value: unknown): value is typeof broadcastSoftwareEncoder {
  return value === broadcastSoftwareEncoder
}

export function broadcastEncoderLabel(encoder: unknown): string | null {
  return isBroadcastVideoEncoder(encoder) ? labels[encoder] : null
}

/** Nothing in the app calls it yet. */
export function broadcastEncoderKind(encoder: unknown): 'hardware' | 'software' | null {
  if (!isBroadcastVideoEncoder(encoder)) return null
  return isBroadcastSoftwareEncoder(encoder) ? 'software' : 'hardware'
}

export function broadcastEncoderPixelFormat(encoder: unknown): 'yuv420p' | 'nv12' {
  return encoder === 'flv' || isBroadcastSoftwareEncoder(encoder) ? 'yuv420p' : 'nv12'
}

export function broadcastLiveEncoderSettings(encoder: unknown, quality: BroadcastQuality = 'speed'): string[] {
  return isBroadcastVideoEncoder(encoder) ? liveSettings[encoder](quality) : []
}
