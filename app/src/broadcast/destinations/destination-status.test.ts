/*
 * Runs the status sentence through its cases, each row changing only what differs from a base in
 * which the output is saved and untouched. Expected sentences are written out in full, since the
 * creator reads them.
 */
import { expect, test } from 'vitest'
import {
  broadcastDestinationDraftKey,
  broadcastDestinationStatus,
  type DestinationStatusInput,
} from './destination-status.ts'

const server = 'rtmps://ingest.test/app'
/**
 * The slash and the blank at the end are dropped when servers are compared, so this draft still
 * counts as the saved one.
 */
const draft = { name: 'Kick', platform: 'kick', canvas: 'landscape', server: `${server}/ `, keyEdited: false } as const
const route = { id: 'one', name: 'Kick', platform: 'kick', canvas: 'landscape', server } as const
/**
 * Present in every row, but it counts only where `routes` is undefined; an empty list of routes
 * doesn't fall back to it.
 */
const older = { configured: true, server, issue: undefined } as never
const base: DestinationStatusInput = { context: 'ada', routeId: 'one', draft, routes: [route], legacy: older }
/**
 * An attempt speaks for the page only while context, output and draft all match. The row with
 * `bea` changes the context alone, and the failure is ignored.
 */
const attempt = { context: 'ada', routeId: 'one', draftKey: broadcastDestinationDraftKey(draft) }
const saved = `Destination saved for this output · ${server}`
const changed = `Unsaved destination changes. Last known saved server · ${server}`

test.each<[Partial<DestinationStatusInput>, string]>([
  [{}, saved],
  [{ draft: { ...draft, keyEdited: true } }, changed],
  [{ draft: { ...draft, server: 'rtmp://elsewhere.test/app' } }, changed],
  [{ attempt: { ...attempt, state: 'saving' } }, 'Saving this output’s destination…'],
  [
    { attempt: { ...attempt, state: 'failed' } },
    `Destination save was not confirmed. Last known saved server · ${server}`,
  ],
  [{ attempt: { ...attempt, context: 'bea', state: 'failed' } }, saved],
  [{ routes: null }, 'Saved outputs could not be read. Your saved outputs were preserved; reopen setup to try again.'],
  [{ routes: [] }, 'This output’s destination is not saved. Select Save stream destination.'],
  [{ routes: [], draft: { ...draft, server: ' ' } }, 'No destination saved for this output.'],
  [{ routes: undefined, routeId: 'primary' }, saved],
  [
    { routes: undefined, legacy: { configured: false, server: '', issue: 'storage' } },
    'Windows protected storage is unavailable. Existing saved destinations were preserved.',
  ],
])('%o: %s', (change, sentence) => {
  // An explicit undefined in a row overwrites the base's value, which is how the rows without
  // routes reach the older output.
  expect(broadcastDestinationStatus({ ...base, ...change })).toBe(sentence)
})
