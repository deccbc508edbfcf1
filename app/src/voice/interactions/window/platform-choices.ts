import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  createField,
  createSelect,
  element,
  type SettingsField,
  setFlag,
  setValue,
} from '../../../base/page-tools/window/index.ts'
import { type AnswerTopic, answerTopics, type ResponseMode } from '../interaction-settings.ts'

const idOf = (prefix: string, platform: PlatformId) => `${prefix}${platformNames[platform].replace(/\W/g, '')}`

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
  const selects = supportedSourcePlatforms.map(
    (platform) => [platform, createSelect(modeNames, () => {}, { id: idOf('mode', platform) })] as const,
  )
  const fields = selects.map(([platform, select]) => createField(platformNames[platform], select))
  return {
    root: element('div', { class: 'fieldRow' }, ...fields),
    control: selects[0]![1],
    read: () =>
      Object.fromEntries(selects.map(([platform, { value }]) => [platform, value])) as Record<PlatformId, ResponseMode>,
    write(modes) {
      for (const [platform, select] of selects) setValue(select, modes[platform])
    },
    enable(enabled) {
      for (const [, select] of selects) setFlag(select, 'disabled', !enabled)
    },
    writeAll(mode) {
      for (const [platform, select] of selects) if (platform !== 'rumble') setValue(select, mode)
    },
  }
}

/** Any of several things, each on or off. */
function createSwitchesField<Key extends string>(
  legend: string,
  switches: readonly { key: Key; id: string; label: string }[],
): SettingsField<Record<Key, boolean>> {
  const boxes = switches.map(({ key, id, label }) => {
    const box = element('input', { type: 'checkbox', id })
    return { key, box, root: element('label', {}, box, element('span', { text: label })) }
  })
  return {
    root: element(
      'fieldset',
      { class: 'checksField' },
      element('legend', { text: legend }),
      element('div', { class: 'checks' }, ...boxes.map(({ root }) => root)),
    ),
    control: boxes[0]!.box,
    read: () => Object.fromEntries(boxes.map(({ key, box }) => [key, box.checked])) as Record<Key, boolean>,
    write(on) {
      for (const { key, box } of boxes) box.checked = on[key]
    },
    enable(enabled) {
      for (const { box } of boxes) setFlag(box, 'disabled', !enabled)
    },
  }
}

export const createPlatformsField = () =>
  createSwitchesField(
    'Talk with viewers on',
    supportedSourcePlatforms.map((key) => ({ key, id: idOf('interact', key), label: platformNames[key] })),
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
    answerTopics.map((key) => ({ key, id: `topic${key[0]!.toUpperCase()}${key.slice(1)}`, label: topicNames[key] })),
  )
