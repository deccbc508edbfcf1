/*
 * Builds the card for spoken welcomes and holds the settings in force. They are read from storage
 * once, at creation, and replaced on each save; both ways lead through `normalizeWelcomeSettings`,
 * so readers of `settings` get the normalized form. The preview speaks the template from the field
 * without saving it.
 */
import type { PageStorage } from '../../../../base/core/page-storage.ts'
import type { Profile } from '../../../../base/core/service-contract.ts'
import {
  createButton,
  createCard,
  createNumberField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
} from '../../../../base/page-tools/window/index.ts'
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
  /**
   * Replaced by another object on saving, so read it anew each time instead of keeping it.
   */
  readonly settings: WelcomeSettings
}

/**
 * Stands in wherever no profile is at hand, for the preview here and for replies in the chat: rate
 * and pitch of 1, and no cooldown.
 */
export const quietProfile = { voiceRate: 1, voicePitch: 1, chatCooldownSeconds: 0 }

/** Lets the creator choose who is greeted aloud, how, and how often. */
export function createWelcomeCard({ storage, profile, queueTavrinSpeech }: WelcomeCardOptions): WelcomeCard {
  let settings = normalizeWelcomeSettings(storage.read(welcomeSettingsKey))
  const fields = {
    enabled: createToggleField('Welcome viewers aloud', { id: 'welcomeEnabled' }),
    firstChat: createToggleField('When they write for the first time', { id: 'welcomeFirstChat' }),
    tiktokArrivals: createToggleField('When they arrive on TikTok', {
      id: 'welcomeTikTokArrivals',
      help: 'TikTok tells of everybody who comes in.',
    }),
    groupBusy: createToggleField('Greet several at once when it’s busy', { id: 'welcomeGroupBusy' }),
    template: createTextField('What it says', {
      id: 'welcomeTemplate',
      maxLength: 180,
      help: '{viewer} stands for the name.',
    }),
    minimumSeconds: createNumberField('Seconds between welcomes', {
      id: 'welcomeMinimumSeconds',
      least: 1,
      most: 60,
      step: 'any',
      lenient: true,
    }),
    maximumPerMinute: createNumberField('Most welcomes a minute', {
      id: 'welcomeMaximumPerMinute',
      least: 1,
      most: 20,
      step: 'any',
      lenient: true,
    }),
  }
  // Becomes the attribute `data-needs-tiktok` on the field's root element.
  fields.tiktokArrivals.root.dataset.needsTiktok = ''
  const form = createSettingsForm<WelcomeSettings>({
    fields,
    button: { label: 'Save welcomes', kind: 'primary' },
    actions: [createButton('Preview', 'secondary', preview)],
    statusId: 'welcomeSettingsStatus',
    texts: {
      saved: 'Welcome settings saved privately on this computer.',
      notSaved: 'Welcome settings could not be saved.',
    },
    async save(chosen) {
      // Set before writing, so the choice is in force even if storage refuses it. The error then
      // tells the creator that it lasts only until the window closes.
      settings = normalizeWelcomeSettings(chosen)
      // Hands the normalized settings back to the form, which may differ from what was entered.
      if (storage.write(welcomeSettingsKey, settings)) return settings
      throw new Error('These settings hold until the window closes; they could not be saved on this computer.')
    },
  })

  function preview(): void {
    // Takes what stands in the field now, so a wording can be heard before it is saved.
    const template = welcomeTemplate(fields.template.read())
    queueTavrinSpeech(welcomeText(template, 'Sample Viewer'), profile() ?? quietProfile)
    form.say('Playing the welcome preview.')
  }

  // These settings are stored under one key for the whole computer, so the creator is left empty.
  // This call also fills the fields for the first time.
  form.update({ creator: '', settings })
  return {
    root: createCard(
      { id: 'welcomeCard', title: 'Welcomes', help: 'Your Tavrin greets each viewer once a stream, by name.' },
      fields.enabled.root,
      fields.firstChat.root,
      fields.tiktokArrivals.root,
      fields.groupBusy.root,
      fields.template.root,
      element('div', { class: 'fieldRow' }, fields.minimumSeconds.root, fields.maximumPerMinute.root),
      form.foot,
    ),
    // A getter, because `settings` is reassigned on each save; a plain property would keep the
    // object from the start.
    get settings() {
      return settings
    },
  }
}
