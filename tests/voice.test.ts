/*
 * Drives one running app through its own window and checks its voice features, from choosing a
 * voice to clips, giveaways and chat questions. One `app` serves every test, and page, settings
 * and checkboxes carry over, so the tests depend on their order: the giveaway test, for one, works
 * on the page that the clip test opened. `hand` puts in spoken words, chat messages and prepared
 * answers, and its `state` gives back the requests made, which show what really went out.
 */
import { execFileSync } from 'node:child_process'
import { createServer } from 'node:http'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

// The last step leaves the window on the voice page, where the first test starts without opening
// anything.
beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  await app.openPage('tavrin-voice')
})
afterAll(() => app.close())

/** A model server of the creator's own, which only has to be there. */
async function serveLocalModel(): Promise<void> {
  // Whatever path is asked for, the answer is the same list with one model.
  const server = createServer((_request, answer) => answer.end(JSON.stringify({ models: [{ name: 'qwen3:1.7b' }] })))
  // Where another one runs already, that one answers.
  await new Promise<unknown>((ready) => server.once('error', ready).listen(11434, '127.0.0.1', () => ready(undefined)))
  onTestFinished(() => void server.close())
}

/** Asks the voice for one line; answers its first letters, or why there is none. */
function speak(line: string): Promise<string> {
  // This function runs inside the page, so it can't see `line` and gets it as an argument. Success
  // and failure both come back as text: a sound gives its first four bytes, "RIFF" for a WAV file,
  // and a rejection gives its message.
  return app.window.evaluate(async (text) => {
    const { qivBridge } = window as unknown as { qivBridge: { speakNatural(...input: unknown[]): Promise<Uint8Array> } }
    const sound = qivBridge.speakNatural(text, 'natural:af_heart', 1)
    return sound.then(
      (bytes) => String.fromCharCode(...bytes.slice(0, 4)),
      (error: Error) => error.message,
    )
  }, line)
}

function voiceProcesses(): string[] {
  // `--ppid` lists only direct children of the app. The `=` signs drop the header, so each row
  // begins with a process number.
  const rows = execFileSync('ps', ['-o', 'pid=,args=', '--ppid', String(app.process.pid)], { encoding: 'utf8' })
  return rows.split('\n').filter((row) => row.includes('natural-tts-worker'))
}

test('a creator chooses a voice and hears it', async () => {
  const { window } = app
  const bar = window.locator('#tavrinVoiceBar')
  await bar.getByLabel('Desktop voice').selectOption('George')
  await window.getByRole('heading', { name: 'Your Tavrin speaks as George' }).waitFor()
  await window.getByText('✓ Voice ready').waitFor()
  await bar.getByRole('button', { name: 'Preview voice' }).click()
  await window.getByText('The test voice is playing normally.').waitFor()
})

test('an engine that crashes is replaced for the next line, and none outlives the app', async () => {
  expect(await speak('Now the voice crashes.')).toMatch(/stopped/)
  expect(await speak('And here it is again.')).toBe('RIFF')
  // The crashed engine must be gone by now, so a second row here fails the test.
  const [running, ...more] = voiceProcesses()
  expect(more).toEqual([])
  // Not awaited, because this line is meant to hang. The empty catch keeps a rejection at the
  // restart from counting as unhandled.
  void speak('Now the voice hangs.').catch(() => {})
  // The app hears its window's requests in their order, so it has begun the line once it answers this one.
  await app.window.evaluate('qivBridge.status()')
  await app.restart()
  // Signal 0 sends nothing and only asks whether the process exists; ESRCH means it doesn't. A row
  // such as "4321 /path" parses to 4321.
  expect(() => process.kill(Number.parseInt(running!, 10), 0)).toThrow('ESRCH')
})

test('“clip that huge comeback” saves the moment under that title, and talk about clips saves nothing', async () => {
  const { window, hand, openPage } = app
  await app.readChats('twitch')
  await openPage('microphone-commands')
  await window.getByLabel('Voice Clipping').check()
  for (const words of ['I said clip that earlier', 'clip that and stop streaming', 'clip that huge comeback']) {
    expect(await hand({ do: 'say', words })).toEqual({ ok: true })
  }
  // The spoken confirmation comes first, so the clip request has been made before the state is
  // read.
  await window.locator('.speechNow', { hasText: 'I saved the moment using Twitch.' }).waitFor({ state: 'attached' })
  const { requests } = (await hand({ do: 'state' })) as { requests: { path: string; body: object }[] }
  // The whole list is compared, so a clip made from either of the first two sentences would show
  // up as an extra entry.
  expect(requests.filter(({ path }) => path.endsWith('clip/twitch')).map(({ body }) => body)).toEqual([
    { title: 'huge comeback' },
  ])
})

test('a giveaway is opened in a conversation, and only after a yes', async () => {
  const { window, hand } = app
  const conversation = window.getByLabel('Conversation testing')
  await serveLocalModel()
  await window.getByRole('button', { name: 'Check the local model' }).click()
  await hand({ do: 'set', path: 'respond', value: { 'Tavrin, what should we talk about next?': 'Your new keyboard.' } })
  const say = async (words: string) => expect(await hand({ do: 'say', words })).toEqual({ ok: true })
  const answered = (words: string) => window.locator('.speechNow', { hasText: words }).waitFor({ state: 'attached' })
  // What a single command was asked is over once the conversation begins.
  await window.getByLabel('Voice Clipping').uncheck()
  await window.getByRole('button', { name: 'Test one voice command' }).click()
  await say('Spin the wheel now.')
  await answered('Spin the wheel now?')
  await conversation.check()
  await window.getByRole('button', { name: 'Start voice conversation' }).click()
  await say('Yes!')
  // Reads the requests anew at each call, so the same check works before and after the yes.
  const giveaways = async () => {
    const { requests } = (await hand({ do: 'state' })) as { requests: { path: string; body: object }[] }
    return requests.filter(({ path }) => path.endsWith('giveaways/start')).map(({ body }) => body)
  }
  await say('Start a giveaway.')
  expect(await window.locator('.chatMessage', { hasText: 'before drawing' }).count()).toBe(0)
  await say('Tavrin, start a giveaway.')
  // One answer at a time, as each belongs to its own question: the first becomes the prize, the
  // second the keyword, "Gift card." giving "!giftcard".
  for (const answer of ['A gift card.', 'Gift card.']) await say(answer)
  await answered('Open a giveaway for A gift card')
  expect(await giveaways()).toEqual([])
  await say('Yes.')
  await answered('The giveaway for A gift card is open.')
  // Other fields in the body are allowed, but there must be exactly one request.
  expect(await giveaways()).toMatchObject([{ prizeName: 'A gift card', keyword: '!giftcard' }])
  await say('Tavrin, what should we talk about next?')
  await answered('Your new keyboard.')
  await window.getByRole('button', { name: 'Turn off' }).click()
  await window.locator('#microphoneOpen').waitFor({ state: 'hidden' })
})

test('an evening of questions: each platform’s are dealt with as the creator chose', async () => {
  const { window, hand, openPage } = app
  const question = 'What time do you stream tomorrow?'
  await hand({ do: 'set', path: 'help', value: { [question]: 'At eight.' } })
  await app.readChats('twitch', 'kick', 'youtube', 'rumble')
  await openPage('tavrin-automation')
  // The keys complete element ids, so "Twitch" finds `#modeTwitch`; chat messages and question
  // items use the lower-case name.
  const choose = async (modes: Record<string, string>) => {
    for (const [platform, mode] of Object.entries(modes)) await window.locator(`#mode${platform}`).selectOption(mode)
    await window.locator('#saveInteractionSettings').click()
    await window.getByText('Autopilot preferences saved privately on this computer.').first().waitFor()
  }
  const ask = async (...platforms: string[]) => {
    for (const platform of platforms) await hand({ do: 'chat', platform, name: 'Ada', text: question })
  }
  const told = (platform: string, sentence: string) =>
    window
      .locator(`.questionItem[data-platform=${platform}]`, { hasText: sentence })
      .first()
      .waitFor({ state: 'attached' })
  // Four modes for one and the same question, so each platform must end differently.
  await choose({ Twitch: 'autopilot', Kick: 'ask', YouTube: 'speak', Rumble: 'suggestions' })
  await openPage('live')
  await ask('kick', 'youtube', 'rumble', 'twitch')
  await told('kick', 'Waiting for your approval. Nothing was posted.')
  await told('youtube', 'Spoken on stream only. Nothing was posted to chat.')
  await told('rumble', 'Draft prepared silently. Nothing was posted.')
  await window.locator('.questionItem[data-platform=kick]').getByRole('button', { name: 'Approve and Post' }).click()
  await told('kick', 'Posted to kick.')
  // Posts arrive in their own time and in either order, hence the polling and the sort. A post to
  // YouTube or Rumble would lengthen the list and fail it.
  await vi.waitFor(async () => {
    const { requests } = (await hand({ do: 'state' })) as {
      requests: { body: { platform?: string; message?: string } }[]
    }
    const posts = requests.filter(({ body }) => body.message === 'At eight.').map(({ body }) => body.platform)
    expect(posts.sort()).toEqual(['kick', 'twitch'])
  }, 60_000)
  // A locator searches afresh at each use, so this one also finds the later question.
  const left = window.locator('.questionItem[data-platform=twitch]')
  // What is posted goes by itself.
  await left.waitFor({ state: 'detached' })
  await openPage('tavrin-automation')
  await choose({ Twitch: 'off' })
  await ask('twitch')
  await openPage('live')
  await left.waitFor()
  expect(await left.locator('.questionDeliveryStatus').textContent()).toBe('')
})
