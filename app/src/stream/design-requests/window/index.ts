export { DesignDesk } from './design-desk.ts'
export { createDesignPreview, keepForRecovery } from './design-preview.ts'
export { type DesignReviewWords, openOverlayDesignReview } from './design-review.ts'
export { createHalloweenDesignRequestPanel } from './halloween-panel.ts'
