/*
 * Builds the settings card that tells where clips are saved and takes the name and shortcut of
 * another streaming studio. The form sends both to the main process through `saveClipSettings`,
 * and `show` fills it with what is stored. The clip button and its status line are made elsewhere
 * and only placed here.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createCard,
  createChoiceField,
  createSettingsForm,
  createTextField,
  element,
} from '../../../base/page-tools/window/index.ts'
import type { ClipSettings, streamingSoftwareBridge } from '../bridge.ts'

/**
 * The value is what gets saved as the program, and the clip results later name the destination by
 * it.
 */
const programs = [
  { value: 'Meld Studio', label: 'Meld Studio' },
  { value: 'Streamlabs', label: 'Streamlabs' },
  { value: 'TikTok LIVE Studio', label: 'TikTok LIVE Studio' },
  { value: 'Streaming studio', label: 'Another streaming studio' },
]

export interface ClipCardOptions {
  bridge: Pick<BridgeOf<typeof streamingSoftwareBridge>, 'saveClipSettings'>
  /** Saves one now, and how that went. */
  clipButton: HTMLElement
  clipLine: HTMLElement
}

export interface ClipCard {
  readonly root: HTMLElement
  show(settings: ClipSettings): void
}

/** Where a clip goes, and the shortcut with which another streaming studio saves it. */
export function createClipCard({ bridge, clipButton, clipLine }: ClipCardOptions): ClipCard {
  // The keys must be those of `ClipSettings`, since the form reads and fills its settings by them.
  const fields = {
    program: createChoiceField('Streaming studio', programs),
    hotkey: createTextField('Its clip shortcut', { placeholder: 'Ctrl+Shift+F8', spellcheck: false }),
  }
  const form = createSettingsForm<ClipSettings>({
    fields,
    button: { label: 'Save clip setup' },
    texts: {
      saving: 'Saving clip setup…',
      saved: ({ program }) => `✓ Voice clipping is configured for ${program}.`,
      notSaved: 'Clip setup could not be saved.',
    },
    // The answer holds the shortcut as it was stored: `cmd+k` comes back as `Command+K`.
    save: (settings) => bridge.saveClipSettings(settings),
  })
  return {
    root: createCard(
      {
        id: 'clipSetupCard',
        title: 'Where clips are saved',
        help: 'One press saves the moment in all of these places at once.',
        aside: clipButton,
        findBy: 'save a clip, shortcut, hotkey, replay, highlight',
      },
      clipLine,
      element(
        'ul',
        { class: 'clipPlaces help' },
        element('li', { text: 'Twitch, while it is connected and you are live.' }),
        element('li', { text: 'OBS Studio, while its replay buffer runs: start it there before your stream.' }),
        element('li', { text: 'Any other streaming studio on this computer, by its own shortcut:' }),
      ),
      element('div', { class: 'fieldRow' }, fields.program.root, fields.hotkey.root),
      form.foot,
    ),
    show(settings) {
      // The choice can only show a listed program. An empty or unlisted name, such as '' before
      // the first setup, appears as `Meld Studio`, while the shortcut is shown as it is saved.
      const known = programs.some(({ value }) => value === settings.program)
      form.update({ creator: '', settings: { ...settings, program: known ? settings.program : programs[0]!.value } })
    },
  }
}
