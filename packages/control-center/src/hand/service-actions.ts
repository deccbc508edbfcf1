/*
 * Handlers for what the creators share: releases, faults to play, the saved state, arriving
 * streams, spoken words and a full reset. They work mainly through the reach and not the scene;
 * release also touches the creator, whom a beta moves to that channel. Limits are checked here,
 * before the values reach publish, the faults or the microphone.
 */
import { publish } from '../api/releases.ts'
import { askedChoice, askedText, askedWhole, askedWords } from '../asked.ts'
import { FAULT_KINDS } from '../faults.ts'
import { Refusal } from '../refusal.ts'
import { isVersion } from '../versions.ts'
import type { HandAction } from './hand.ts'

const USUAL_SIZE = 1024 * 1024
const LARGEST_SIZE = 256 * 1024 * 1024
const ENDLESS = 1_000_000

/**
 * Unlike the imported asked helpers, this takes the value itself, so release can use it for both
 * version and minimum.
 */
function askedVersion(value: unknown): string {
  if (typeof value === 'string' && isVersion(value)) return value
  throw new Refusal(400, 'Write versions as three numbers, such as 1.2.0.')
}

/** What changes the service itself. */
export const serviceActions: Record<string, HandAction> = {
  async release(asked, { service, creator }) {
    const version = askedVersion(asked.version)
    const channel = askedChoice({ channel: 'stable', ...asked }, 'channel', ['stable', 'beta'])
    // Awaited before the minimum version and the creator's channel are set, so a release that
    // fails to publish changes neither.
    await publish(service, {
      version,
      channel,
      notes: askedText({ notes: '', ...asked }, 'notes', 5000),
      size: askedWhole({ size: USUAL_SIZE, ...asked }, 'size', 1, LARGEST_SIZE),
    })
    if (asked.minimum) service.saved.minimumVersion = askedVersion(asked.minimum)
    if (channel === 'beta') creator.releaseChannel = 'beta'
    return { version }
  },

  fault(asked, _scene, { faults }) {
    const times = askedWhole({ times: 1, ...asked }, 'times', 0, ENDLESS)
    faults.ask({
      path: askedWords(asked, 'path', 200),
      kind: times === 0 ? 'late' : askedChoice(asked, 'kind', FAULT_KINDS, `Choose one of: ${FAULT_KINDS.join(', ')}.`),
      times,
      ...(asked.seconds !== undefined && { seconds: askedWhole(asked, 'seconds', 0, 600) }),
      ...(asked.status !== undefined && { status: askedWhole(asked, 'status', 200, 599) }),
      ...(asked.body !== undefined && { body: asked.body }),
      ...(asked.whole === true && { whole: true }),
    })
    return {}
  },

  state: (_asked, _scene, { service, log, faults }) => ({
    creators: service.saved.creators.map((creator) => {
      // delivered is taken out of the answer, and the two collections are spread into arrays,
      // which JSON can carry. Further down, keyHash is left out of the devices in the same way.
      const { delivered: _read, followers, dropEntrants, ...feeds } = service.feeds(creator)
      return { ...creator, ...feeds, followers: [...followers], dropEntrants: [...dropEntrants] }
    }),
    devices: service.saved.devices.map(({ keyHash: _hash, ...device }) => device),
    releases: service.saved.releases,
    minimumVersion: service.saved.minimumVersion,
    faults: faults.list,
    requests: log.requests,
  }),

  /** What the assistant's own broadcast sends here. */
  streams: (_asked, _scene, { ingest }) => ({ server: ingest.server, streams: ingest.streams() }),

  /** The creator says something. It is heard as soon as the assistant listens. */
  async say(asked, _scene, { microphone }) {
    // The request stays open until the assistant listens or the microphone's 30 seconds of
    // patience run out. Being unheard is a normal answer, not a Refusal.
    const heard = await microphone.say(askedWords(asked, 'words', 500, 'Say something.'))
    return heard ? {} : { unheard: 'The microphone was off all the time.' }
  },

  reset(_asked, _scene, { service, faults }) {
    service.forget()
    faults.clear()
    return {}
  },
}
