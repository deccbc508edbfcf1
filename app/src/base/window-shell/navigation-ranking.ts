/** What the search reads of a page of the sidebar. */
export interface PageWords {
  route: string
  label: string
  description: string
  /** The label of the sidebar group that the page stands in; empty for the group's own page. */
  context: string
  keywords: readonly string[]
}

/** What the search reads of a stream control. */
export interface ControlWords {
  label: string
  /** Further names that a creator may type, such as "subs". */
  keywords: readonly string[]
  area?: string
  description: string
}

export interface Ranked<Entry> {
  entry: Entry
  score: number
}

const LONGEST_QUERY = 120
const MOST_PAGES = 8
const MOST_CONTROLS = 4

const suggestedRoutes = [
  'command',
  'live',
  'overlay-editor',
  'feature-library',
  'connections',
  'tavrin-voice',
  'account-profile',
]

/** What creators call a page's matters elsewhere. Earlier names stay here too, so that they still find the same page. */
const routeWords: Readonly<Record<string, readonly string[]>> = {
  connections: ['connect platforms', 'Twitch', 'TikTok', 'YouTube', 'Kick', 'Rumble', 'repair', 'reconnect'],
  'overlay-editor': ['overlays', 'design', 'canvas', 'layout', 'portrait', 'landscape', 'camera'],
  'feature-library': [
    'widgets',
    'modules',
    'charity',
    'Extra Life',
    'hospital',
    'fundraiser',
    'giveaways',
    'poll',
    'subathon',
    'countdown',
    'viewer tavrins',
    'ending credits',
  ],
  'tavrin-voice': ['TTS', 'voice', 'speech', 'audio', 'listening output', 'speaker', 'headphones'],
  'account-profile': ['profile', 'branding', 'account', 'name', 'avatar'],
  'alert-studio': ['Alert Studio', 'followers', 'subscribers'],
  'alert-overrides': ['Individual Alerts', 'individual alert', 'override'],
  'overlay-projects': [
    'Projects & Starters',
    'starters',
    'templates',
    'starting soon',
    'be right back',
    'BRB',
    'break',
    'ending',
  ],
  'overlay-widgets': ['Project Appearance', 'theme'],
  'overlay-media': ['Media Library', 'images', 'videos'],
  'overlay-output': [
    'Broadcast Setup',
    'Browser Sources',
    'browser source',
    'Broadcaster links',
    'OBS',
    'Meld',
    'source links',
  ],
  broadcast: [
    'stream key',
    'server',
    'destination',
    'multistream',
    'bitrate',
    'encoder',
    'webcam',
    'recording',
    'music',
  ],
  community: ['ban', 'timeout', 'VIP'],
  'chat-automation': ['moderation', 'filter', 'links', 'blocked words'],
  'after-stream': ['stream reports', 'recap', 'stats', 'statistics', 'analytics'],
  sharing: ['social media'],
  'account-appearance': ['dark mode'],
  'account-devices': ['moderators'],
  'account-security': ['sign out', 'log out', 'logout', 'login', 'password', 'switch or change account'],
  'advanced-overview': ['Reliability Center', 'support', 'help', 'diagnostics', 'support report'],
}

/** Text as it is compared: plain letters and figures in lower case, one blank between words. */
function plain(text: string): string {
  return text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replaceAll('&', ' and ')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

function asked(query: string): { whole: string; words: string[] } {
  const whole = plain(query.slice(0, LONGEST_QUERY))
  return { whole, words: whole ? whole.split(' ') : [] }
}

/** Points for each word, by the best place where it was found: an entry's start, its label, anything else it says. */
function wordScore(words: readonly string[], label: string, names: readonly string[]): number {
  const points = words.map((word) => {
    if (names.some((name) => name.startsWith(word))) return 40
    return label.includes(word) ? 25 : 10
  })
  return points.reduce((sum, one) => sum + one, 0)
}

/** The best first; equal ones keep their order. */
function best<Entry>(ranked: Ranked<Entry>[], limit: number): Ranked<Entry>[] {
  return ranked.sort((one, other) => other.score - one.score).slice(0, limit)
}

function suggestionScore(route: string): number {
  const place = suggestedRoutes.indexOf(route)
  return place < 0 ? 0 : 100 - place
}

/** The pages that say every word of the query; for an empty query the suggested pages, then the others. */
export function rankNavigation<Page extends PageWords>(
  pages: readonly Page[],
  query: string,
  limit = MOST_PAGES,
): Ranked<Page>[] {
  const { whole, words } = asked(query)
  const ranked = pages.flatMap((entry) => {
    if (words.length === 0) return { entry, score: suggestionScore(entry.route) }
    const label = plain(entry.label)
    const known = [entry.label, entry.context, entry.description, ...entry.keywords, ...(routeWords[entry.route] ?? [])]
    const text = plain(known.join(' '))
    if (!words.every((word) => text.includes(word))) return []
    return { entry, score: (label === whole ? 100 : 0) + wordScore(words, label, [label]) }
  })
  return best(ranked, limit)
}

/** Nothing in the app calls it yet. */
export function searchNavigation<Page extends PageWords>(
  pages: readonly Page[],
  query: string,
  limit = MOST_PAGES,
): Page[] {
  return rankNavigation(pages, query, limit).map(({ entry }) => entry)
}

/** The controls that say every word. One whose own name is the whole query ranks above any page; none are suggested. */
export function searchControls<Control extends ControlWords>(
  controls: readonly Control[],
  query: string,
  limit = MOST_CONTROLS,
): Ranked<Control>[] {
  const { whole, words } = asked(query)
  if (words.length === 0) return []
  const ranked = controls.flatMap((entry) => {
    const label = plain(entry.label)
    const names = [label, ...entry.keywords.map(plain)]
    const text = plain([entry.label, entry.area, entry.description, ...entry.keywords].join(' '))
    if (!words.every((word) => text.includes(word))) return []
    return { entry, score: (names.includes(whole) ? 130 : 0) + wordScore(words, label, names) }
  })
  return best(ranked, limit)
}
