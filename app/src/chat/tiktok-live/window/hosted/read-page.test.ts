/*
 * Drives the page reader against a small document built from the page map's own selectors. The
 * reports are collected in a list while fake timers move the reader through its pauses: 150 ms
 * between looks, 1500 ms of settling and 1000 ms of patience for a row's record. The tests cover
 * the order of rows, rows without records, reused elements and the change to an ended LIVE.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PageReport, PageRow } from '../../page-bridge.ts'
import { tiktokPageMap as map } from '../../page-map.ts'
import { type PageApp, PageReader } from './read-page.ts'

beforeEach(() => {
  vi.useFakeTimers()
  document.body.replaceChildren()
})
afterEach(() => void vi.useRealTimers())

/** An element that one of the map's selectors finds. */
function part(selector: string, text = ''): HTMLElement {
  const made = document.createElement('div')
  // Cuts 11 characters in front and two behind, which leaves x of [data-e2e="x"]. A selector of
  // another form would not find the element made here.
  made.setAttribute('data-e2e', selector.slice(11, -2))
  made.textContent = text
  return made
}

function open() {
  const reports: PageReport[] = []
  const list = part(map.views.chat)
  // The chat list must be there before the reader starts, so that its first look sees the chat
  // view and the settling time begins at once.
  document.body.append(list)
  // Only report is supplied, as the reader calls nothing else of the app.
  const app = { report: (report: PageReport) => reports.push(report) } as unknown as PageApp
  new PageReader(app, map).start()
  const rows = () => reports.flatMap((report) => report.rows)
  return { list, reports, rows, told: () => rows().map(({ shown }: PageRow) => shown.text) }
}

/**
 * Without an id the row has a name but no record, so the reader holds it until its patience runs
 * out.
 */
function line(text: string, msgId?: string): HTMLElement {
  const row = part(map.rows.chat)
  row.append(part(map.shown.name, 'Ada'), part(map.shown.text, text))
  if (msgId) know(row, msgId)
  return row
}
/**
 * Hangs the record on the element itself, because the reader searches the element's own property
 * names for one with the map's prefix and follows the map's path from there.
 */
const know = (row: Element, msgId: string) =>
  Object.assign(row, { __reactProps$x: { children: { props: { message: { common: { msgId } } } } } })

test('waits for rows that come in pieces, in their order', async () => {
  const { list, rows, told } = open()
  // Passes the 1500 ms of settling, so rows added from here on aren't late. The async form also
  // lets the observer's callbacks run between timers.
  await vi.advanceTimersByTimeAsync(2000)
  const first = part(map.rows.chat)
  list.append(first, line('second', '2'))
  await vi.advanceTimersByTimeAsync(300)
  // The second row is complete but stands behind the first, which has neither name nor record and
  // is still within its 1000 ms.
  expect(told()).toEqual([])
  first.append(part(map.shown.name, 'Ada'), part(map.shown.text, 'first'))
  know(first, '1')
  await vi.advanceTimersByTimeAsync(300)
  expect(told()).toEqual(['first', 'second'])
  expect(rows().map(({ record, late }) => [record?.messageId, late])).toEqual([
    ['1', false],
    ['2', false],
  ])
})

test('a page without records behind its rows is read by what it shows', async () => {
  const { list, rows, told } = open()
  await vi.advanceTimersByTimeAsync(2000)
  // More than two full batches of 400: once the patience is over, the rows go out as 400, 400 and
  // 100 in successive looks, with none lost or out of order.
  list.append(...Array.from({ length: 900 }, (_, index) => line(`line ${index}`)))
  await vi.advanceTimersByTimeAsync(2000)
  expect(told()).toEqual(Array.from({ length: 900 }, (_, index) => `line ${index}`))
  expect(rows()[0]).not.toHaveProperty('record')
})

test('marks what stood there when the page opened, and tells a row again only when it changed', async () => {
  const { list, rows, told } = open()
  const row = line('old', '1')
  list.append(row)
  await vi.advanceTimersByTimeAsync(3000)
  // Wakes the observer without changing a text that is read, so the row must not be told again.
  row.append(document.createElement('img'))
  await vi.advanceTimersByTimeAsync(300)
  expect(rows()).toMatchObject([{ late: true }])
  // The page uses the element for another line.
  know(row, '2')
  // The changed text is what wakes the observer; a new property on an element is no mutation. The
  // reused element gets a new time of sighting, so its line is no longer late.
  row.querySelector(map.shown.text)!.textContent = 'new'
  await vi.advanceTimersByTimeAsync(300)
  expect([told(), rows().at(-1)!.late]).toEqual([['old', 'new'], false])
})

test('tells what the page has become, with TikTok’s figures at the end', async () => {
  const { list, reports } = open()
  list.replaceWith(part(map.views.ended), part(map.summary.likes, '1,234'))
  await vi.advanceTimersByTimeAsync(300)
  // The first look reports 'chat' and the change reports 'ended'. No other report may come, since
  // a look that finds nothing new sends none.
  expect(reports.map(({ view }) => view)).toEqual(['chat', 'ended'])
  expect(reports.at(-1)?.summary).toMatchObject({ likes: '1,234' })
})
