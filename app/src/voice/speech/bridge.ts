import { push } from '../../base/core/bridge-table.ts'

export const speechBridge = {
  /** A moderator skips the message that is being spoken. */
  onTeamSkipSpeech: push<void>('team:skip-speech'),
}
