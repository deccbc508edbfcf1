/*
 * Builds the card for spoken welcomes and holds the settings currently in force. Stored settings
 * are normalized once at the start and drawn into the controls; edits stay in the controls until
 * the save button collects them, normalizes them again, writes them to storage and redraws. The
 * preview speaks the text as it stands in the field, without saving it. Whoever reads the settings
 * from the returned card sees the result of the latest save.
 */
import type { PageStorage } from '../../../core/page-storage.ts'
import type { Profile } from '../../../core/service-contract.ts'
import {
  createButton,
  createCard,
  createField,
  createStatusLine,
  createSwitch,
  element,
  type Properties,
} from '../../../page-tools/window/index.ts'
import {
  normalizeWelcomeSettings,
  type WelcomeSettings,
  welcomeSettingsKey,
  welcomeTemplate,
  welcomeText,
} from '../../welcome-settings.ts'

export interface WelcomeCardOptions {
  storage: PageStorage
  profile(): Partial<Profile> | undefined
  queueTavrinSpeech(text: string, profile: Partial<Profile>): void
}

export interface WelcomeCard {
  readonly root: HTMLElement
  readonly settings: WelcomeSettings
}

/**
 * Used for the preview while there is no profile to take voice settings from.
 */
const quietProfile = { voiceRate: 1, voicePitch: 1, chatCooldownSeconds: 0 }

/**
 * The bounds and the free step only guide the browser's own input handling; nothing here checks
 * validity, so what is kept is decided by the normalizing in the save.
 */
function createNumber(id: string, most: number): HTMLInputElement {
  return element('input', {
    id,
    type: 'number',
    min: '1',
    max: String(most),
    step: 'any',
  } satisfies Properties<'input'>)
}

/** Lets the creator choose who is greeted aloud, how, and how often. */
export function createWelcomeCard({ storage, profile, queueTavrinSpeech }: WelcomeCardOptions): WelcomeCard {
  let settings = normalizeWelcomeSettings(storage.read(welcomeSettingsKey))
  const line = createStatusLine('welcomeSettingsStatus')
  // The switches do nothing on their own when flipped, because their state is read together on
  // saving.
  const nothing = () => {}
  const enabled = createSwitch('Welcome viewers aloud', nothing)
  const firstChat = createSwitch('When they write for the first time', nothing)
  const tiktokArrivals = createSwitch('When they arrive on TikTok', nothing, 'TikTok tells of everybody who comes in.')
  const groupBusy = createSwitch('Greet several at once when it’s busy', nothing)
  const template = element('input', { id: 'welcomeTemplate', type: 'text', maxLength: 180 })
  const minimumSeconds = createNumber('welcomeMinimumSeconds', 60)
  const maximumPerMinute = createNumber('welcomeMaximumPerMinute', 20)
  enabled.input.id = 'welcomeEnabled'
  firstChat.input.id = 'welcomeFirstChat'
  tiktokArrivals.input.id = 'welcomeTikTokArrivals'
  tiktokArrivals.root.dataset.needsTiktok = ''
  groupBusy.input.id = 'welcomeGroupBusy'

  function renderWelcomeSettings(): void {
    enabled.input.checked = settings.enabled
    firstChat.input.checked = settings.firstChat
    tiktokArrivals.input.checked = settings.tiktokArrivals
    groupBusy.input.checked = settings.groupBusy
    template.value = settings.template
    minimumSeconds.value = String(settings.minimumSeconds)
    maximumPerMinute.value = String(settings.maximumPerMinute)
  }

  function save(): void {
    // The number fields hand over strings, and the normalizer turns the whole set into settings,
    // just as it does for what was read from storage.
    settings = normalizeWelcomeSettings({
      enabled: enabled.input.checked,
      firstChat: firstChat.input.checked,
      tiktokArrivals: tiktokArrivals.input.checked,
      groupBusy: groupBusy.input.checked,
      template: template.value,
      minimumSeconds: minimumSeconds.value,
      maximumPerMinute: maximumPerMinute.value,
    })
    // The new settings are already in force at this point, so a failed write costs only their
    // survival beyond this window.
    const saved = storage.write(welcomeSettingsKey, settings)
    // Redraws from the normalized result, so the controls show what is really in force rather than
    // what was typed.
    renderWelcomeSettings()
    if (saved) line.say('Welcome settings saved privately on this computer.', 'good')
    else line.say('These settings hold until the window closes; they could not be saved on this computer.', 'bad')
  }

  function preview(): void {
    // Reads the field instead of the saved settings, so a new wording can be heard before it is
    // kept.
    queueTavrinSpeech(welcomeText(welcomeTemplate(template.value), 'Sample Viewer'), profile() ?? quietProfile)
    line.say('Playing the welcome preview.')
  }

  renderWelcomeSettings()
  return {
    root: createCard(
      { id: 'welcomeCard', title: 'Welcomes', help: 'Your Tavrin greets each viewer once a stream, by name.' },
      enabled.root,
      firstChat.root,
      tiktokArrivals.root,
      groupBusy.root,
      createField('What it says', template, '{viewer} stands for the name.'),
      element(
        'div',
        { class: 'fieldRow' },
        createField('Seconds between welcomes', minimumSeconds),
        createField('Most welcomes a minute', maximumPerMinute),
      ),
      element(
        'div',
        { class: 'actions' },
        createButton('Save welcomes', 'primary', save),
        createButton('Preview', 'secondary', preview),
      ),
      line.root,
    ),
    // A getter, because each save replaces the settings object; a plain property would keep
    // handing out the one from the start.
    get settings() {
      return settings
    },
  }
}
