/**
 * Everything that is known of TikTok's LIVE page: where it lies, how its parts are found, and where its script keeps
 * the records behind them. When TikTok changes its page, this is the only place that changes.
 *
 * The names come from general knowledge of the site and were never tried on it. The LIVE page of the local control
 * center is built from this same map, so it shows that the reader works, not that the map is right.
 */

export const rowKinds = ['chat', 'arrival', 'gift', 'subscription', 'follow'] as const
export type RowKind = (typeof rowKinds)[number]

export const shownFields = ['name', 'text', 'gift', 'quantity', 'picture'] as const
export type ShownField = (typeof shownFields)[number]

export const recordFields = [
  'messageId',
  'roomId',
  'createdAt',
  'userId',
  'handle',
  'name',
  'recipient',
  'giftId',
  'giftName',
  'giftType',
  'giftCoins',
  'quantity',
  'finished',
  'streakId',
] as const
export type RecordField = (typeof recordFields)[number]

export const summaryFields = ['views', 'likes', 'gifts', 'coins', 'durationSeconds'] as const
export type SummaryField = (typeof summaryFields)[number]

const part = (name: string) => `[data-e2e="${name}"]`

/** What a page's reader needs to know. All entries but those under `record` and the two globals are selectors. */
export const tiktokPageMap = {
  views: {
    /** The list of chat: while it is there, the LIVE is being read. */
    chat: part('live-chat-list'),
    ended: part('live-end'),
    offline: part('live-offline'),
    signIn: part('login-wall'),
  },
  rows: {
    chat: part('chat-message'),
    arrival: part('enter-message'),
    gift: part('gift-message'),
    subscription: part('subscribe-message'),
    follow: part('follow-message'),
  } satisfies Record<RowKind, string>,
  /** Inside a row. */
  shown: {
    name: part('message-owner-name'),
    text: part('message-text'),
    gift: part('gift-name'),
    quantity: part('gift-count'),
    picture: part('gift-picture'),
  } satisfies Record<ShownField, string>,
  viewers: part('live-people-count'),
  summary: {
    views: part('live-end-views'),
    likes: part('live-end-likes'),
    gifts: part('live-end-gifts'),
    coins: part('live-end-coins'),
    durationSeconds: part('live-end-duration'),
  } satisfies Record<SummaryField, string>,
  /** The message behind a row, as the page's own script was given it. */
  record: {
    /** The row's element carries it in a property whose name begins so. */
    holder: '__reactProps$',
    root: ['children', 'props', 'message'],
    fields: {
      messageId: ['common', 'msgId'],
      roomId: ['common', 'roomId'],
      createdAt: ['common', 'createTime'],
      userId: ['user', 'id'],
      handle: ['user', 'displayId'],
      name: ['user', 'nickname'],
      recipient: ['toUser', 'displayId'],
      giftId: ['giftId'],
      giftName: ['gift', 'name'],
      giftType: ['gift', 'type'],
      giftCoins: ['gift', 'diamondCount'],
      quantity: ['repeatCount'],
      finished: ['repeatEnd'],
      streakId: ['groupId'],
    } satisfies Record<RecordField, readonly string[]>,
  },
  /** The global object with the gifts that can be sent here, and where one keeps what is wanted of it. */
  gifts: {
    list: ['SIGI_STATE', 'LiveGifts', 'gifts'],
    fields: { giftId: ['id'], name: ['name'], imageUrl: ['image', 'urlList', '0'], catalogCoins: ['diamondCount'] },
  },
  /** The global object with what each of the page's script bundles can do, by the bundle's path. */
  bundles: 'webapp_live_exports',
} as const

export type TikTokPageMap = typeof tiktokPageMap

/** A gift's type on which a streak is sent, which ends with a record of its own. */
export const STREAK_GIFT = '1'

/** Where TikTok's web app keeps its scripts: only bundles from there can have been reviewed. */
export const reviewedBundleHost = 'lf16-tiktok-web.tiktokcdn-us.com'

export interface TikTokSite {
  readonly origin: string
  /** The cookie that exists while an account is signed in. */
  readonly sessionCookie: string
  roomAddress(handle: string): string
  readonly signInAddress: string
  /** Where the web app's own script bundles come from. */
  readonly bundleHost: string
  /** Whether the reader's window may show an address: the site itself, and where its sign-in leads. */
  mayShow(address: string): boolean
  isSite(address: string): boolean
  isSignIn(address: string): boolean
}

/** Whose accounts TikTok lets people sign in with. */
const signInHosts = ['accounts.google.com', 'appleid.apple.com', 'www.facebook.com', 'm.facebook.com']
const SIGN_IN = '/login'
const TIKTOK = 'https://www.tiktok.com'

/** The site at an origin: TikTok's own unless development names another. */
export function tiktokSite(origin = TIKTOK): TikTokSite {
  const parsed = (address: string) => URL.parse(address) ?? undefined
  const isSite = (address: string) => parsed(address)?.origin === origin
  return {
    origin,
    sessionCookie: 'sessionid',
    roomAddress: (handle) => `${origin}/@${handle}/live`,
    signInAddress: origin + SIGN_IN,
    bundleHost: origin === TIKTOK ? reviewedBundleHost : new URL(origin).host,
    isSite,
    isSignIn: (address) => isSite(address) && parsed(address)!.pathname.startsWith(SIGN_IN),
    mayShow(address) {
      const url = parsed(address)
      return url?.protocol === 'https:' && (url.origin === origin || signInHosts.includes(url.host))
    },
  }
}
