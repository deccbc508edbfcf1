/*
 * Builds the card that edits the interaction settings: one field for each setting, bound into a
 * form that saves through `Interactions`. The general question mode is a shortcut that overwrites
 * platform selectors when the creator changes it, and what those selectors show is what decides
 * afterwards. Saving puts the settings in force, notes it in the log and hands the normalized
 * result back to the form.
 */
import {
  createButton,
  createCard,
  createChoiceField,
  createNumberField,
  createSettingsForm,
  createToggleField,
  element,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { InteractionSettings, ResponseMode } from '../interaction-settings.ts'
import type { Interactions } from './interactions.ts'
import { createPlatformModesField, createPlatformsField, createTopicsField, modeNames } from './platform-choices.ts'

/**
 * The record type demands a sentence for each mode, so a new `ResponseMode` doesn't compile until
 * it is explained here.
 */
const modeHelp: Readonly<Record<ResponseMode, string>> = {
  autopilot:
    'Routine questions post automatically. Personal, risky, uncertain, or promotional answers always wait for you.',
  ask: 'Every answer is prepared for your approval before posting.',
  speak: 'Answers are spoken on stream but never posted into chat.',
  suggestions: 'Draft answers appear quietly for you to review.',
  off: 'Questions remain visible in chat, but no answers are prepared.',
}

/** Lets the creator choose what the assistant does with viewers. */
export function createInteractionCard(interactions: Interactions, preview: () => void): HTMLElement {
  const modes = createPlatformModesField()
  // The number limits repeat those of `normalizeInteractionSettings`. Widening one only here would
  // accept a value that saving then cuts back, such as 200 seconds becoming 120.
  const fields = {
    supporterThanks: createToggleField('Thank supporters aloud', {
      id: 'supporterThanks',
      help: 'Follows and raids are greeted on each platform that is ticked below.',
    }),
    minimumSupportValue: createNumberField('Thanks from this number on', {
      id: 'minimumSupportValue',
      least: 0,
      most: 100_000,
      lenient: true,
      help: 'Whatever the alert shows: bits, coins, dollars.',
    }),
    questionMode: createChoiceField('Viewers’ questions', modeNames, { id: 'questionInteractionMode' }),
    platformModes: modes,
    allowedTopics: createTopicsField(),
    answerCooldownSeconds: createNumberField('Seconds between two automatic answers', {
      id: 'answerCooldownSeconds',
      least: 5,
      most: 120,
      lenient: true,
    }),
    platforms: createPlatformsField(),
  }
  const help = element('p', { id: 'questionModeHelp', class: 'help' })
  // Choosing “Speak only” puts that mode into each platform selector whose chat can be written to.
  // A single platform can still be set differently before saving.
  fields.questionMode.control.addEventListener('change', () => modes.writeAll(fields.questionMode.read()))
  const form = createSettingsForm<InteractionSettings>({
    fields,
    button: { label: 'Save', kind: 'primary', id: 'saveInteractionSettings' },
    actions: [createButton('Preview a thank-you', 'secondary', preview)],
    texts: {
      saved: 'Autopilot preferences saved privately on this computer.',
      notSaved: 'These preferences could not be saved.',
    },
    adapt: ({ questionMode }) => setText(help, modeHelp[questionMode]),
    async save(chosen) {
      // The settings are in force before they are written, so false means that they work now but
      // weren't kept for the next start. Throwing tells the form so, and skips the log entry
      // below, which would claim the opposite.
      const kept = interactions.save(chosen)
      if (!kept)
        throw new Error('These settings hold until the window closes; they could not be saved on this computer.')
      interactions.record('Settings', 'Autopilot preferences saved privately on this computer.')
      // These are the normalized settings, which can differ from `chosen` where a value was out of
      // range.
      return interactions.settings
    },
  })
  form.update({ creator: '', settings: interactions.settings })
  return createCard(
    {
      id: 'interactionCard',
      title: 'Answers and thanks',
      help: 'What your Tavrin does with viewers by itself.',
      findBy: 'autopilot, questions, supporter thanks, answers, silence, quiet, follows',
    },
    fields.questionMode.root,
    help,
    modes.root,
    fields.allowedTopics.root,
    fields.supporterThanks.root,
    element('div', { class: 'fieldRow' }, fields.minimumSupportValue.root, fields.answerCooldownSeconds.root),
    fields.platforms.root,
    form.foot,
  )
}
