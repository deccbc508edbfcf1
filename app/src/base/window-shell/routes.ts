/*
 * Describes the pages of the window as plain data: one ordered list of routes, plus lookups that
 * lead from an area or a stream section to a key of such a route. `createRouteTable` copies the
 * list for its window and puts the routes that features bring into that copy, so this list stays
 * as it is written here. `taskRoutes` is built from the same list once, when its module loads, so
 * a route that a feature adds later doesn't show up there. Keys tie all of this together, and they
 * are plain strings that the compiler doesn't check against each other.
 */
import type { IconName } from '../page-tools/icons.ts'

/**
 * The part of the window to which a route belongs. A page's area can differ from that of its
 * group's head: 'advanced-discord' is in 'discord', while its head 'advanced' is in 'customize'. A
 * new area also needs an entry in `defaultSidebarRouteByArea`, and the compiler won't ask for it,
 * because that record is partial.
 */
export type Area = 'home' | 'platforms' | 'customize' | 'stream' | 'tavrin' | 'discord' | 'settings'

/** Where a page is offered; links and buttons lead to it in any case. */
export type PageEntry = 'sidebar' | 'search' | 'nowhere'

/**
 * One page or one group's head; both have the same shape, and a route is a head only because
 * others name its key as their `parent`. In the list below groups are one level deep: no head has
 * a parent itself. `pagesUnder` finds direct children only, so a page under another page would
 * need more than a new entry here.
 */
export interface Route {
  /**
   * Has to be unique within the list, as lookups take the first match and a second route with the
   * same key would never be found. A feature that adds a known key replaces that entry in its
   * place instead. The key is also written out in `groupHomes`, in the aliases of the task
   * navigation and in the two records at the end of this module, so renaming one means changing it
   * there too: 'studio', for example, is what `groupHomes` turns into 'overlay-editor'.
   */
  key: string
  /**
   * The page's name in normal spelling. It also becomes the upper-case line when there is no
   * `title`, and `taskRoutes` copies it for each route that has a `base`. Labels needn't be
   * unique, since lookups go by key.
   */
  label: string
  /** The upper-case line above the page's heading, where the label alone would say too little. */
  title?: string
  /**
   * Decides where `add` puts a new route that has no parent: behind the last parentless one of the
   * same area. A new one in 'stream' lands right after 'sharing' and before 'connections'. In
   * 'discord' there is no parentless route, so the first one goes to the end of the table. For a
   * route with a parent the area doesn't count: it follows the last page of the same group, so a
   * new page under 'advanced' comes after 'advanced-discord', whatever its area.
   */
  area: Area
  /** The sidebar's group under which the page stands; its head is the route of that key. */
  parent?: string
  /** The page that hosts the task, where that is another one. */
  base?: string
  /** One line for the search and under the page's heading. */
  description: string
  /**
   * In the list below, the routes without a parent have an icon and the pages inside a group have
   * none. The type doesn't enforce this, so a new entry has to keep to it by hand.
   */
  icon?: IconName
  /** Where it is offered, unless its page says otherwise; in the sidebar when left out. */
  entry?: PageEntry
}

/** Shown only to administrators of the service. */
export const administration = 'administration'

/**
 * The sidebar's entries, in their order. One appears once a feature provides its page (`navigation.provide`), a
 * group's head once one of its pages is there. A feature can bring a route of its own as well.
 */
export const routes: readonly Route[] = [
  {
    key: 'command',
    label: 'Home',
    area: 'home',
    description: 'What is ready, what comes next and your pinned tools.',
    icon: 'home',
  },
  {
    key: 'guided-setup',
    label: 'Guided Setup',
    area: 'home',
    description: 'From this computer to the first alert on your stream, step by step.',
    icon: 'compass',
  },
  {
    key: 'live',
    label: 'Live',
    area: 'home',
    description: 'Chat, questions and stream tools on one screen while you stream.',
    icon: 'live',
  },
  {
    key: 'broadcast',
    label: 'Broadcast Studio',
    area: 'stream',
    description: 'Go live and record from here, without other streaming software.',
    icon: 'computer',
    // The switch between the workspaces leads here.
    entry: 'search',
  },
  {
    key: 'community',
    label: 'Audience & Chat',
    area: 'stream',
    description: 'Every chat in one list, and what is read aloud.',
    icon: 'chat',
  },
  {
    key: 'chat-automation',
    label: 'Chat Automation',
    area: 'stream',
    parent: 'community',
    description: 'What happens to spam and bad words, and the answers to your commands.',
  },
  {
    key: 'alert-studio',
    label: 'Alerts',
    area: 'stream',
    description: 'What your stream shows and plays for follows, gifts and raids.',
    icon: 'alert',
  },
  {
    key: 'widget-alerts',
    label: 'Alert Appearance',
    area: 'stream',
    parent: 'alert-studio',
    base: 'overlay-studio',
    description: 'How every alert looks and sounds.',
  },
  {
    key: 'alert-overrides',
    label: 'Alert Overrides',
    area: 'stream',
    parent: 'alert-studio',
    base: 'overlay-studio',
    description: 'Alerts for one viewer, gift or amount.',
  },
  {
    key: 'web-alerts',
    label: 'Web Alert Source',
    area: 'stream',
    parent: 'alert-studio',
    description: 'The alerts of an older web address that a scene still shows.',
  },
  {
    key: 'studio',
    label: 'Overlay Studio',
    area: 'stream',
    description: 'The pictures and widgets over your stream.',
    icon: 'overlay',
  },
  {
    key: 'overlay-editor',
    label: 'Project Editor',
    area: 'stream',
    parent: 'studio',
    base: 'overlay-studio',
    description: 'Arrange widgets, cameras and pictures on your canvas.',
  },
  {
    key: 'overlay-projects',
    label: 'Projects',
    area: 'stream',
    parent: 'studio',
    base: 'overlay-studio',
    description: 'What viewers see while you play, before you start, in a break and at the end.',
  },
  {
    key: 'overlay-widgets',
    label: 'Project Look',
    area: 'stream',
    parent: 'studio',
    base: 'overlay-studio',
    description: 'Colors, type and motion of what viewers see.',
  },
  {
    key: 'overlay-media',
    label: 'Media',
    area: 'stream',
    parent: 'studio',
    base: 'overlay-studio',
    description: 'Your pictures and videos.',
  },
  {
    key: 'overlay-output',
    label: 'Project Outputs',
    area: 'stream',
    parent: 'studio',
    base: 'overlay-studio',
    description: 'The links that your streaming software shows.',
  },
  {
    key: 'feature-library',
    label: 'Feature Library',
    area: 'stream',
    description: 'Every widget and feature, with a switch for each.',
    icon: 'library',
  },
  {
    key: 'subathon',
    label: 'Subathon',
    area: 'stream',
    description: 'A timer that every sub and gift makes longer.',
    icon: 'clock',
  },
  {
    key: 'subathon-settings',
    label: 'What Adds Time',
    area: 'stream',
    parent: 'subathon',
    description: 'How much time each kind of support adds.',
  },
  {
    key: 'subathon-output',
    label: 'On Stream',
    area: 'stream',
    parent: 'subathon',
    description: 'Where viewers see the timer.',
  },
  {
    key: 'subathon-history',
    label: 'Recent Additions',
    area: 'stream',
    parent: 'subathon',
    description: 'What added time last.',
  },
  {
    key: 'goals',
    label: 'Goals',
    area: 'stream',
    description: 'What you collect together with your viewers.',
    icon: 'goal',
  },
  {
    key: 'goals-subscriptions',
    label: 'Subscription Goal',
    area: 'stream',
    parent: 'goals',
    description: 'Subs of every platform toward one target, with milestones on the way.',
  },
  {
    key: 'goals-ticker',
    label: 'Ticker',
    area: 'stream',
    parent: 'goals',
    description: 'Your goals and news along the bottom of the picture.',
  },
  {
    key: 'charity',
    label: 'Charity',
    area: 'stream',
    description: 'Your fundraiser on stream, with thanks for everybody who gives.',
    icon: 'heart',
  },
  {
    key: 'widget-sponsors',
    label: 'Sponsors',
    area: 'stream',
    description: 'Banners that take turns, their goals and chat commands, and a report for each sponsor.',
    icon: 'rosette',
  },
  {
    key: 'widget-tavrins',
    label: 'Viewer Tavrins',
    area: 'stream',
    description: 'Everybody who chats walks about on your stream as a character of their own.',
    icon: 'figure',
  },
  {
    key: 'shared-poll',
    label: 'Polls',
    area: 'stream',
    description: 'Ask the viewers of all your platforms one question.',
    icon: 'poll',
  },
  {
    key: 'viewer-game-queue',
    label: 'Viewer Queue',
    area: 'stream',
    description: 'Viewers line up to play with you.',
    icon: 'queue',
  },
  {
    key: 'studio-controls',
    label: 'Stream Controls',
    title: 'LOCAL STREAMING TOOLS',
    area: 'stream',
    description: 'Set up local production controls once, then use your Tavrin or Stream Deck while you are live.',
    icon: 'controls',
  },
  {
    key: 'tavrin',
    label: 'Tavrin',
    area: 'tavrin',
    description: 'How your assistant sounds, listens and behaves.',
    icon: 'tavrin',
  },
  {
    key: 'tavrin-voice',
    label: 'Voice',
    title: 'TAVRIN VOICE',
    area: 'tavrin',
    parent: 'tavrin',
    description: 'Its voice, one for each platform if you like, and where you hear it.',
  },
  {
    key: 'tavrin-personality',
    label: 'Personality',
    title: 'TAVRIN PERSONALITY',
    area: 'tavrin',
    parent: 'tavrin',
    description: 'Its name, its manner and the words it knows.',
  },
  {
    key: 'tavrin-learning',
    label: 'Memory',
    title: 'TAVRIN MEMORY',
    area: 'tavrin',
    parent: 'tavrin',
    description: 'What it remembers, and how it hears your words.',
  },
  {
    key: 'tavrin-automation',
    label: 'Automation',
    title: 'TAVRIN AUTOMATION',
    area: 'tavrin',
    parent: 'tavrin',
    description:
      'Viewer welcomes, supporter acknowledgements, and safe routine responses live here—not in the live audience workspace.',
  },
  {
    key: 'tavrin-recovery',
    label: 'Profile Recovery',
    area: 'tavrin',
    parent: 'tavrin',
    description: 'Start over with a fresh assistant profile.',
  },
  {
    key: 'after-stream',
    label: 'After Stream',
    area: 'stream',
    description: 'What happened on your streams, who to thank and what to clip.',
    icon: 'report',
  },
  {
    key: 'stream-plan',
    label: 'Stream Plan',
    area: 'stream',
    parent: 'after-stream',
    description: 'What your next stream is about.',
  },
  {
    key: 'stream-details',
    label: 'Stream Details',
    area: 'stream',
    parent: 'after-stream',
    description: 'The title and the category that your platforms show.',
  },
  {
    key: 'sharing',
    label: 'Sharing',
    area: 'stream',
    description: 'Tell your communities that you are live.',
    icon: 'sharing',
  },
  {
    key: 'connections',
    label: 'Connection Center',
    area: 'platforms',
    description: 'This computer, your account and your streaming platforms.',
    icon: 'connections',
  },
  {
    key: 'advanced',
    label: 'Advanced',
    area: 'customize',
    description: 'Diagnostics and settings that few streams need.',
    icon: 'advanced',
  },
  {
    key: 'advanced-overview',
    label: 'Reliability & Help',
    area: 'customize',
    parent: 'advanced',
    description: 'Check what works, and save a report for support.',
  },
  {
    key: 'private-tests',
    label: 'Test Events',
    area: 'customize',
    parent: 'advanced',
    description: 'Let something happen on your stream as if a viewer had done it.',
  },
  {
    key: 'advanced-discord',
    label: 'Discord',
    area: 'discord',
    parent: 'advanced',
    description: 'What your Discord server hears of your stream.',
  },
  {
    key: 'account-settings',
    label: 'Account & Settings',
    area: 'settings',
    description: 'Your creator profile, your computers and your sign-in.',
    icon: 'account',
  },
  {
    key: 'account-profile',
    label: 'Creator Profile & Branding',
    area: 'settings',
    parent: 'account-settings',
    description: 'Your name, picture and colors.',
  },
  {
    key: 'account-appearance',
    label: 'App Appearance',
    title: 'APP APPEARANCE',
    area: 'settings',
    parent: 'account-settings',
    description: 'Theme, colors and font of this window. Your stream stays as it is.',
  },
  {
    key: 'account-security',
    label: 'Sign-in & Security',
    area: 'settings',
    parent: 'account-settings',
    description: 'The logins that open your account.',
  },
  {
    key: 'account-devices',
    label: 'Computers & Team',
    area: 'settings',
    parent: 'account-settings',
    description: 'Who and what may act for your channel.',
  },
  {
    key: 'account-support',
    label: 'Support',
    area: 'settings',
    parent: 'account-settings',
    description: 'Ask the people who make QIV Tavrin.',
  },
  {
    key: administration,
    label: 'Administration',
    area: 'settings',
    description: 'For administrators of the QIV service.',
    icon: 'administration',
  },
  {
    key: 'admin-overview',
    label: 'Overview',
    title: 'SERVICE OVERVIEW',
    area: 'settings',
    parent: administration,
    description: 'How the service stands.',
  },
  {
    key: 'admin-accounts',
    label: 'Accounts',
    title: 'SERVICE ACCOUNTS',
    area: 'settings',
    parent: administration,
    description: 'Creators and their rights.',
  },
  {
    key: 'admin-support',
    label: 'Support Requests',
    area: 'settings',
    parent: administration,
    description: 'What creators have asked.',
  },
  {
    key: 'admin-security',
    label: 'Service Security',
    area: 'settings',
    parent: administration,
    description: 'Sign-ins and changes worth a look.',
  },
]

/**
 * Gives the upper-case line above a page's heading. A `title` is returned exactly as written, so
 * it has to be in capitals already; only the label is converted. 'shared-poll' has no title and
 * gives 'POLLS', while 'tavrin-voice' gives 'TAVRIN VOICE', where its label would only give
 * 'VOICE'. An empty title would count as one and leave the line empty, because `??` passes over
 * nothing but null and undefined.
 */
export function routeTitle({ title, label }: Route): string {
  return title ?? label.toUpperCase()
}

/**
 * The route that stands for an area when no page of it has been named. Most values are pages
 * rather than heads, such as 'advanced-overview' instead of 'advanced', so they stay the same when
 * they pass through `canonicalRoute`. 'studio' is the exception: it is a group's head, and
 * `canonicalRoute` makes 'overlay-editor' of it. Each value has to be a key from the list above; a
 * misspelt one still compiles and then finds no route.
 */
export const defaultSidebarRouteByArea: Readonly<Partial<Record<Area, string>>> = {
  home: 'command',
  platforms: 'connections',
  customize: 'advanced-overview',
  stream: 'studio',
  tavrin: 'tavrin-voice',
  discord: 'advanced-discord',
  settings: 'account-profile',
}

/** The page that holds each section of the stream area. */
export const streamSectionRoutes: Readonly<Record<string, string>> = {
  sharing: 'sharing',
  alerts: 'alert-studio',
  'web-alerts': 'web-alerts',
  overlays: 'overlay-editor',
  studio: 'studio-controls',
  chat: 'community',
  giveaways: 'giveaways',
  charity: 'charity',
  'after-stream': 'after-stream',
  'tavrin-automation': 'tavrin-automation',
}
