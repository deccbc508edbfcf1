import type { ComputerRole } from '../../../base/core/saved-settings.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'

/** What the setup asks of the main process. */
export interface FirstSetupBridge {
  refreshHealth(): Promise<BridgeStatus>
  setMode(mode: ComputerRole): Promise<BridgeStatus>
  setDesktopVoice(voice: string): Promise<BridgeStatus>
}
