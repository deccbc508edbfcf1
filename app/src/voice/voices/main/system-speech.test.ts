/*
 * Runs the speech class against a real child process: Node executes the script below, which
 * answers in the lines that the speaker reads. Requests go through one shared speaker, and the
 * words or the voice in a request pick the failure to play out. The children are recorded as they
 * start, so a test can tell whether a process was used again. After each test the speaker is
 * stopped and the record emptied, so a hanging request can't reach into the next test.
 */
import { afterEach, expect, test } from 'vitest'
import { ChildPrograms } from '../../../base/core/main/index.ts'
import { type SpeakerProcess, SystemSpeaker, speakerPipes } from './system-speaker.ts'
import { SystemSpeech, windowsRate } from './system-speech.ts'

/**
 * Speaks the lines of the system shell's script: says back what it was asked, as sound. The words decide what goes wrong.
 */
const double = `
  const base64 = (text) => Buffer.from(text).toString('base64')
  console.log('READY\\r')
  require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
    const request = JSON.parse(Buffer.from(line, 'base64'))
    if (request.voice === 'Nobody') return console.log('ERROR:' + base64('Voice is not installed.') + '\\r')
    console.log('STARTED\\r')
    if (request.text === 'crash') return process.exit(1)
    if (request.text === 'choke') return console.log('ERROR:' + base64('The device is gone.') + '\\r')
    if (request.text === 'hang') return
    if (request.captureAudio) console.log('AUDIO:' + base64(JSON.stringify(request)) + '\\r')
    console.log('DONE\\r')
  })`

const programs = new ChildPrograms()
const started: SpeakerProcess[] = []
const speaker = new SystemSpeaker(() => {
  const child = programs.start(process.execPath, ['-e', double], { pipes: speakerPipes })
  started.push(child)
  return child
})
/**
 * The platform is handed in, so these tests take the Windows path on whatever system they run.
 */
const speech = new SystemSpeech(speaker, 'win32')

afterEach(() => {
  speaker.stop()
  started.length = 0
})

test('brings words in any script to the voice as they are, and its sound back', async () => {
  // Quotes, a comment sign and a command would do harm if they were pasted into a script, and the
  // repeated letters go past the limit of 1000.
  const words = `"; Remove-Item * # 日本語 ${'x'.repeat(1500)}`
  const audio = await speech.speakSystemAudio(words, 'native:Microsoft Zira Desktop', 1.5)
  // The double sends the whole request back as its sound, so the bytes show what arrived. Speed
  // 1.5 gives (1.5 - 1) * 5 = 2.5, which rounds to 3.
  expect(JSON.parse(Buffer.from(audio).toString())).toEqual({
    voice: 'Microsoft Zira Desktop',
    rate: 3,
    text: words.slice(0, 1000),
    captureAudio: true,
  })
  // A voice without the prefix works too, and the same process serves both requests.
  await speech.speakSystemAudio('again', 'Microsoft Zira Desktop', 1)
  expect(started).toHaveLength(1)
})

test('what broke off after the first sound is an answer when it was aloud, else a failure', async () => {
  const interrupted = { preparationMs: 0, interrupted: true }
  // Both words fail after STARTED: one with an error line, the other because the process ends.
  for (const words of ['choke', 'crash']) expect(await speech.speakSystem(words, 'Zira', 1)).toEqual(interrupted)
  await expect(speech.speakSystemAudio('choke', 'Zira', 1)).rejects.toThrow('The device is gone.')
  // This voice fails before STARTED, so even speech aloud rejects.
  await expect(speech.speakSystem('Hello', 'Nobody', 1)).rejects.toThrow('Voice is not installed.')
  expect(await speech.speakSystem('Hello', 'Zira', 1)).toEqual({ preparationMs: expect.any(Number) })
})

test('a stop ends everybody who waits', async () => {
  // The first request never finishes and three more wait behind it. The fifth is refused at once.
  const waiting = ['hang', 'a', 'b', 'c', 'd'].map((words) => speech.speakSystemAudio(words, 'Zira', 1))
  await expect(waiting[4]).rejects.toThrow('Windows speech is busy.')
  speaker.stop()
  for (const each of waiting.slice(0, 4)) await expect(each).rejects.toThrow('Windows speech was stopped.')
})

test('elsewhere than on Windows nothing is started', async () => {
  const elsewhere = new SystemSpeech(speaker, 'linux')
  await expect(elsewhere.speakSystem('Hello', '', 1)).rejects.toThrow('currently available on Windows')
  await expect(elsewhere.speakSystemAudio('Hello', '', 1)).rejects.toThrow('require Windows')
})

// Math.round takes a half upwards, so 0.5 gives -2.5 and then -2. Speed 4 gives 15, which is held
// at 10, and a word that is no number gives 0.
test.each([
  [0, -5],
  [0.5, -2],
  [0.8, -1],
  [1, 0],
  [1.5, 3],
  [4, 10],
  ['fast', 0],
])('the speed %s is the Windows rate %i', (multiplier, rate) => {
  expect(windowsRate(multiplier)).toBe(rate)
})
