export type { CrowdMoment, RecentSupport } from './alert-poll.ts'
export { type Alerts, startAlerts } from './alerts.ts'
export { alertGraphics } from './overlay-event-feed.ts'
export type { TikTokAlerts } from './tiktok-alerts.ts'
