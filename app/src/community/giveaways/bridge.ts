import { push, request } from '../../base/core/bridge-table.ts'
import type { GiveawayServiceState } from '../../base/core/service-contract.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import type { GiveawayRevealStyle } from './giveaway-reveal.ts'

export interface GiveawayStart {
  prizeName?: string
  keyword?: string
  maximumWins?: number
  claimSeconds?: number
  spinDurationSeconds?: number
}

export interface GiveawayQuickState extends Partial<GiveawayServiceState> {
  /** How the last announcement in the live chats went. */
  chatStatus: string
  /** Viewers can enter, and the stream doesn't show it. */
  hidden?: boolean
}

/** Sent when viewers can enter, from wherever the giveaway was opened on this computer. */
export interface GiveawayOpened {
  /** As it was asked for. */
  prizeName: string
}

/** Sent when the stream has seen who won. */
export interface GiveawayWinnerNotice {
  winner: string
  prizeName: string
  claimSeconds: number
  /** The win counts without a claim. */
  claimless: boolean
  /** Only false says that a claimless winner was drawn by another reveal. */
  soleSurvivor?: boolean
  drawId?: number
  /** Who it is; earlier versions only saved the name. */
  viewer?: Viewer
}

/** What became of a claim. */
export interface GiveawayAnnouncement {
  message: string
  /** Written, but not said aloud. */
  quiet?: boolean
}

export const giveawaysBridge = {
  startGiveaway: request<[giveaway: GiveawayStart], { message: string }>('giveaway:start'),
  giveawayQuickState: request<[], GiveawayQuickState>('giveaway:quick-state'),
  spinGiveaway: request<[], { winner: string; entrantCount: number }>('giveaway:spin'),
  hideGiveaway: request<[], { hiddenThrough: number }>('giveaway:hide'),
  showGiveaway: request<[], void>('giveaway:show'),
  giveawayReveal: request<[creatorId: string], GiveawayRevealStyle>('giveaway-reveal:get'),
  saveGiveawayReveal: request<[creatorId: string, style: GiveawayRevealStyle], { style: GiveawayRevealStyle }>(
    'giveaway-reveal:save',
  ),
  onGiveawayOpened: push<GiveawayOpened>('giveaway:opened'),
  onGiveawayWinner: push<GiveawayWinnerNotice>('giveaway:winner'),
  onGiveawayAnnouncement: push<GiveawayAnnouncement>('giveaway:announcement'),
}
