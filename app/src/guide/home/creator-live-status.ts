import type { BridgeStatus } from '../../base/core/status.ts'

type Known = Pick<BridgeStatus, 'paired' | 'serverOnline' | 'livePlatforms' | 'connectedPlatforms' | 'platformHealth'>

/** Whether the creator is live, in a few words. Only a platform that can tell may say that they aren't. */
export function creatorLiveStatus(status: Known): string {
  const { paired, serverOnline, livePlatforms, connectedPlatforms, platformHealth } = status
  if (!paired || !serverOnline) return 'Status unavailable'
  if (livePlatforms.length > 0) return `Live on ${livePlatforms.length}`
  const canTell = connectedPlatforms.some((platform) => platformHealth[platform]?.liveDetection === 'ready')
  return canTell ? 'No live stream detected' : 'Not confirmed'
}
