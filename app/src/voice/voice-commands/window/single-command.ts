/*
 * Runs one spoken sentence from a button or key through the shared conversation, without needing
 * the name. begin() checks whether listening is possible, listen() records and passes the sentence
 * on, and the bridge's answer is used only if the conversation did not handle it. The listening
 * flag covers the recording alone, so a slow command does not block the next one.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { createButton, setFlag, setText } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { applyVoiceDialect } from '../../listening/wake-phrases.ts'
import type { Microphone } from '../../listening/window/index.ts'
import type { VoiceCommandReply } from '../bridge.ts'
import type { Conversation } from './conversation.ts'

const NOT_CONNECTED = 'Pair this computer with your creator profile first.'
const ASKED = 'Your Tavrin has a question. Press again to answer.'
const FAILED = 'The native microphone command failed.'

export interface SingleCommandOptions {
  status: StatusView
  microphone: Microphone
  conversation: Pick<Conversation, 'run' | 'awaitsAnswer' | 'standing'>
  answer(sentence: string): Promise<VoiceCommandReply>
  reply(text: string, from?: VoiceCommandReply): void
  say(sentence: string): void
}

export interface SingleCommand {
  readonly button: HTMLButtonElement
  /** Listens, also while the microphone is open for clips. */
  begin(): Promise<void>
  update(): void
}

/** Listens for one command, which needs no name. */
export function createSingleCommand(parts: SingleCommandOptions): SingleCommand {
  const { status, microphone, conversation, answer, reply, say } = parts
  // Asked anew each time, since the mode can change while a command is running.
  const talks = () => microphone.mode === 'conversation'
  let listening = false

  async function listen(): Promise<void> {
    // Taken before the first wait, so a sentence or answer that arrives after the scope has ended
    // is dropped.
    const isCurrent = microphone.scope()
    const heard = await microphone.listenOnce(say, 'Listening for up to 10 seconds…').finally(() => {
      // What it asks for may take a minute, and the next moment is worth a clip, too.
      listening = false
      update()
    })
    if (!isCurrent()) return
    const sentence = applyVoiceDialect(heard, status.current ?? {})
    say(`Heard: “${heard}” — working…`)
    // The second argument says the sentence was meant for the assistant, so it is not taken as a
    // passing remark.
    if (await conversation.run(sentence, true)) {
      // A reply that expects an answer leaves the follow-up open, and that decides which line is
      // shown.
      say(conversation.awaitsAnswer() ? ASKED : 'Voice command completed.')
      return
    }
    const said = await answer(sentence)
    if (!isCurrent()) return
    say(`Heard: “${heard}”`)
    reply(said.response, said)
  }

  async function begin(): Promise<void> {
    if (!status.current || listening || talks()) return
    if (!status.connected) {
      say(NOT_CONNECTED)
      return
    }
    // Set before any wait, so a second press during the recording ends at the check above.
    listening = true
    update()
    await listen().catch((error) => say(friendlyBridgeError(error, FAILED)))
    // Reached after a failure too, as the error was caught above. If a conversation was opened
    // meanwhile, its own state is left alone.
    if (!talks()) void conversation.standing.tell('idle')
  }

  // Starts without a label; update() fills it in before the button is handed out.
  const button = createButton('', 'secondary', () => void begin(), { id: 'nativeCommandButton' })
  function update(): void {
    const listens = microphone.mode !== 'off'
    setText(button, listens ? 'Listening Automatically' : 'Test one voice command')
    setFlag(button, 'disabled', listens || listening)
  }
  update()
  return { button, begin, update }
}
