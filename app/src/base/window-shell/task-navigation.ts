import { routes } from './routes.ts'

/** The head of a sidebar's group opens its real first task, so that the page's heading and the chosen section agree. */
const groupHomes: Readonly<Record<string, string>> = {
  widgets: 'feature-library',
  studio: 'overlay-editor',
  'overlay-studio': 'overlay-editor',
  tavrin: 'tavrin-voice',
  'account-settings': 'account-profile',
  administration: 'admin-overview',
}

export function workspaceHomeRoute(key: string): string {
  return groupHomes[key] ?? key
}

const editorAliases = [
  'reward-cards',
  'community-points',
  'community-rewards',
  'widget-points-games',
  'giveaway-reveal',
  'shared-poll',
  'widget-entry',
  'giveaways',
  'widget-sponsors',
  'widget-countdown',
  'widget-banner',
  'widget-goal',
  'widget-events',
  'widget-watermark',
  'widget-chat',
  'ending-credits',
  'widget-tavrins',
  'viewer-game-queue',
  'charity',
  'subathon',
  'subathon-settings',
  'subathon-output',
  'subathon-history',
]

/** Older keys that links, pins and hosted pages still use. They never get an entry of their own. */
export const taskNavigationAliases: Readonly<Record<string, string>> = {
  ...Object.fromEntries(editorAliases.map((key) => [key, 'overlay-editor'])),
  'alert-output': 'overlay-output',
}

export interface TaskRoute {
  label: string
  /** The page that hosts the task. */
  base: string
}

export const taskRoutes: Readonly<Record<string, TaskRoute>> = Object.fromEntries(
  routes.flatMap(({ key, label, base }) => (base ? [[key, { label, base }]] : [])),
)

/** The one route that handles a key, old or new. */
export function canonicalRoute(key: string): string {
  return workspaceHomeRoute(taskNavigationAliases[key] ?? key)
}
