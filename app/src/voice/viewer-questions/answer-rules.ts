import type { PlatformId } from '../../base/core/platforms.ts'
import type { HelpAnswer } from '../../base/core/service-contract.ts'
import { normalizedQuestion } from '../../chat/chat-rules/normalized-question.ts'
import { type AnswerTopic, answerTopics, type InteractionSettings } from '../interactions/interaction-settings.ts'

/** Each stands as a whole, between characters that no English word holds. */
function anyOf(words: string): RegExp {
  const phrases = words.split(',').map((phrase) => phrase.trim().replace(/['’]/g, "['’]"))
  return new RegExp(`(?<![a-z0-9_])(?:${phrases.join('|')})(?![a-z0-9_])`)
}

const sensitive = anyOf(
  `address, phone, email, password, login, private, personal, medical, medicine, legal, lawyer, financial, money, bank,
  credit card, religion, sexual, nsfw, self harm, threat, hate, ban, timeout, moderate, giveaway, contest, prize, sponsor,
  promotion, discount, buy, donate, payment, promise, guarantee, official statement`,
)
const sensitiveBeginnings = /(?<![a-z0-9_])(?:diagnos|politic|suicid)/
const webAddress = /https?:\/\/|www\./
const uncertain = anyOf(
  `i do not know, i don't know, not sure, cannot confirm, can't confirm, creator should answer, ask the creator,
  not been taught, do not have enough`,
)

const spoken = (words: string) => words.toLowerCase().replace(/\s+/g, ' ')

/** Whether these words only say that nobody knows. "I'm not sure, but mostly at eight" says more. */
export function isNoAnswer({ answered, response }: Pick<HelpAnswer, 'answered' | 'response'>): boolean {
  const parts = spoken(response).split(/[.!?,;:–—]|\bbut\b/)
  return answered !== true && parts.every((part) => !part.trim() || uncertain.test(part))
}

/** Whether question or answer touch what only the creator should speak of, or the answer doubts itself. */
export function autonomousAnswerNeedsApproval(question: string, answer = ''): boolean {
  const words = spoken(`${question} ${answer}`)
  return [sensitive, sensitiveBeginnings, webAddress, uncertain].some((sign) => sign.test(words))
}

const topicWords: Readonly<Record<AnswerTopic, RegExp>> = {
  schedule: anyOf('when, schedule, next stream, stream again, what time, day do you stream, days do you stream'),
  stream: anyOf("what game, playing, stream title, category, doing today, today s stream, today's stream"),
  goal: anyOf('goal, target, how close, progress'),
  socials: anyOf('social, twitter, x, facebook, instagram, youtube, tiktok, discord, link'),
  commands: anyOf('command, commands, how do i, what can i'),
  creator: anyOf('who are you, your name, creator, streamer, tavrin, cause, charity, about you'),
}

/** What a routine question is about; the first topic whose words it holds. */
export function autonomousQuestionTopic(question: string): AnswerTopic | undefined {
  const words = spoken(question)
  return answerTopics.find((topic) => topicWords[topic].test(words))
}

/** A question with the answer that was prepared for it. */
export interface PreparedAnswer {
  platform: PlatformId
  question: string
  answer: string
  /** It was approved before, or the service stands behind it. */
  verified: boolean
  /** The creator approved it on an earlier evening, and not since. */
  isOld?: boolean
}

/** What was answered by itself during this stream. */
export class AnswerMemory {
  readonly #answered = new Set<string>()
  readonly #lastAt = new Map<PlatformId, number>()

  remember({ platform, question }: PreparedAnswer, now: number): void {
    this.#answered.add(`${platform}:${normalizedQuestion(question)}`)
    this.#lastAt.set(platform, now)
  }

  has({ platform, question }: PreparedAnswer): boolean {
    return this.#answered.has(`${platform}:${normalizedQuestion(question)}`)
  }

  lastAt(platform: PlatformId): number {
    return this.#lastAt.get(platform) ?? Number.NEGATIVE_INFINITY
  }

  forget(): void {
    this.#answered.clear()
    this.#lastAt.clear()
  }
}

/** It would be posted in the creator's name, with their rights. */
const chatCommand = /^\s*[/!.\\]/

/** Why an answer must wait for the creator, in a few words; empty when it may go out by itself. */
export function automaticAnswerBlockReason(
  prepared: PreparedAnswer,
  settings: Pick<InteractionSettings, 'allowedTopics' | 'answerCooldownSeconds'>,
  memory: AnswerMemory,
  now: number,
): string {
  const { platform, question, answer, verified, isOld } = prepared
  if (!verified) return 'a verified public answer is not available'
  if (isOld) return 'you approved it on an earlier evening'
  if (chatCommand.test(answer)) return 'chat would read it as a command'
  if (autonomousAnswerNeedsApproval(question, answer)) return 'sensitive or uncertain wording'
  const topic = autonomousQuestionTopic(question)
  if (!topic) return 'question is outside the routine topics'
  if (!settings.allowedTopics[topic]) return `${topic} answers are disabled`
  if (memory.has(prepared)) return 'this question was already answered this stream'
  const seconds = Math.ceil((memory.lastAt(platform) + settings.answerCooldownSeconds * 1000 - now) / 1000)
  return seconds > 0 ? `waiting ${seconds} more seconds for the answer cooldown` : ''
}
