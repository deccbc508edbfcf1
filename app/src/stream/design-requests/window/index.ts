export { DesignDesk } from './design-desk.ts'
export { type DesignReviewWords, openOverlayDesignReview } from './design-review.ts'
