/*
 * Maps an action that a conversation has settled on to the part of the program that does it, and
 * returns the sentence to speak afterwards. The returned function looks up the handler by the
 * action's type and awaits it; an empty string means there is nothing to add. Errors from any
 * handler end in one catch, which turns them into a sentence, so the caller needs no error
 * handling of its own.
 */
import { friendlyBridgeError, isUnanswered } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { counted } from '../../../base/core/counted.ts'
import type { giveawaysBridge } from '../../../community/giveaways/bridge.ts'
import type { RaidTool } from '../../../community/raids/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { streamingSoftwareBridge } from '../../../evening/streaming-software/bridge.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import { type CreateClip, type Microphone, saveSpokenClip } from '../../listening/window/index.ts'
import type { voiceCommandsBridge } from '../bridge.ts'
import type { ConversationAction } from '../conversation-session.ts'

/**
 * Claims that nothing else changed, so it must not be used where the outcome is unknown.
 */
export const ACTION_FAILED = 'I could not complete that action. Nothing else was changed.'
/** The answer got lost on its way, so doing it again could do it twice. */
const NOBODY_KNOWS = 'I got no answer, so I don’t know whether it was done. Check before you ask again.'

export interface ConversationActionOptions {
  bridge: Pick<BridgeOf<typeof giveawaysBridge>, 'startGiveaway' | 'spinGiveaway'> &
    Pick<BridgeOf<typeof streamingSoftwareBridge>, 'setObsScene'> &
    Pick<BridgeOf<typeof voiceCommandsBridge>, 'shoutout'>
  alerts: Pick<MountedAlerts, 'sendStudioTest'>
  raids: Pick<RaidTool, 'recordKick'>
  stream: Pick<MountedStreamSession, 'end'>
  microphone: Pick<Microphone, 'close'>
  createUniversalClip: CreateClip
  actAlone(request: string, sentence: string): Promise<boolean>
  /** Where the alert's own news go. */
  sayOfAlert(sentence: string): void
}

/**
 * Ties each action type to a handler that receives exactly that action. An action type added to
 * ConversationAction doesn't compile until it has a handler here.
 */
type Carried = {
  [Type in ConversationAction['type']]: (action: Extract<ConversationAction, { type: Type }>) => Promise<string>
}

/** Carries out what a conversation came to, and answers what to say about it. Never fails. */
export function createConversationActions(parts: ConversationActionOptions) {
  const { bridge, alerts, raids, stream, microphone, createUniversalClip } = parts
  const carryOut: Carried = {
    async start_giveaway({ prizeName, keyword }) {
      const { message } = await bridge.startGiveaway({ prizeName, keyword })
      // `||` and not `??`, so that an empty message is also replaced by a sentence.
      return message || `The giveaway for ${prizeName} is open.`
    },
    async test_alert({ platform, eventType }) {
      // A false result doesn't throw, so the failure has to be put into words here; news about the
      // alert itself goes through sayOfAlert.
      return (await alerts.sendStudioTest({ platform, eventType }, parts.sayOfAlert))
        ? `I queued a test ${platform} ${eventType} alert. Check your local Alerts and Giveaways source in your broadcaster.`
        : 'I could not queue the test alert. Check the alert studio for the error.'
    },
    async switch_scene({ sceneName }) {
      await bridge.setObsScene(sceneName)
      return `I switched OBS to ${sceneName}.`
    },
    // Without a title an empty string is passed on, never undefined.
    clip: ({ title = '' }) => saveSpokenClip(title, createUniversalClip),
    async spin_giveaway() {
      // Only the number of entries is taken from the result, so the sentence doesn't give away a
      // winner.
      const { entrantCount } = await bridge.spinGiveaway()
      return `The giveaway wheel is spinning with ${counted(entrantCount, 'eligible entry', 'eligible entries')}.`
    },
    async shout_out({ handle, platform }) {
      const { message } = await bridge.shoutout({ handle, ...(platform && { platform }) })
      return message || `I gave ${handle} a shout-out.`
    },
    record_raid: ({ channel }) => raids.recordKick(channel),
    async end_session() {
      stream.end()
      // Where no session runs, the microphone is all that is on.
      microphone.close()
      return ''
    },
    async act_alone({ request }) {
      // The request serves as its own sentence. The boolean result is not used, and nothing is
      // added to what was said there.
      await parts.actAlone(request, request)
      return ''
    },
  }

  return async (action: ConversationAction): Promise<string> => {
    try {
      // The await is needed although the promise is returned: without it a rejection would pass
      // the catch by. The cast is there because TypeScript can't link the handler looked up by
      // type to the action's own type.
      return await (carryOut[action.type] as (action: ConversationAction) => Promise<string>)(action)
    } catch (error) {
      // The lost answer is tested first. A timeout while spinning the wheel, for instance, must
      // not be reported as a failure that invites a second try.
      return isUnanswered(error) ? NOBODY_KNOWS : friendlyBridgeError(error, ACTION_FAILED)
    }
  }
}
