/*
 * Starts the voices in the main process and connects them to the bridge, the status and the
 * quitting of the app. Natural speech goes through one `NaturalVoiceHost`, whose engine runs in a
 * process of its own; Windows voices go through `SystemSpeaker` and `SystemSpeech`. Choices of a
 * voice are handed to `VoiceSettings`, which shares that host.
 */
import { mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, helperProgram } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import { voicesBridge } from '../bridge.ts'
import { offeredVoices } from '../natural-voice-catalog.ts'
import { NaturalVoiceHost } from './natural-voice-host.ts'
import { NaturalVoiceProcess } from './natural-voice-process.ts'
import { SystemSpeaker, startSystemShell } from './system-speaker.ts'
import { SystemSpeech } from './system-speech.ts'
import { createSystemVoiceCatalog, readWindowsVoiceCatalog, type SystemVoice } from './system-voices.ts'
import { VoiceSettings } from './voice-settings.ts'

const LONGEST_LINE = 1000

export interface Voices {
  /** Ends speech that is being prepared, and forgets what was. */
  stopNaturalSpeech(): void
  /** The installed Windows voices. */
  systemVoices(): Promise<SystemVoice[]>
}

/** In development another engine may speak, and the window says so. An installed app has only the real one. */
function testEngine({ packaged }: Core['host']): string {
  // An installed app ignores the variable. The empty string means that no test engine is set, and
  // the callers rely on its being falsy.
  return packaged ? '' : (process.env.QIV_TEST_VOICE ?? '')
}

function startHost(core: Core, account: AccountSession): NaturalVoiceHost {
  const cacheDir = join(core.profile.userData, 'natural-voices-cache')
  const worker = join(core.host.folders.app, 'worker', 'natural-tts-worker.js')
  const testModule = testEngine(core.host)
  // Becomes a file URL because `import()` doesn't take a Windows path with a drive letter. With no
  // test engine this stays empty, and the real packages are used below.
  const specifier = testModule && pathToFileURL(testModule).href
  const naturalTtsRuntime = {
    specifier: specifier || 'kokoro-js',
    transformersSpecifier: specifier || '@huggingface/transformers',
    cacheDir,
  }
  return new NaturalVoiceHost(core, account.profile, {
    // A function and not a ready process, so that a new engine can be forked after one has ended.
    startProcess() {
      const options = { serviceName: 'QIV Natural Voice', stdio: 'pipe' } as const
      return new NaturalVoiceProcess(core.desktop.utilityProcess.fork(worker, [], options))
    },
    runtime: naturalTtsRuntime,
    // With `recursive` a folder that already exists is no error, so this can run before every
    // request.
    prepareFolder: () => mkdir(cacheDir, { recursive: true }),
  })
}

/**
 * Call it once per app: it registers the bridge handlers and the quit step, and creates the one
 * host that they share.
 */
export function startVoices(core: Core, account: AccountSession): Voices {
  const { bridge, status } = core
  const host = startHost(core, account)
  const settings = new VoiceSettings(core, account, host)
  const systemSpeaker = new SystemSpeaker(() => startSystemShell(core.programs))
  const systemSpeech = new SystemSpeech(systemSpeaker, core.host.system)

  status.provide({
    naturalVoiceState: () => host.naturalVoiceState,
    // The file's name without its ending, so "fake-voice.js" shows as "fake-voice". It is empty
    // when the real engine speaks.
    naturalVoiceTestEngine: () => basename(testEngine(core.host), '.js'),
  })
  // Getting ready starts with a refreshed profile, so the first line has less to wait for.
  account.profile.refreshed.add(() => host.warmInBackground())

  bridge.handle(voicesBridge.speakNatural, (words, voiceId, rate) =>
    host.speakNatural(text(words, LONGEST_LINE), voiceId, rate),
  )
  // The window doesn't say which kind of voice is speaking, so both are stopped.
  bridge.handle(voicesBridge.stopSpeaking, () => {
    host.stopNaturalSpeech()
    systemSpeaker.stop()
    return true
  })
  // The status is read after loading, so the answer already shows the new state. If loading fails,
  // the caller gets that error instead.
  bridge.handle(voicesBridge.installNaturalVoices, async () => {
    await host.loadNaturalTts()
    return status.status()
  })
  bridge.handle(voicesBridge.naturalVoices, offeredVoices)
  bridge.handle(voicesBridge.setDesktopVoice, (voiceId) => settings.setDesktopVoice(voiceId))
  bridge.handle(voicesBridge.setPlatformVoices, (voices) => settings.setPlatformVoices(voices))
  // The pitch that the window sends along is dropped here.
  bridge.handle(voicesBridge.speakSystem, (words, voiceId, rate) => systemSpeech.speakSystem(words, voiceId, rate))
  bridge.handle(voicesBridge.speakSystemAudio, (...input) => systemSpeech.speakSystemAudio(...input))

  core.quit.onQuit('voices', () => {
    host.close()
    systemSpeaker.stop()
  })

  return {
    // Stops natural speech alone, unlike the bridge's `stopSpeaking`.
    stopNaturalSpeech: () => host.stopNaturalSpeech(),
    systemVoices: createSystemVoiceCatalog(() =>
      readWindowsVoiceCatalog(core.programs, helperProgram(core.host, 'QIV-Voice-Catalog')),
    ),
  }
}
