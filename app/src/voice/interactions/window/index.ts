export { automationPage, createInteractions, type InteractionActivity, type Interactions } from './interactions.ts'
export { mountInteractions } from './mount-interactions.ts'
