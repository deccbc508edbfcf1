/** A project's page names itself with this header when it asks how its project looks. */
export const OUTPUT_HEADER = 'x-qiv-output'

/** A browser source asks every few seconds; one that was heard of within this time is there. */
const HEARD_MS = 8000

/** Whether a browser source is there that last asked so many milliseconds ago. */
export const isThere = (ago: number) => ago < HEARD_MS
