/*
 * Connects the window's encoding requests with the encoder setup and with the initialization that
 * readies a saved choice again. A new choice goes straight to the setup; a request before a stream
 * goes through the initialization, which reads the saved settings, verifies their manifest and
 * stages the result, all by way of the same setup. Changes of owner, access or page reach work
 * that is still under way.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { type Broadcaster, followMainPage } from '../../shared/main/index.ts'
import { encodingBridge } from '../bridge.ts'
import { EncoderSetup } from './encoder-setup.ts'
import { type BroadcastInitializationIdentity, BroadcastRuntimeInitialization } from './runtime-initialization.ts'

/** What later parts of the broadcaster are given. */
export type BroadcastEncoding = Pick<
  EncoderSetup,
  'standIn' | 'localCheck' | 'stageWith' | 'videoSettings' | 'manifest' | 'verify'
>

export function startEncoding(core: Core, broadcaster: Broadcaster): BroadcastEncoding {
  const { owner, activity } = broadcaster
  const setup = new EncoderSetup(core, broadcaster)
  const window = () => core.usableWindow()?.webContents
  // Worked out anew at each call, so that the identity a request came with can be compared with
  // the one in force later. Without a usable window the sender is 0.
  const identity = (): BroadcastInitializationIdentity => {
    const { creatorId, sessionId } = owner.authority
    return { creatorId, sessionId, senderId: window()?.id ?? 0 }
  }
  const initialization = new BroadcastRuntimeInitialization({
    authorized({ creatorId, sessionId, senderId }) {
      const now = identity()
      // All three must still match: the same creator may have a new session, and the same session
      // another window.
      const same = creatorId === now.creatorId && sessionId === now.sessionId && senderId === now.senderId
      return owner.authority.allowed && same
    },
    blocked: () => activity.runs('preview', 'live', 'recording'),
    claim: () => activity.claim(),
    async read() {
      const settings = await setup.videoSettings(owner.authority.creatorId).get()
      // The manifest is made from the very settings that are returned with it, so the two can't
      // come from different revisions.
      return { settings, value: await setup.manifest(settings) }
    },
    verify: (manifest, signal) => setup.verify(manifest, signal),
    stage: (manifest, verified, guard) => setup.stage({ manifest, verified }, guard),
  })
  owner.changed.add(() => initialization.invalidate())
  core.status.changed.add(() => initialization.enforceAccess())

  // A reloaded page keeps its sender id, so comparing identities would not notice it. Both ways to
  // an encoder are therefore stopped here.
  const followPage = followMainPage(core, (id) => {
    initialization.invalidateSender(id)
    setup.cancel()
  })
  core.bridge.handle(encodingBridge.configureBroadcastOutput, (wanted) => {
    followPage()
    return setup.configure(wanted)
  })
  core.bridge.handle(encodingBridge.renewBroadcastVideo, () => setup.videoSettings(owner.sender().creatorId).renew())
  core.bridge.handle(encodingBridge.ensureBroadcastRuntime, (request) => {
    followPage()
    return initialization.ensure(identity(), request)
  })
  core.bridge.handle(encodingBridge.cancelBroadcastRuntimeInitialization, (request) =>
    initialization.cancel(identity(), request),
  )
  return setup
}
