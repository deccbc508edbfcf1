import type { ReleaseChannel } from '../core/status.ts'

/** Names the newest version that there is, whatever this computer runs. */
export function updateChannelLabel(channel: ReleaseChannel): string {
  return channel === 'beta' ? 'Available beta version' : 'Available stable version'
}
