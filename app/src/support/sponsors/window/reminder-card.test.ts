/*
 * Checks the reminder card through the page it draws on: how it counts waiting reminders, how it
 * follows changed scripts and what the end of a stream removes. Each test makes its own card and
 * reads the element with the id `sponsorReadReminder`.
 */
import { afterEach, expect, test } from 'vitest'
import { ReminderCard } from './reminder-card.ts'

// The cards append themselves to the body, so one left over would be found by the next test's
// selectors.
afterEach(() => document.body.replaceChildren())

test('reminders wait behind one card, and a preview waits once', () => {
  const card = new ReminderCard()
  const label = () => document.querySelector('#sponsorReadReminder small')?.textContent
  const done = () => document.querySelector<HTMLButtonElement>('#sponsorReadReminder button')!.click()
  for (const name of ['Tea', 'Tea', 'Hats']) card.show({ name, script: 'Read' })
  expect(label()).toContain('1 of 3')
  done()
  // One reminder is done and two still wait; the preview counts once although it is shown twice,
  // which makes 1 + 3 = 4.
  card.show({ name: 'Tea', script: 'Read', sample: true })
  card.show({ name: 'Tea', script: 'Read', sample: true })
  expect(label()).toBe('Sponsor read · 2 of 4 · only you see this')
  done()
  done()
  expect(label()).toContain('4 of 4 · preview')
  done()
  expect(label()).toBeUndefined()
})

test('the creator reads the script that holds now, and none of a sponsor who isn’t read any more', () => {
  const scripts: Record<string, string> = { tea: 'Tea is 10 % off.', hats: 'Buy a hat.' }
  const card = new ReminderCard((reminder) => {
    const script = scripts[reminder.sponsorId!]
    return script ? { ...reminder, script } : undefined
  })
  const shown = () => document.querySelector('#sponsorReadReminder p')?.textContent
  for (const sponsorId of ['tea', 'hats']) card.show({ sponsorId, name: sponsorId, script: scripts[sponsorId]! })
  scripts.tea = 'Tea is 20 % off.'
  card.update()
  expect(shown()).toBe('Tea is 20 % off.')
  // Without a script the callback gives undefined, so the next sponsor moves up without a press on
  // Done.
  delete scripts.tea
  card.update()
  expect(shown()).toBe('Buy a hat.')
})

test('with the stream what was to be read in it goes, but no preview', () => {
  const card = new ReminderCard()
  card.show({ name: 'Tea', script: 'Read' })
  card.show({ name: 'Hats', script: 'Read', sample: true })
  card.streamEnded()
  expect(document.querySelector('#sponsorReadReminder h3')?.textContent).toBe('Time to read for Hats')
})
