/*
 * Builds the card on which a creator gives each supported platform its own voice. The selects hold
 * a draft: changing one marks it as unsaved, and from then on redraws leave the selects alone
 * until the draft is saved or another creator takes over. The saved voices are read from the
 * shell's status, and the list of voices comes from the shared voice choice, so the selects are
 * filled again whenever that list loads.
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../core/platforms.ts'
import type { PlatformVoice } from '../../core/service-contract.ts'
import { createButton, createCard, createField, createStatusLine, element } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { activeAssignmentsText } from '../voice-texts.ts'
import { type VoiceChoice, voiceEntries } from './voice-choice.ts'
import type { VoicesBridge } from './voices-bridge.ts'

/** A voice of its own for each chat, so that the creator hears where a message comes from. */
export function createPlatformVoicesCard(shell: Shell, bridge: VoicesBridge, choice: VoiceChoice): HTMLElement {
  // True from the first change until a save succeeds or the creator changes. One flag covers all
  // the selects.
  let platformVoiceDraftDirty = false
  const platformVoiceStatus = createStatusLine('platformVoiceStatus')
  const savePlatformVoicesButton = createButton('Save platform voices', 'secondary', () => void save())
  const platformVoiceSelects = new Map(
    supportedSourcePlatforms.map((platform) => {
      const title = `${platformNames[platform]} voice assignment`
      const select = element('select', { title, 'aria-label': title })
      select.addEventListener('change', () => {
        platformVoiceDraftDirty = true
        describe()
      })
      return [platform, select]
    }),
  )

  const savedPlatformVoices = () => shell.status.current?.tavrinProfile.platformVoices ?? {}

  function describe(): void {
    const nameOf = (voiceId: string) => choice.voices.find(({ id }) => id === voiceId)?.name
    const sentence = platformVoiceDraftDirty
      ? 'Unsaved platform voice changes. Select Save platform voices when you are ready.'
      : activeAssignmentsText(savedPlatformVoices(), nameOf)
    platformVoiceStatus.say(sentence, platformVoiceDraftDirty ? 'waiting' : 'quiet')
  }

  function showSaved(platform: PlatformId, select: HTMLSelectElement): void {
    const saved = savedPlatformVoices()[platform]?.voiceName ?? ''
    // A select can't show a voice that it has no entry for, so a saved voice that isn't in the
    // list, or not yet, appears as the shared one.
    const offered = choice.voices.some(({ id }) => id === saved)
    select.value = offered ? saved : ''
  }

  function renderPlatformVoiceAssignments(): void {
    if (!platformVoiceDraftDirty) for (const [platform, select] of platformVoiceSelects) showSaved(platform, select)
    describe()
  }

  /** How it went is told only to the creator who saved. */
  async function save(): Promise<void> {
    const { creator } = shell.status
    // The creator may change while the save is under way; its outcome is then no news for the one
    // now shown.
    const isCurrent = () => shell.status.creator === creator
    // Platforms left on the shared voice are not sent at all: with a voice chosen for one platform
    // only, the bridge gets a single entry.
    const chosen = [...platformVoiceSelects].filter(([, select]) => select.value !== '')
    const voices = chosen.map(([platform, { value }]): [PlatformId, PlatformVoice] => [
      platform,
      { voiceName: value, voiceRate: 1, voicePitch: 1 },
    ])
    savePlatformVoicesButton.disabled = true
    platformVoiceStatus.say('Saving platform voices…')
    try {
      const status = await bridge.setPlatformVoices(Object.fromEntries(voices))
      if (!isCurrent()) return
      // Cleared before the snapshot is applied, so that a redraw shows the saved voices instead of
      // keeping the draft. The success sentence comes last because a redraw writes its own into
      // the same line.
      platformVoiceDraftDirty = false
      shell.status.applyStatusSnapshot(status)
      platformVoiceStatus.say('✓ Platform voice assignments saved to this creator profile.', 'good')
    } catch (error) {
      if (isCurrent()) platformVoiceStatus.say(friendlyBridgeError(error, 'Platform voices could not be saved.'), 'bad')
    } finally {
      // The button is shared by all creators, so it is freed even when the outcome is no longer
      // told.
      savePlatformVoicesButton.disabled = false
    }
  }

  choice.onLoad(() => {
    for (const select of platformVoiceSelects.values()) {
      // Replacing the entries loses the selection, so it is held and put back. A draft thus
      // outlives a reload of the list.
      const { value } = select
      select.replaceChildren(...voiceEntries(choice.voices, 'Use shared Tavrin voice'))
      select.value = value
    }
    renderPlatformVoiceAssignments()
  })

  let shown = ''
  shell.status.draw((_, { creatorChanged }) => {
    // What one creator began to choose is nothing to the next.
    if (creatorChanged) platformVoiceDraftDirty = false
    // The status is drawn for other reasons too. Comparing the assignments as text keeps such a
    // draw from overwriting the sentence that a save has just left.
    const now = JSON.stringify(savedPlatformVoices())
    if (now !== shown || creatorChanged) renderPlatformVoiceAssignments()
    shown = now
  })

  const fields = [...platformVoiceSelects].map(([platform, select]) => {
    const field = createField(platformNames[platform], select)
    if (platform === 'tiktok') field.dataset.needsTiktok = ''
    return field
  })
  return createCard(
    {
      title: 'A voice for each platform',
      help: 'You hear where a message comes from. Thanks and announcements always use the shared voice.',
    },
    element('div', { class: 'fieldRow' }, ...fields),
    element('div', { class: 'actions' }, savePlatformVoicesButton),
    platformVoiceStatus.root,
  )
}
