import { push, request } from '../../base/core/bridge-table.ts'
import type { AlertPollResult } from './alert-poll.ts'
import type { FollowRepeatWindow } from './follow-repeat.ts'
import type { LocalAlertAsset, LocalAlertConfig, LocalAlertRule } from './local-alert-config.ts'

export interface TestAlertRequest {
  /** A platform's id; "twitch" when missing. */
  platform?: string
  /** An event's family; "follow" when missing. */
  eventType?: string
  /** A gift's name, or the name of the supporter. */
  detail?: string
  giftId?: string
}

/** What a save says of a rule. A field that is left out is not kept from the saved rule. */
export type AlertRuleInput = Partial<LocalAlertRule>

export interface AlertConfigAnswer extends LocalAlertConfig {
  /** Where the browser sources are served. */
  overlayUrl: string
}

/** The creator's alerts as they are now, though nobody has just asked. */
export interface AlertsNews {
  creatorId: string
  config: AlertConfigAnswer
}

export const alertsBridge = {
  pollAlerts: request<[after: number, initialize: boolean], AlertPollResult>('tavrin:poll-alerts'),
  testAlert: request<[test?: TestAlertRequest], { message: string }>('alerts:test'),
  setFollowRepeatWindow: request<[window: FollowRepeatWindow], AlertConfigAnswer>('alerts:follow-repeat'),
  /** Answers nothing when the creator chose no file. */
  chooseAlertAsset: request<[kind: LocalAlertAsset['kind']], LocalAlertAsset | undefined>('alerts:choose-asset'),
  /** Opens the sound library, or its terms, in the creator's browser. */
  browseAlertSounds: request<[target: 'browse' | 'terms'], void>('alerts:browse-sounds'),
  localAlertConfig: request<[], AlertConfigAnswer>('alerts:local-config'),
  /** Nothing in the app calls it yet. */
  saveAlertRule: request<[rule: AlertRuleInput], AlertConfigAnswer>('alerts:save-rule'),
  /**
   * Changes some fields of an alert, over whatever else is saved of it by then. `start` names the alert, and says what it
   * is until something is saved.
   */
  editAlertRule: request<[start: AlertRuleInput, edits: AlertRuleInput], AlertConfigAnswer>('alerts:edit-rule'),
  deleteAlertRule: request<[id: string], AlertConfigAnswer>('alerts:delete-rule'),
  /** The service has named alerts after the window had been answered. */
  onLocalAlertConfig: push<AlertsNews>('alerts:config-changed'),
}
