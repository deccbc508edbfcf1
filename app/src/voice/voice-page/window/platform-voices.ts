/*
 * Builds the card where each chat can get a voice of its own. The selects are filled from the
 * shared voice choice, their values come from the creator's saved profile, and saving sends the
 * assignments of all platforms together. An empty field means the shared voice. The status and the
 * list of voices arrive independently, so both lead to the same update of the form.
 */
import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import { createCard, createOfferedField, createSettingsForm, element } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OfferedVoice } from '../../voices/natural-voice-catalog.ts'
import { isNaturalVoice } from '../../voices/natural-voice-choice.ts'
import { activeAssignmentsText } from '../../voices/voice-texts.ts'
import { type VoiceChoice, voiceEntries } from './voice-choice.ts'
import type { VoicesBridge } from './voices-bridge.ts'

/**
 * Object.fromEntries forgets which keys it was given; the cast holds because the entries are made
 * from the supported platforms.
 */
function forEachPlatform<Value>(make: (platform: PlatformId) => Value): Record<PlatformId, Value> {
  const entries = supportedSourcePlatforms.map((platform) => [platform, make(platform)])
  return Object.fromEntries(entries) as Record<PlatformId, Value>
}

/** A voice of its own for each chat, so that the creator hears where a message comes from. */
export function createPlatformVoicesCard(
  { status }: Pick<Shell, 'status'>,
  bridge: VoicesBridge,
  choice: VoiceChoice,
): HTMLElement {
  const fields = forEachPlatform((platform) => {
    const field = createOfferedField(platformNames[platform])
    const title = `${platformNames[platform]} voice assignment`
    Object.assign(field.control, { title, ariaLabel: title })
    return field
  })
  fields.tiktok.root.dataset.needsTiktok = ''
  // Read from the status at each call, so saving and drawing don't work with a profile from when
  // the card was built.
  const savedPlatformVoices = () => status.current?.tavrinProfile.platformVoices ?? {}
  const savedVoice = (platform: PlatformId) => savedPlatformVoices()[platform]?.voiceName ?? ''
  const nameOf = (voiceId: string) => choice.voices.find(({ id }) => id === voiceId)?.name

  const form = createSettingsForm<Record<PlatformId, string>>({
    fields,
    button: { label: 'Save platform voices' },
    statusId: 'platformVoiceStatus',
    texts: {
      unpaired: 'Connect this computer before saving platform voices.',
      saving: 'Saving platform voices…',
      saved: '✓ Platform voice assignments saved to this creator profile.',
      notSaved: 'Platform voices could not be saved.',
      unsaved: 'Unsaved platform voice changes. Select Save platform voices when you are ready.',
      standing: () => activeAssignmentsText(savedPlatformVoices(), nameOf),
    },
    async save(voices, creator) {
      const assignments = supportedSourcePlatforms.flatMap((platform) => {
        // The form shows a voice that isn't natural as empty, so an empty field would silently
        // erase it. With "Old Voice" saved and the field untouched, "Old Voice" is sent again.
        // With a natural voice saved and the field emptied, nothing is sent for that platform, and
        // the shared voice takes over.
        const older = isNaturalVoice(savedVoice(platform)) ? '' : savedVoice(platform)
        const voiceName = voices[platform] || older
        return voiceName ? [[platform, { voiceName, voiceRate: 1, voicePitch: 1 }]] : []
      })
      const snapshot = await bridge.setPlatformVoices(Object.fromEntries(assignments))
      // Another creator may have connected during the request, and this answer must not be drawn
      // over theirs.
      if (creator === status.creator) status.applyStatusSnapshot(snapshot)
    },
  })

  function update(): void {
    form.update({
      creator: status.creator,
      connected: status.connected,
      // In place of an earlier release's voice the shared one speaks.
      settings: forEachPlatform((platform) => (isNaturalVoice(savedVoice(platform)) ? savedVoice(platform) : '')),
    })
  }

  let offered: readonly OfferedVoice[] | undefined
  // The choice also tells of a newly shown voice. Comparing the list itself skips those calls, so
  // the options are rebuilt when a new list has been loaded and not at each selection.
  choice.changed.add(() => {
    if (offered === choice.voices) return
    offered = choice.voices
    for (const field of Object.values(fields))
      field.offer(voiceEntries(offered, 'Use shared Tavrin voice'), 'Saved voice')
    // The new options have to be in place before the saved values are set on them.
    update()
  })
  status.draw(update)

  return createCard(
    {
      title: 'A voice for each platform',
      help: 'You hear where a message comes from. Thanks and announcements always use the shared voice.',
    },
    element('div', { class: 'fieldRow' }, ...Object.values(fields).map(({ root }) => root)),
    form.foot,
  )
}
