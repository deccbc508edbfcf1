import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { ChatReaders, TeamControlNews } from '../../../chat/chat-readers/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { speechBridge } from '../bridge.ts'
import { createTeamSpeechControl } from '../team-speech-control.ts'

/**
 * Speech itself happens in the main window. This side hears what the creator's moderators do to it: the service says so
 * in every answer that this computer fetches anyway.
 */
export function startSpeech(
  core: Core,
  account: Pick<AccountSession, 'checkedIn' | 'changed'>,
  chat: Pick<ChatReaders, 'teamControl'>,
  alerts: Pick<Alerts, 'teamControl'>,
): void {
  const teamSpeech = createTeamSpeechControl({
    skip: () => core.bridge.push(speechBridge.onTeamSkipSpeech, undefined),
    changed: () => core.status.emit(),
    here: (moment) => core.serviceClock.here(moment),
  })
  const apply = ({ teamControl, creatorId }: TeamControlNews) => teamSpeech.apply(teamControl, creatorId)

  account.checkedIn.add(({ scope, answer }) => apply({ teamControl: answer.teamControl, creatorId: scope.creatorId }))
  chat.teamControl.add(apply)
  alerts.teamControl.add(apply)
  account.changed.add(({ to }) => {
    if (!to) teamSpeech.reset()
  })
  core.status.provide({ teamSpeechPausedUntil: () => teamSpeech.pausedUntil(core.account.creatorId) })
}
