/** For failures that the creator can do nothing about but try again. */
export const REQUEST_FAILED = 'QIV Tavrin could not complete that request. Please try again.'
