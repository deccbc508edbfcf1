import type { PageQuestion, PageReport, PageRow, PageView } from '../page-bridge.ts'
import type { PageNews, ReaderPage } from './reader-page.ts'

/** TikTok's page for a test, which plays the site and sees what the reader does with its window. */
export class FakeLivePage implements ReaderPage {
  readonly opened: string[] = []
  readonly asked: PageQuestion[] = []
  news: PageNews | undefined
  shown = false
  closed = false
  answer: (question: PageQuestion) => unknown = () => true
  #element = 0

  open(address: string): void {
    this.opened.push(address)
    this.news?.moved(address)
  }

  show(): void {
    this.shown = true
  }

  hide(): void {
    this.shown = false
  }

  async ask(question: PageQuestion): Promise<unknown> {
    this.asked.push(question)
    return this.answer(question)
  }

  close(): void {
    this.closed = true
  }

  shows(view: PageView, more: Partial<PageReport> = {}): void {
    this.news?.report({ rows: [], view, ...more })
  }

  rows(...rows: PageRow[]): void {
    this.news?.report({ rows })
  }

  /** A line of chat as TikTok numbers it; without a number it can't be told from a repeat of itself. */
  line(text: string, { id = '', late = false, name = 'Ada', handle = 'ada' } = {}): PageRow {
    this.#element += 1
    const record = { handle, ...(id && { messageId: id }) }
    return { kind: 'chat', element: this.#element, late, shown: { name, text }, record }
  }

  gift(quantity: number, finished: boolean, more: Partial<PageRow['record']> = {}): PageRow {
    this.#element += 1
    const record = {
      messageId: '900',
      roomId: '100',
      userId: '200',
      handle: 'cleo',
      createdAt: String(Date.now()),
      giftId: '5655',
      giftName: 'Rose',
      giftType: '1',
      giftCoins: '1',
      quantity: String(quantity),
      finished: finished ? '1' : '0',
      streakId: '300',
      ...more,
    }
    return {
      kind: 'gift',
      element: this.#element,
      late: false,
      shown: { name: 'Cleo', gift: 'Rose', quantity: `x${quantity}` },
      record,
    }
  }
}
