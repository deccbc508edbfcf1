/** Of every change of a project while the assistant's own stream runs, and before it begins. */
export const FROM_THE_NEXT = 'Viewers see this from your next stream.'
