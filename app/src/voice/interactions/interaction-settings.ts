import { boundedNumber, flag, listed, record } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'

export const responseModes = ['autopilot', 'ask', 'speak', 'suggestions', 'off'] as const

/** What the assistant does with a viewer's question: posts its answer, waits for approval, and so on down to nothing. */
export type ResponseMode = (typeof responseModes)[number]

export const answerTopics = ['schedule', 'stream', 'goal', 'socials', 'commands', 'creator'] as const
export type AnswerTopic = (typeof answerTopics)[number]

/** How the assistant deals with viewers. One choice for this computer, whoever is connected. */
export interface InteractionSettings {
  supporterThanks: boolean
  /** Support that shows a smaller number isn't thanked for aloud. */
  minimumSupportValue: number
  /** What the selector for all platforms shows; `platformModes` decides. */
  questionMode: ResponseMode
  platformModes: Record<PlatformId, ResponseMode>
  /** What it may answer by itself. */
  allowedTopics: Record<AnswerTopic, boolean>
  /** Between two automatic answers on one platform. */
  answerCooldownSeconds: number
  /** Where it talks with viewers at all: welcomes, thanks, rewards read aloud, answers. */
  platforms: Record<PlatformId, boolean>
}

export const interactionSettingsKey = 'qiv-interaction-settings'
const USUAL_COOLDOWN = 12

/** The words of earlier releases. */
const formerModes = new Map<unknown, ResponseMode>([
  ['highlight', 'off'],
  ['read', 'speak'],
  ['suggest', 'ask'],
])

function each<Key extends string, Value>(keys: readonly Key[], value: (key: Key) => Value): Record<Key, Value> {
  return Object.fromEntries(keys.map((key) => [key, value(key)])) as Record<Key, Value>
}

export function normalizeInteractionSettings(value: unknown): InteractionSettings {
  const stored = record(value)
  const platformModes = record(stored.platformModes)
  const topics = record(stored.allowedTopics)
  const platforms = record(stored.platforms)
  const questionMode = listed(stored.questionMode, responseModes, formerModes.get(stored.questionMode) ?? 'ask')
  const unnamedMode = stored.platformModes === undefined ? questionMode : 'ask'
  const cooldown = Number(stored.answerCooldownSeconds) || USUAL_COOLDOWN
  return {
    supporterThanks: flag(stored.supporterThanks, true),
    minimumSupportValue: boundedNumber(Number(stored.minimumSupportValue), 0, 100_000, 0),
    questionMode,
    platformModes: each(supportedSourcePlatforms, (id) => listed(platformModes[id], responseModes, unnamedMode)),
    allowedTopics: each(answerTopics, (topic) => flag(topics[topic], true)),
    answerCooldownSeconds: boundedNumber(cooldown, 5, 120, USUAL_COOLDOWN),
    platforms: each(supportedSourcePlatforms, (id) => flag(platforms[id], true)),
  }
}

/** True also for what comes from elsewhere than the chat platforms, such as a shop. */
export function interactsOn({ platforms }: Pick<InteractionSettings, 'platforms'>, platform: string): boolean {
  return !isPlatform(platform) || platforms[platform]
}
