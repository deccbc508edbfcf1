import { PAGE_BRIDGE } from '../../page-bridge.ts'
import { answerQuestion, type PageApp, PageReader } from './read-page.ts'

/** The script that runs inside the LIVE page. The app may bring it twice to the same page. */
const STARTED = Symbol.for('qiv reader')
const page = window as unknown as Record<string | symbol, unknown>

async function start(): Promise<void> {
  const app = page[PAGE_BRIDGE] as PageApp | undefined
  if (!app || page[STARTED]) return
  page[STARTED] = true
  const map = await app.begin()
  const reader = new PageReader(app, map)
  app.onQuestion(({ id, ...question }) => {
    answerQuestion(reader, map, question).then(
      (answer) => app.answer(id, answer),
      () => app.answer(id, undefined),
    )
  })
  reader.start()
}

start().catch(() => {})
