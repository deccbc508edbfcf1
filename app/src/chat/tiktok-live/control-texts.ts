/*
 * Turns the outcome of a TikTok action into a sentence for the creator: a refusal code picks its
 * own text, and a missing code gives the unconfirmed one.
 */
import type { DirectTikTokControlResult, TikTokRefusal } from './bridge.ts'

export const LONGEST_TIKTOK_LINE = 200

/**
 * The record type demands a text for each refusal, so a new code doesn't compile without one.
 */
const refusals: Record<TikTokRefusal, string> = {
  'sign-in': 'Sign in to TikTok in the TikTok window, then try again.',
  permission:
    'Your TikTok account can’t do that here, or TikTok changed its page. Use TikTok’s own controls for this LIVE.',
  blocked: 'This message was blocked by your chat safety settings on TikTok.',
  invalid: 'Write 1–200 characters for TikTok.',
  rejected: 'TikTok did not accept this action.',
}

const UNCONFIRMED = 'TikTok didn’t confirm this. Check TikTok before you repeat it.'

/** Why something wasn't done on TikTok. Without a reason nobody knows whether it was. */
export function directTikTokControlDetail({ code }: Pick<DirectTikTokControlResult, 'code'>): string {
  return (code && refusals[code]) ?? UNCONFIRMED
}
