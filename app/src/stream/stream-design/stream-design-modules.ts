/**
 * Records for each widget how far it follows the project's design and which page draws it. The
 * union makes a reason compulsory for any mode but 'full', so an exception can't be entered
 * without its explanation. Two small helpers build the 'full' entries and put the page's name
 * before the part, while the exceptions are written out in the table.
 */
type StreamDesignFollow = { mode: 'full'; host: string } | { mode: 'palette' | 'exempt'; host: string; reason: string }

/**
 * For example, alerts('poll') gives mode 'full' and host 'Alerts & Giveaways: poll'. Widgets may
 * share a host, as 'monthly-standings' and 'points-games' do.
 */
const alerts = (part: string): StreamDesignFollow => ({ mode: 'full', host: `Alerts & Giveaways: ${part}` })
const foreground = (part: string): StreamDesignFollow => ({ mode: 'full', host: `Foreground & Sponsors: ${part}` })

/**
 * How each widget of the feature library follows the project's design, and which page draws it. Those that follow its
 * "palette" alone have no decorations, and don't react to what happens on stream.
 */
export const streamDesignModules: Readonly<Record<string, StreamDesignFollow>> = {
  alerts: alerts('the alert card'),
  'giveaway-reveal': alerts('wheel result and the other reveal styles'),
  'giveaway-entry': alerts('entry banner'),
  'reward-cards': alerts('reward presentation'),
  'monthly-standings': alerts('monthly board'),
  'points-games': alerts('monthly board'),
  charity: foreground('charity card'),
  'shared-poll': alerts('poll'),
  'game-queue': alerts('game queue'),
  subathon: alerts('subathon timer'),
  sponsors: foreground('sponsor banners'),
  ticker: foreground('bottom ticker'),
  'donor-scroller': foreground('donor scroller'),
  countdown: foreground('countdown'),
  chat: foreground('live chat'),
  goal: foreground('community goal'),
  events: foreground('recent supporters'),
  creator: foreground('scene banner'),
  watermark: foreground('the Powered by QIV badge'),
  credits: {
    mode: 'palette',
    host: 'Foreground & Sponsors: ending credits',
    reason:
      'Names roll over the whole picture after the stream: corner art would cover them, and nothing happens any more.',
  },
  tavrins: {
    mode: 'palette',
    host: 'Foreground & Sponsors: Viewer Tavrins stage',
    reason: 'The characters roam over the game without a card, and react to their viewers themselves.',
  },
}
