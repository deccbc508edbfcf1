export { automationPage, type InteractionActivity, Interactions } from './interactions.ts'
export { mountInteractions } from './mount-interactions.ts'
