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
  app.onQuestion(({ id, ...question }) => {
    answerQuestion(map, question).then(
      (answer) => app.answer(id, answer),
      () => app.answer(id, undefined),
    )
  })
  new PageReader(app, map).start()
}

start().catch(() => {})
