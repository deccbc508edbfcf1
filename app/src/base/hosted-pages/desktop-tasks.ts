/**
 * What the service's pages and answers may open in the window, by the service's names. Those that begin with "help-"
 * are offered to the hosted help too.
 */
const routes = new Map([
  ['alerts', 'alert-studio'],
  ['scene', 'overlay-output'],
  ['connections', 'connections'],
  ['setup', 'guided-setup'],
  ['library', 'feature-library'],
  ['help-alerts', 'alert-studio'],
  ['help-scene', 'overlay-output'],
  ['help-connections', 'connections'],
  ['help-voice', 'tavrin-voice'],
  ['help-polls', 'shared-poll'],
  ['help-queue', 'viewer-game-queue'],
  ['help-giveaways', 'live'],
  ['help-subathon', 'subathon'],
  ['help-library', 'feature-library'],
  ['help-look', 'overlay-widgets'],
  ['help-goals', 'goals'],
  ['help-charity', 'charity'],
  ['help-chat', 'community'],
  ['help-broadcast', 'broadcast'],
  ['help-reports', 'after-stream'],
  ['help-raids', 'live'],
  ['help-controls', 'studio-controls'],
  ['help-sponsors', 'widget-sponsors'],
])

/** The page of a task; nothing for any other name. */
export function routeOfTask(task: string): string | undefined {
  return routes.get(task)
}
