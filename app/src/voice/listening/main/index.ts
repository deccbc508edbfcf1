import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, windowsShell } from '../../../base/core/main/index.ts'
import { listeningBridge } from '../bridge.ts'
import { recognitionScript } from './recognition-script.ts'
import { type Recognizer, recognizerPipes, SystemListener } from './system-listener.ts'

/** In development another program may stand in for the recognizer of Windows. An installed app has only the real one. */
function startRecognizer({ programs, host }: Core): Recognizer {
  const testRecognizer = host.packaged ? undefined : process.env.QIV_TEST_RECOGNIZER
  if (testRecognizer) {
    // The app's own program may be the desktop shell, which then runs as plain Node.js.
    const env = { ...process.env, ELECTRON_RUN_AS_NODE: '1' }
    return programs.start(process.execPath, [testRecognizer], { pipes: recognizerPipes, env })
  }
  const script = Buffer.from(recognitionScript, 'utf16le').toString('base64')
  const words = ['-NoProfile', '-NonInteractive', '-EncodedCommand', script]
  return programs.start(windowsShell(), words, { pipes: recognizerPipes })
}

/** Opens the microphone for single turns, each of which the main window asks for. */
export function startListening(core: Core, account: Pick<AccountSession, 'changed'>): void {
  const { bridge, quit } = core
  const listener = new SystemListener(() => startRecognizer(core))
  const stop = () => listener.stop()

  bridge.handle(listeningBridge.listenSystem, (conversational) => listener.listen(conversational === true))
  bridge.handle(listeningBridge.stopListening, stop)
  account.changed.add(stop)
  // A window that was loaded anew knows nothing of the turn that its former page began.
  bridge.pageListens.add(stop)
  quit.onQuit('speech recognition', stop)
}
