import { boundedNumber, flag, record, text } from '../../base/core/normalize.ts'

/** How viewers are greeted aloud. One choice for this computer. */
export interface WelcomeSettings {
  enabled: boolean
  /** TikTok tells of every viewer who arrives, whether they write or not. */
  tiktokArrivals: boolean
  firstChat: boolean
  /** One line for several viewers who came together. */
  groupBusy: boolean
  /** "{viewer}" stands for the name. */
  template: string
  minimumSeconds: number
  maximumPerMinute: number
}

export const welcomeSettingsKey = 'qiv-welcome-settings'
const LONGEST_TEMPLATE = 180
const usualTemplate = 'Welcome to the stream, {viewer}!'
/** More names in one sentence are hard to follow. */
export const MOST_IN_GROUP = 5

/** A form's empty field counts as no number. */
function numberOr(value: unknown, fallback: number): number {
  return Number(value) || fallback
}

export function normalizeWelcomeSettings(value: unknown): WelcomeSettings {
  const stored = record(value)
  return {
    enabled: flag(stored.enabled, true),
    tiktokArrivals: flag(stored.tiktokArrivals, false),
    firstChat: flag(stored.firstChat, true),
    groupBusy: flag(stored.groupBusy, true),
    template: welcomeTemplate(text(text(stored.template, Infinity).trim(), LONGEST_TEMPLATE)),
    minimumSeconds: boundedNumber(numberOr(stored.minimumSeconds, 4), 1, 60, 4),
    maximumPerMinute: boundedNumber(numberOr(stored.maximumPerMinute, 6), 1, 20, 6),
  }
}

export function welcomeTemplate(written: string): string {
  return written.trim() || usualTemplate
}

/** The line for one viewer. */
export function welcomeText(template: string, name: string): string {
  return template.includes('{viewer}') ? template.replaceAll('{viewer}', () => name) : `${template} ${name}`
}

export function groupWelcomeText(names: readonly string[]): string {
  return `Welcome to the stream, ${new Intl.ListFormat('en').format(names)}!`
}
