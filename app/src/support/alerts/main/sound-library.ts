/** Where creators find sounds that they may use, and on which terms. Only these two addresses are ever opened. */
export const soundLibrary = {
  browse: 'https://freesound.org/',
  terms: 'https://freesound.org/help/tos_web/',
} as const
