/*
 * Registers three bridge handlers that take loosely typed input from the window, shorten or check
 * it, and pass it to the service through core.api. The service calls run inside forCreator, which
 * compares the creator before and after the wait and withholds the answer if they differ. A
 * request for a clip takes its own path: it is recognised here and saved without the service and
 * without a creator profile.
 */
import { answered, type Core, confirmed } from '../../../base/core/main/index.ts'
import { isRecord, listed, record, text } from '../../../base/core/normalize.ts'
import type { HelpAnswer, Profile } from '../../../base/core/service-contract.ts'
import type { StreamingSoftware } from '../../../evening/streaming-software/main/index.ts'
import { asksForClip, savedMoment } from '../../listening/clip-voice.ts'
import { type VoiceCommandReply, voiceCommandsBridge } from '../bridge.ts'

const LONGEST_QUESTION = 900
const LONGEST_COMMAND = 500
const HELP_LIMIT = 12_000

const NOT_CONNECTED = 'Connect your creator profile first.'
const CREATOR_CHANGED = 'Creator changed. Ask again for the current creator.'
const NO_CLIP = 'I could not create a clip. Check Voice Clipping under Stream Tools.'
const NO_CHANNEL = 'Say the name of the channel to shout out.'

/**
 * A missing value becomes an empty string instead of the word “undefined”; anything else is made a
 * string and cut to `most` characters.
 */
const words = (value: unknown, most: number) => text(value === undefined ? '' : String(value), most)

/** Answers the creator's and the viewers' questions, and what is said to the assistant. */
export function startVoiceCommands(
  core: Core,
  { createUniversalClip }: Pick<StreamingSoftware, 'createUniversalClip'>,
): void {
  const { bridge, account, status } = core

  /** An answer that was meant for one creator never reaches the next. */
  async function forCreator<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    // The scope must be taken before the work starts: without a creator this throws, so nothing is
    // sent.
    const scope = account.scopeOf(account.creatorId, NOT_CONNECTED)
    const answer = await work()
    if (!scope.current()) throw new Error(CREATOR_CHANGED)
    return answer
  }

  bridge.handle(voiceCommandsBridge.tavrinHelp, (question, audience) =>
    forCreator(async () => {
      const asked = {
        question: words(question, LONGEST_QUESTION),
        audience: listed(audience, ['public', 'private'], 'private'),
      }
      return answered(await core.api('help', asked, { limit: HELP_LIMIT }), 'response') as unknown as HelpAnswer
    }),
  )

  /** Saving the moment needs nobody but this computer. */
  async function clipAtOnce(): Promise<VoiceCommandReply> {
    const { results } = await createUniversalClip()
    const { tavrinName, tavrinProfile } = status.status()
    return { response: savedMoment(results) || NO_CLIP, tavrinName, profile: tavrinProfile }
  }

  bridge.handle(voiceCommandsBridge.voiceCommand, (transcript) => {
    const said = words(transcript, LONGEST_COMMAND)
    // This has to stay outside forCreator, or clipping would demand a connected profile.
    if (asksForClip(said)) return clipAtOnce()
    return forCreator(async () => {
      // The name and the profile are optional in the reply; one of the wrong type is left out, not
      // passed on as undefined.
      const { response, tavrinName, profile } = answered(await core.api('respond', { transcript: said }), 'response')
      return {
        response: text(response, Infinity),
        ...(typeof tavrinName === 'string' && { tavrinName }),
        ...(isRecord(profile) && { profile: profile as Partial<Profile> }),
      }
    })
  })

  bridge.handle(voiceCommandsBridge.shoutout, (channel) =>
    forCreator(async () => {
      const { handle, platform } = record(channel)
      // Only lower case passes, as shoutoutFromVoice delivers it; “../ada” ends here and is never
      // sent.
      if (typeof handle !== 'string' || !/^[a-z0-9_-]{1,25}$/.test(handle)) throw new Error(NO_CHANNEL)
      // An unknown platform becomes undefined and its key is dropped: { handle: 'ada', platform:
      // 'elsewhere' } is sent as { handle: 'ada' }.
      const named = listed(platform, ['twitch', 'kick', undefined], undefined)
      const { message } = confirmed(await core.api('shoutout', { handle, ...(named && { platform: named }) }))
      return { message: text(message, Infinity) }
    }),
  )
}
