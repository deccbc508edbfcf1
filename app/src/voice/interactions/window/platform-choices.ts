/*
 * Builds fields that consist of several controls but that a form can treat as one: a mode selector
 * for each supported platform, and groups of switches for platforms and topics. Each reads and
 * writes a whole record, so the values already have the shape that `InteractionSettings` asks for.
 * The switch groups share one adapter between a list of ticked keys and a record of booleans.
 */
import { capitalized } from '../../../base/core/capitalized.ts'
import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  createChecksField,
  createChoiceField,
  element,
  type SettingsField,
} from '../../../base/page-tools/window/index.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'
import { type AnswerTopic, answerTopics, type ResponseMode } from '../interaction-settings.ts'

/**
 * The id follows the displayed name without spaces and punctuation: “A.B Live” with the prefix
 * `mode` would give `modeABLive`. Renaming a platform therefore changes its ids.
 */
const idOf = (prefix: string, platform: PlatformId) => `${prefix}${platformNames[platform].replace(/\W/g, '')}`

/**
 * A list isn't checked for completeness as a record is: a mode that is missing here still
 * compiles, but nobody can choose it.
 */
export const modeNames: readonly { value: ResponseMode; label: string }[] = [
  { value: 'autopilot', label: 'Autopilot' },
  { value: 'ask', label: 'Ask me first' },
  { value: 'speak', label: 'Speak only' },
  { value: 'suggestions', label: 'Quiet drafts' },
  { value: 'off', label: 'Off' },
]

export interface PlatformModesField extends SettingsField<Record<PlatformId, ResponseMode>> {
  /** Chooses one mode for every chat that can be written to. */
  writeAll(mode: ResponseMode): void
}

/** How each platform's questions are handled. */
export function createPlatformModesField(): PlatformModesField {
  const fields = supportedSourcePlatforms.map((platform) => {
    const field = createChoiceField(platformNames[platform], modeNames, { id: idOf('mode', platform) })
    return { platform, field }
  })
  // A settings field has a single control, so the first platform's selector stands for them all.
  // This relies on `supportedSourcePlatforms` not being empty.
  return {
    root: element('div', { class: 'fieldRow' }, ...fields.map(({ field }) => field.root)),
    control: fields[0]!.field.control,
    read: () =>
      Object.fromEntries(fields.map(({ platform, field }) => [platform, field.read()])) as Record<
        PlatformId,
        ResponseMode
      >,
    write(modes) {
      for (const { platform, field } of fields) field.write(modes[platform])
    },
    enable(enabled) {
      for (const { field } of fields) field.enable(enabled)
    },
    // Platforms that `canWriteTo` refuses keep their mode. Only the selectors change here; nothing
    // is in force until the form is saved.
    writeAll(mode) {
      for (const { platform, field } of fields) if (canWriteTo(platform)) field.write(mode)
    },
  }
}

/** Any of several things, each on or off. */
function createSwitchesField<Key extends string>(
  legend: string,
  switches: readonly { value: Key; id: string; label: string }[],
): SettingsField<Record<Key, boolean>> {
  const checks = createChecksField(legend)
  checks.offer(switches)
  const keys = switches.map(({ value }) => value)
  return {
    root: checks.root,
    control: checks.control,
    enable: checks.enable,
    read() {
      const on = checks.read()
      // An unticked key has to appear as false. `normalizeInteractionSettings` takes a missing
      // switch for true, so leaving it out would turn it on again.
      return Object.fromEntries(keys.map((key) => [key, on.includes(key)])) as Record<Key, boolean>
    },
    // `{ goal: true, creator: false }` ticks `goal` alone.
    write: (on) => checks.write(keys.filter((key) => on[key])),
  }
}

export const createPlatformsField = () =>
  createSwitchesField(
    'Talk with viewers on',
    supportedSourcePlatforms.map((value) => ({ value, id: idOf('interact', value), label: platformNames[value] })),
  )

const topicNames: Readonly<Record<AnswerTopic, string>> = {
  schedule: 'Your schedule',
  stream: 'Today’s stream',
  goal: 'Your goals',
  socials: 'Your other channels',
  commands: 'Commands',
  creator: 'You and your Tavrin',
}

export const createTopicsField = () =>
  createSwitchesField(
    'Autopilot may answer about',
    answerTopics.map((value) => ({
      value,
      id: `topic${capitalized(value)}`,
      label: topicNames[value],
    })),
  )
