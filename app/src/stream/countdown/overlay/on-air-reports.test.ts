/*
 * Drives OnAirReports with made-up visibility and OBS events and compares the reports it sends,
 * written as short strings such as "2 on again". The cases cover a page outside OBS, one inside
 * it, and one that was reloaded.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { OnAirReports } from './on-air-reports.ts'

let hidden = false
vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)

function open() {
  const sent: string[] = []
  const reports = new OnAirReports((active, sequence, refresh) => {
    sent.push(`${sequence} ${active ? 'on' : 'off'}${refresh ? ' again' : ''}`)
  }, window)
  return { sent, reports }
}
const show = (shown: boolean) => {
  hidden = !shown
  document.dispatchEvent(new Event('visibilitychange'))
}
const program = (active: unknown) => dispatchEvent(new CustomEvent('obsSourceActiveChanged', { detail: { active } }))

afterEach(() => {
  hidden = false
  // Left in place, it would make the following tests count as running in OBS.
  Reflect.deleteProperty(window, 'obsstudio')
  vi.restoreAllMocks()
  // restoreAllMocks has just removed this spy as well, so it is set up again for the next test.
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)
})

test('a page outside OBS is on air while it is shown', () => {
  const { sent, reports } = open()
  show(false)
  show(true)
  reports.close()
  reports.close()
  show(true)
  // The second close() and the show after it add nothing, since a closed reporter stays silent.
  expect(sent).toEqual(['1 on', '2 off', '3 on', '4 off'])
})

test('in OBS a page waits for the program, whatever the studio preview shows', () => {
  Object.assign(window, { obsstudio: {} })
  const { sent, reports } = open()
  show(false)
  show(true)
  program('yes')
  expect(sent).toEqual([])
  program(true)
  program(true)
  show(false)
  reports.close()
  // Hiding the page has already reported it off, so close() has no change to tell.
  expect(sent).toEqual(['1 on', '2 off'])
})

test('a page that was reloaded says so until it has been on air', () => {
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([{ type: 'reload' } as never])
  hidden = true
  const { sent, reports } = open()
  show(true)
  show(false)
  reports.close()
  // The first "on" still carries the mark, because #wasOnAir is set only after `refresh` is worked
  // out.
  expect(sent).toEqual(['1 off again', '2 on again', '3 off'])
})
