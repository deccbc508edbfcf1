/*
 * Holds the words under which a creator finds each feature switch: a name, and what the stream or
 * its viewers lose once it is off. The table is a Record over ModuleId, so a feature added to that
 * type doesn't compile until it has both texts here, and a key outside the type is refused as
 * well.
 */
import type { ModuleId } from '../core/service-contract.ts'

/**
 * Readonly on the table keeps entries from being replaced, but not the texts within an entry from
 * being assigned.
 */
export interface ModuleName {
  /**
   * Differs from the id: queue reads "Game queue" and banner "Scene banner", so look features up
   * by id.
   */
  label: string
  /** What stops when the feature is switched off. */
  help: string
}

/** The features that a creator switches on and off, as they read them. */
export const widgetModuleLabels: Readonly<Record<ModuleId, ModuleName>> = {
  chat: { label: 'Live chat', help: 'Your stream stops showing chat.' },
  alerts: { label: 'Alerts', help: 'Follows, subscriptions and gifts stop appearing on stream.' },
  rewards: { label: 'Rewards', help: 'Viewers can no longer redeem rewards.' },
  giveaways: { label: 'Giveaways', help: 'Viewers can no longer enter a giveaway.' },
  poll: { label: 'Polls', help: 'A poll that runs ends, and its box leaves the stream.' },
  queue: { label: 'Game queue', help: 'Viewers can no longer join the queue.' },
  subathon: { label: 'Subathon timer', help: 'The timer pauses and leaves the stream.' },
  sponsors: { label: 'Sponsors', help: 'Sponsor banners leave the stream.' },
  countdown: { label: 'Countdown', help: 'The countdown leaves the stream.' },
  banner: { label: 'Scene banner', help: 'The banner leaves the stream.' },
  goal: { label: 'Community goal', help: 'Goals leave the stream.' },
  charity: { label: 'Charity', help: 'The campaign and its donors leave the stream.' },
  supporters: { label: 'Recent supporters', help: 'The list of supporters leaves the stream.' },
  credit: { label: 'Powered by QIV badge', help: 'The badge leaves the stream.' },
  credits: { label: 'Ending credits', help: 'Credits can no longer be played.' },
  tavrins: { label: 'Viewer Tavrins', help: 'The crowd of viewers leaves the stream.' },
  pointgames: { label: 'Pegfall', help: 'Viewers can no longer play for points.' },
  crowdrace: { label: 'Crowd Race', help: 'Viewers can no longer start a race.' },
}
