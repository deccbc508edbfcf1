export { type Alerts, startAlerts } from './alerts.ts'
