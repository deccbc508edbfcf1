import type { BridgeStatus } from '../../base/core/status.ts'
import { platformsReady } from '../../chat/chat-readers/chat-platforms.ts'
import { hasAlertSource, type SetupRecord } from '../first-setup/setup-record.ts'
import type { SetupNeed } from './home-overview.ts'

export interface PreflightCheck extends SetupNeed {
  ready: boolean
  /** A stream can do without it. */
  optional: boolean
}

/** Some chats open with the stream, which comes after this check. */
const readable = ['ready', 'ready_when_live']

/**
 * Platforms that can tell whether the creator is live, and whose chat can be read where it is wanted. This computer reads
 * TikTok itself.
 */
export function usableStreamingPlatforms(status: BridgeStatus): number {
  const { platformHealth, tavrinProfile } = status
  const readsChat = tavrinProfile?.chatReaderEnabled !== false
  return platformsReady(status).filter((platform) => {
    if (platform === 'tiktok') return true
    const { liveDetection, chat = '' } = platformHealth[platform] ?? {}
    return liveDetection === 'ready' && (!readsChat || readable.includes(chat))
  }).length
}

/** What a stream needs, as the last snapshot tells it. Nothing is started, asked or posted. */
export function preflightChecks(status: BridgeStatus, setup: Pick<SetupRecord, 'done'>): PreflightCheck[] {
  const { paired, serverOnline } = status
  const check = (label: string, ready: boolean, action: string, route: string, optional = false) => ({
    label,
    ready,
    action,
    route,
    optional,
  })
  return [
    check('QIV account and computer are connected', paired, 'Connect this computer', 'connections'),
    check('QIV service is online', serverOnline, 'Review connection status', 'connections'),
    check(
      'At least one platform has the permissions needed for your selected features',
      serverOnline && usableStreamingPlatforms(status) > 0,
      'Review platforms',
      'connections',
    ),
    check('Tavrin voice is selected', status.desktopVoiceName !== '', 'Choose a voice', 'tavrin-voice'),
    check(
      'Microphone test (for voice input only)',
      setup.done('microphoneReady'),
      'Open microphone options',
      'tavrin-voice',
      true,
    ),
    check(
      'Discord live notifications are configured',
      status.discordConfigured,
      'Set up announcements',
      'sharing',
      true,
    ),
    check(
      'Stream alert browser source is configured',
      hasAlertSource(status, setup),
      'Edit alerts',
      'alert-studio',
      true,
    ),
  ]
}

export function preflightSummary(checks: readonly PreflightCheck[]): string {
  const missing = checks.filter(({ ready, optional }) => !ready && !optional).length
  if (missing === 0) return 'Your essential Tavrin setup is ready. Start your broadcast in your streaming software.'
  return `${missing} required ${missing === 1 ? 'check needs' : 'checks need'} attention.`
}
