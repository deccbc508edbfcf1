/*
 * Plays one streaming evening through the running app, then checks what is left of it: the report
 * with its thank-you, video and summary, the plan for the next stream, and the search among many
 * evenings. One app serves all tests and keeps its data between them, so their order matters: the
 * last test looks for the title, the marked moment and the attached file that the first one
 * stored. Platform events go in through `app.hand`, while `app.shell` answers file choices and
 * tells what was opened or copied. Buttons and texts in the window do the rest, and most steps
 * wait for a text before the next one begins.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { StreamRecap } from '../app/src/evening/stream-reports/stream-recap.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

/**
 * In milliseconds, 86,400,000, so that it can be subtracted from what `Date.parse` returns.
 */
const DAY = 24 * 60 * 60_000

let app: RunningApp
beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
})
afterAll(() => app.close())

/**
 * Playwright refuses to click when a locator matches several elements. Hidden buttons of the same
 * name are dropped, and the first of the visible ones is taken.
 */
const press = (name: string) =>
  app.window.getByRole('button', { name, exact: true }).filter({ visible: true }).first().click()
/**
 * Works as an assertion: it waits for the words to be visible and fails the test by its timeout if
 * they never are. A plain string also matches as part of a longer text.
 */
const said = (words: string | RegExp) => app.window.getByText(words).filter({ visible: true }).first().waitFor()
const sessionButton = () => app.window.locator('#streamSessionButton')

/**
 * Runs a whole stream around `during`: it makes the platform live, starts, waits until chat is
 * read, lets the caller act, ends, and returns once the report has its heading. Callers can
 * therefore read the report right after it.
 */
async function stream(title: string, during: () => Promise<void>): Promise<void> {
  await app.hand({ do: 'platform', platform: 'twitch', linked: true, live: true, viewers: 12, title })
  await app.window.evaluate('qivBridge.refreshHealth()')
  await sessionButton().getByText('Start Dazivo Dirududov').click()
  await app.window.getByRole('button', { name: 'Full app ↗' }).click()
  // `during` hands in chat at once, so at least one platform has to be active first. `||
  // undefined` turns a plain false into undefined, the result that stands for “not yet”.
  await untilWorks('The chat to be read', async () => {
    const { activePlatforms } = await app.window.evaluate<{ activePlatforms: string[] }>('qivBridge.status()')
    return activePlatforms.length > 0 || undefined
  })
  await during()
  await sessionButton().getByText('End Dazivo Dirududov').click()
  await app.window.locator('.reportHead h2').waitFor()
}

test('after a stream, a person thanks their supporters, ties a video to a moment and finds the evening again', async () => {
  await app.openPage('stream-plan')
  await app.window.getByLabel('Name of the plan').fill('Tower night')
  await press('Save Stream Plan')
  await said('✓ Tower night is saved privately on this computer and ready to reuse.')

  await stream('First try: the tower', async () => {
    await app.hand({ do: 'chat', platform: 'twitch', name: 'Ada', text: 'Hello there' })
    await app.hand({ do: 'event', platform: 'twitch', kind: 'follow', name: 'Ada' })
    // The report is checked for exactly one message and one thank-you, so the stream must not end
    // before both are counted. While there is no active recap, the optional chaining gives
    // undefined and the wait goes on.
    await untilWorks('Both to be counted', async () => {
      const { active } = await app.window.evaluate<{ active?: { totals: Record<string, number> } }>(
        'qivBridge.streamRecaps()',
      )
      return (active?.totals.chat === 1 && active.totals.supporter === 1) || undefined
    })
    await app.openPage('after-stream')
    await app.window.getByLabel('Label of the next moment').fill('The jump')
    await press('Mark this moment')
    await said('Moment saved. Review marked moments and clip commands below.')
  })
  await said('1 message and 1 thank-you to say')

  await press('Thank your supporters')
  const message = app.window.getByLabel('Your thank-you')
  await expect(message.inputValue()).resolves.toContain('Ada')
  // The ampersand is there on purpose. Put into the address unescaped, it would end the `text`
  // parameter after “Thank you, Ada ”, and the comparison with the decoded parameter below would
  // fail.
  await message.fill('Thank you, Ada & all!')
  await press('Open X draft')
  await said('X draft opened. Review and publish it there.')
  // Filters by kind and takes the last entry, because the list holds everything handed to the
  // system so far.
  const [opened] = (await app.shell.handed()).filter(({ kind }) => kind === 'address').slice(-1)
  expect(new URL(opened!.target).searchParams.get('text')).toBe('Thank you, Ada & all!')
  await press('Close')

  const video = join(app.data, 'jump.mp4')
  // Five letters are enough as content, since the app attaches and opens the file without checking
  // that it plays.
  await writeFile(video, 'video')
  // The answer is laid ready before the button is pressed, because the press is what asks for a
  // file.
  await app.shell.answer({ files: [video] })
  await press('Attach saved video')
  await said('File attached. Open it to check playback. Nothing was uploaded.')
  await press('Play')
  await said('Opened in your default video player. Check playback there.')
  expect((await app.shell.handed()).at(-1)).toMatchObject({ kind: 'file', target: expect.stringMatching(/jump\.mp4$/) })

  await press('Copy summary')
  await said('Report summary copied. Nothing was posted.')
  const summary = await app.shell.clipboard()
  // The `s` flag lets the dot run across line breaks. The title has to be the whole first line,
  // and the moment has to end a later one.
  expect(summary).toMatch(/^First try: the tower\n.*Marked moment \| The jump\n/s)
  // The summary is meant to be pasted elsewhere, so the name of a file on this computer must not
  // be in it.
  expect(summary).not.toContain('jump.mp4')
})

test('the plan for the next stream reaches the page that tells the platforms', async () => {
  await app.openPage('connections')
  await untilWorks('The sign-in', async () => {
    // Each attempt clicks the creator button if there is one and then reports the path, using the
    // comma operator. The optional chaining keeps an attempt from failing while the button is not
    // there yet.
    const pressed = "(document.querySelector('button[data-creator]')?.click(), location.pathname)"
    return (await app.inHostedPage(pressed)) !== '/signin' || undefined
  })
  await app.openPage('stream-plan')
  // Quotes and a closing script tag would break a title that is pasted into script or markup
  // unescaped. It has to arrive in the hosted page letter for letter.
  await app.window.getByLabel('Stream title').fill('Second try: "the tower" </script>')
  await app.window.getByLabel('Game or category').fill('Climbing')
  await press('Use this plan’s title and category')
  // `join()` puts a comma between the two values, hence “…</script>,Climbing” below. A field that
  // is missing counts as empty text, so the poll goes on instead of throwing.
  const shown = `['detailTitle', 'detailGame'].map((id) => document.getElementById(id)?.value).join()`
  await expect.poll(() => app.inHostedPage(shown)).toBe('Second try: "the tower" </script>,Climbing')

  // Between two games, whoever is at their keyboard looks for it by its name.
  await app.openPage('live')
  await app.window.keyboard.press('Control+K')
  await app.window.keyboard.type('stream details')
  await app.window.keyboard.press('Enter')
  await app.window.getByRole('heading', { name: 'Stream Details', exact: true }).waitFor()
})

/** Gives the creator a month of earlier evenings, since one that begins right after another goes on with its report. */
async function addEarlierEvenings(): Promise<void> {
  // The app has to be gone before its file is changed, or it could write its own state over the
  // new history. SIGKILL also leaves it no time to save anything while it ends.
  app.process.kill('SIGKILL')
  const file = (await readdir(app.data, { recursive: true })).find((name) => name.endsWith('stream-recaps.json'))
  const path = join(app.data, file!)
  const stored = JSON.parse(await readFile(path, 'utf8')) as { history: StreamRecap[] }
  const [evening] = stored.history
  // Copies the one real evening 25 times, each a day further back: index 0 lies one day before it,
  // index 24 lies 25 days before it. With the original that makes the 26 streams the next test
  // counts.
  const earlier = Array.from({ length: 25 }, (_, index): StreamRecap => {
    const back = (moment: string) => new Date(Date.parse(moment) - (index + 1) * DAY).toISOString()
    const { startedAt, endedAt = startedAt } = evening!
    // Audience and moments are emptied in the copies, so “The jump” remains a moment of the real
    // evening alone and the search for it has one result.
    const analytics = { ...evening!.analytics!, audience: [] }
    const times = { startedAt: back(startedAt), endedAt: back(endedAt) }
    return { ...evening!, ...times, id: `earlier${index}`, name: `Evening ${index}`, moments: [], analytics }
  })
  // The real evening stays in front and the copies follow from newest to oldest. Other fields of
  // the file are kept as they were.
  await writeFile(path, JSON.stringify({ ...stored, history: [evening, ...earlier] }))
  await app.restart()
}

test('among many evenings, one is found by its marked moment, also after a restart', async () => {
  await addEarlierEvenings()
  await app.openPage('after-stream')
  await press('All 26 streams')
  const rows = app.window.locator('#afterStreamHistory li')
  expect(await rows.count()).toBe(26)
  await app.window.getByLabel('Search', { exact: true }).fill('evening 7')
  // The click also checks the search, because Playwright refuses it when more than one row is
  // left. “evening 7” fits only “Evening 7”: the names run from 0 to 24, and “Evening 17” does not
  // contain it.
  await rows.click()
  await app.window.locator('.reportHead', { hasText: 'Evening 7' }).waitFor()

  await press('All 26 streams')
  // Capitals differ from the stored “The jump”, so the search has to ignore case. It also has to
  // look into moments, since the stream's title does not have these words.
  await app.window.getByLabel('Search', { exact: true }).fill('THE JUMP')
  await rows.click()
  await app.window.locator('.reportHead', { hasText: 'First try: the tower' }).waitFor()
  await said('Attached file: jump.mp4. Playback has not been verified.')
})
