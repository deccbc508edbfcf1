/*
 * Knows the streaming platforms an output can be meant for: their presets, the server that is
 * really dialled and the limits checked before a start. A saved output is matched to its platform
 * by `savedBroadcastPlatform`, and its server passes through `broadcastConnectionServer` on the
 * way to a connection. Only Kick has limits here: its server needs a path, and its bitrate and
 * picture size must lie within `KICK`. The functions keep no state and report a refusal by
 * throwing a fixed sentence, except `broadcastPlatformDestinationIssue`, which returns it.
 */
import { broadcastVideoProfile } from '../encoding/video-settings.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'

/** The platforms that an output can be meant for. "custom" is any other server. */
export const broadcastPlatformIds = ['custom', 'twitch', 'youtube', 'kick', 'rumble', 'tiktok'] as const
/**
 * Derived from the list above, so an id added there is at once part of the type and accepted by
 * `savedBroadcastPlatform`.
 */
export type BroadcastPlatformId = (typeof broadcastPlatformIds)[number]

export interface BroadcastPlatformPreset {
  readonly id: BroadcastPlatformId
  readonly name: string
  /** Empty where the platform gives each account a server of its own. */
  readonly server: string
  readonly help: string
}

/**
 * Compared as text when an older output is matched, so the `:443` counts: the same server saved
 * without it is taken for 'custom'.
 */
export const TWITCH_RTMPS_SERVER = 'rtmps://ingest.global-contribute.live-video.net:443/app'
/** What the preset was before it was encrypted. Outputs that hold it are dialled at the secure one. */
export const TWITCH_LEGACY_RTMP_SERVER = 'rtmp://ingest.global-contribute.live-video.net/app'
const YOUTUBE_RTMPS_SERVER = 'rtmps://a.rtmps.youtube.com/live2'

export const broadcastPlatforms: readonly BroadcastPlatformPreset[] = Object.freeze([
  {
    id: 'custom',
    name: 'Custom / Restream',
    server: '',
    help: 'Enter the RTMP or RTMPS server and key supplied by your streaming service.',
  },
  {
    id: 'twitch',
    name: 'Twitch',
    server: TWITCH_RTMPS_SERVER,
    help: 'Twitch secure global ingest (RTMPS) is filled in. Enter your channel stream key. Twitch Enhanced Broadcasting, Dual Format and 2K are not supported in this beta.',
  },
  {
    id: 'youtube',
    name: 'YouTube',
    server: YOUTUBE_RTMPS_SERVER,
    help: 'YouTube secure ingest is filled in. Enter the key from YouTube Live Control Room.',
  },
  {
    id: 'kick',
    name: 'Kick',
    server: '',
    help: 'Copy the server and key from your Kick Creator Dashboard. Kick assigns the server to your account. The standard Kick server URL ends in /app; a hostname alone is incomplete. Copy the complete RTMP/RTMPS URL, including any port and path; do not use the separate SRT endpoint. Set a stream title and category in Kick before starting. Kick requires H.264 CBR, 1,000–8,000 Kbps, up to 1080p/60 FPS and stereo audio up to 48 kHz.',
  },
  {
    id: 'rumble',
    name: 'Rumble',
    server: '',
    help: 'Copy the server and key from the Rumble stream you created.',
  },
  {
    id: 'tiktok',
    name: 'TikTok',
    server: '',
    help: 'Use the server and key supplied by TikTok for your eligible LIVE account. Chat sign-in does not grant streaming access.',
  },
])

// The report of a failed start tells these sentences apart.
export const unsupportedPlatform = 'Choose a supported stream platform or Custom / Restream.'
export const platformServerIssue =
  'Kick server URL is missing its /app path. Add /app after the hostname and optional port from your Kick dashboard. Keep your existing stream key in the separate key field.'
export const platformBitrateIssue = 'Kick requires 1,000–8,000 Kbps video. Adjust this canvas bitrate before starting.'
export const platformResolutionIssue =
  'Kick standard ingest supports up to 1920 × 1080. Assign Kick to the landscape canvas before starting.'

/**
 * Both bitrates are still allowed themselves, and so are the full width and height.
 */
const KICK = { leastKbps: 1000, mostKbps: 8000, width: 1920, height: 1080 }

/**
 * Takes off one slash at most: `h/app/` becomes `h/app`, but `h/app//` still ends in one.
 */
export const withoutTrailingSlash = (server: string) => server.replace(/\/$/, '')

/** The server that is dialled. Nothing else is ever changed, and nothing falls back to an open connection. */
export function broadcastConnectionServer(server: string): string {
  // The comparison ignores a slash at the end, but any other server is returned exactly as given,
  // its slash included.
  return withoutTrailingSlash(server) === TWITCH_LEGACY_RTMP_SERVER ? TWITCH_RTMPS_SERVER : server
}

/** Outputs from before platforms were saved are known by a preset's exact server: hosts and names prove nothing. */
export function savedBroadcastPlatform(platform: unknown, server: string): BroadcastPlatformId {
  // Only a missing platform is worked out from the server. A value that isn't in the list, null
  // included, is refused and never turned into 'custom'.
  if (platform !== undefined) {
    const known = broadcastPlatformIds.find((id) => id === platform)
    if (!known) throw new Error(unsupportedPlatform)
    return known
  }
  const saved = withoutTrailingSlash(server)
  // No preset holds this server any more, so the search below would answer 'custom' for it.
  if (saved === TWITCH_LEGACY_RTMP_SERVER) return 'twitch'
  // Presets with an empty server can't be matched, so an older Kick, Rumble or TikTok output comes
  // back as 'custom'.
  return broadcastPlatforms.find((preset) => preset.server && preset.server === saved)?.id ?? 'custom'
}

export function broadcastPlatformDestinationIssue(
  platform: BroadcastPlatformId | undefined,
  server: string,
): string | null {
  if (platform !== 'kick') return null
  const address = URL.parse(server)
  return address && ['', '/'].includes(address.pathname) ? platformServerIssue : null
}

export function validateBroadcastPlatformDestination(
  platform: BroadcastPlatformId | undefined,
  { server }: Pick<BroadcastDestination, 'server'>,
): void {
  const issue = broadcastPlatformDestinationIssue(platform, server)
  if (issue) throw new Error(issue)
}

export interface PlannedBroadcastOutput {
  /**
   * An output without a platform skips the checks below, just as one for any platform but Kick
   * does.
   */
  readonly platform?: BroadcastPlatformId
  readonly canvas: BroadcastCanvas
  /**
   * When it is left out, only the path check is skipped; bitrate and size are still checked.
   */
  readonly destination?: Pick<BroadcastDestination, 'server'>
}

/** Throws what a platform would refuse, before anything is opened. */
export function validateBroadcastPlatformProfiles(outputs: readonly PlannedBroadcastOutput[], settings: unknown): void {
  // Stops at the first problem, in the order path, bitrate, size, so one sentence is told even if
  // several outputs are wrong.
  for (const { platform, canvas, destination } of outputs) {
    if (platform !== 'kick') continue
    if (destination) validateBroadcastPlatformDestination(platform, destination)
    const { width, height, videoKbps } = broadcastVideoProfile(settings, canvas)
    // 1000 and 8000 pass, 999 and 8001 don't.
    if (videoKbps < KICK.leastKbps || videoKbps > KICK.mostKbps) throw new Error(platformBitrateIssue)
    // Width and height are compared each on its own, not as a number of pixels. A portrait picture
    // of 1080 × 1920 is refused for its height, though it has as many pixels as the 1920 × 1080
    // that passes.
    if (width > KICK.width || height > KICK.height) throw new Error(platformResolutionIssue)
  }
}
