import type { Core } from '../../../base/core/main/index.ts'
import { label, record, text } from '../../../base/core/normalize.ts'
import { type ClipAnswer, type ClipSettings, streamingSoftwareBridge } from '../bridge.ts'
import { normalizedClipHotkey } from '../clip-shortcut.ts'
import { ObsLink } from './obs-link.ts'
import { createUniversalClip, type UniversalClipOptions } from './universal-clip.ts'

const LONGEST_TITLE = 100
const LONGEST_PROGRAM = 80

export interface StreamingSoftware {
  readonly obs: ObsLink
  /** Saves the moment wherever the creator has set it up. Fails only when that is nowhere. */
  createUniversalClip(title?: string): Promise<ClipAnswer>
}

/** Switches scenes and saves clips in the programs that the creator streams with. */
export function startStreamingSoftware(
  core: Core,
  { reports, press }: Pick<UniversalClipOptions, 'reports' | 'press'>,
): StreamingSoftware {
  const { bridge, settings } = core
  const table = streamingSoftwareBridge
  const obs = new ObsLink(core)
  const clip = (title?: string) => createUniversalClip({ core, obs, reports, ...(press && { press }) }, title)

  bridge.handle(table.obsSettings, () => obs.connection)
  bridge.handle(table.saveObsSettings, (asked) => obs.save(asked))
  bridge.handle(table.testObs, async () => ({ version: await obs.version() }))
  bridge.handle(table.obsScenes, () => obs.scenes())
  bridge.handle(table.setObsScene, async (scene) => {
    const message = await obs.switchTo(scene)
    bridge.push(table.onObsScene, undefined)
    return { message }
  })

  const clipSettings = (): ClipSettings => {
    const { studioClipProgram: program = '', studioClipHotkey: hotkey = '' } = settings.saved ?? {}
    return { program, hotkey }
  }
  bridge.handle(table.clipSettings, clipSettings)
  bridge.handle(table.saveClipSettings, async (asked) => {
    const { program, hotkey } = record(asked)
    await settings.change({
      studioClipProgram: label(program, LONGEST_PROGRAM),
      studioClipHotkey: normalizedClipHotkey(text(hotkey, Infinity)),
    })
    return clipSettings()
  })
  bridge.handle(table.createClip, (title) =>
    clip(text(text(title, Infinity).replace(/\s+/g, ' ').trim(), LONGEST_TITLE)),
  )

  return { obs, createUniversalClip: clip }
}
