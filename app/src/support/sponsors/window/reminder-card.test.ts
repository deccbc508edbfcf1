import { afterEach, expect, test } from 'vitest'
import { ReminderCard } from './reminder-card.ts'

afterEach(() => document.body.replaceChildren())

test('reminders wait behind one card, and a preview waits once', () => {
  const card = new ReminderCard()
  const label = () => document.querySelector('#sponsorReadReminder small')?.textContent
  const done = () => document.querySelector<HTMLButtonElement>('#sponsorReadReminder button')!.click()
  for (const name of ['Tea', 'Tea', 'Hats']) card.show({ name, script: 'Read' })
  expect(label()).toContain('1 of 3')
  done()
  card.show({ name: 'Tea', script: 'Read', sample: true })
  card.show({ name: 'Tea', script: 'Read', sample: true })
  expect(label()).toBe('Sponsor read · 2 of 4 · only you see this')
  done()
  done()
  expect(label()).toContain('4 of 4 · preview')
  done()
  expect(label()).toBeUndefined()
})

test('with the stream what was to be read in it goes, but no preview', () => {
  const card = new ReminderCard()
  card.show({ name: 'Tea', script: 'Read' })
  card.show({ name: 'Hats', script: 'Read', sample: true })
  card.streamEnded()
  expect(document.querySelector('#sponsorReadReminder h3')?.textContent).toBe('Time to read for Hats')
})
