/*
 * Builds the card that shows whether chat is being read aloud and what is being said, with buttons
 * to pause, to skip and to bring silenced platforms back. The elements are made once; update then
 * derives their whole content from speech, output, trouble and the window's status. It runs after
 * a pause change and after the sender name switch is used, and whoever owns the card calls it for
 * other changes. The one state kept here is a timer that delays the line about what is being said.
 */
import { friendlyBridgeError } from '../../../../base/core/bridge-error.ts'
import { counted } from '../../../../base/core/counted.ts'
import { platformNames } from '../../../../base/core/platforms.ts'
import {
  clockTime,
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  createSwitch,
  element,
  type StateName,
  type StatusLine,
  secondHand,
  setAttribute,
  setClass,
  setFlag,
  setState,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../../base/window-shell/window/index.ts'
import { creatorPlatformOrder } from '../../../../chat/chat-readers/chat-platforms.ts'
import { chatsAwaited, chatsReadElsewhere } from '../../../../chat/chat-readers/chats-being-read.ts'
import type { SpeechOutput } from '../dispatcher/speech-output.ts'
import type { Speech } from '../speech.ts'
import type { VoiceTrouble } from '../voice-trouble.ts'

export interface ChatVoiceCardOptions {
  shell: Shell
  speech: Speech
  output: SpeechOutput
  trouble: VoiceTrouble
  timing: StatusLine
  /** The window stands beside a game. */
  isNarrow(): boolean
}

export interface ChatVoiceCard {
  readonly root: HTMLElement
  /** How the voice does, and what it says. */
  readonly standing: readonly HTMLElement[]
  readonly pause: HTMLButtonElement
  readonly choices: readonly HTMLElement[]
  update(): void
}

/**
 * In milliseconds: how long messages must wait with nothing being said before the line and the
 * skip button change.
 */
const BREATH = 600
const TEAM_PAUSED = 'Your team paused chat.'
/**
 * Shown while another computer reads the chats: now takes the place of the idle line, help stands
 * below it.
 */
const elsewhere = {
  now: 'Only thanks are said here.',
  help: 'Your other computer reads chat aloud, and both thank viewers. Switch off the thanks of one of them in Automation.',
}
const example = { named: 'Example: “Mystic says, Great stream!”', unnamed: 'Example: “Great stream!”' }

/** What the assistant is saying, and the button that ends the reading of chat. */
export function createChatVoiceCard(parts: ChatVoiceCardOptions): ChatVoiceCard {
  const { shell, speech, output, trouble, timing, isNarrow } = parts
  const { status } = shell
  const state = createStateWord('quiet', '')
  const now = element('p', { class: 'speechNow' })
  const waiting = element('span')
  // The click reads speechPaused at that moment, so a pause that came from elsewhere is ended and
  // not begun again.
  const pause = createButton('Pause chat voice', 'secondary', () => speech.pauseSpeech(!speech.speechPaused), {
    id: 'speechPauseButton',
    class: 'secondary hurried',
  })
  // A spoken command and a control deck pause it as well.
  speech.pauseChanged.add(update)
  const skip = createButton('Skip speech', 'secondary', () => void speech.skipSpeech(), {
    id: 'speechSkipButton',
    class: 'secondary hurried',
    title: 'Skip the current speech and continue the queue',
  })

  /** A platform is silenced by a spoken command. Whoever has closed their microphone since needs another way back. */
  const readAgain = createButton('', 'secondary', () => {
    // The filter in silent makes a new array, so the loop still reaches each platform while
    // readAloud changes the set behind it.
    for (const platform of silent()) speech.readAloud(platform, true)
  })
  const silenced = element('div', { class: 'actions' }, readAgain)

  const twoVoices = element('p', { class: 'help', text: elsewhere.help })
  const saved = createStatusLine()
  const names = createSwitch('Read sender names', saveNames, example.named)
  names.input.dataset.needsPairing = ''

  function saveNames(enabled: boolean): void {
    try {
      speech.setReadSenderNames(enabled)
      const how = enabled ? 'read sender names' : 'read messages without sender names'
      saved.say(`Saved. Chat voice will ${how}.`, 'good')
    } catch (error) {
      saved.say(friendlyBridgeError(error, 'Could not save chat speech settings.'), 'bad')
    }
    // Runs after a failure as well: the checkbox is set from speech.readSenderNames again, so a
    // choice that wasn't kept doesn't stay ticked.
    update()
  }

  // The order is that of creatorPlatformOrder, not the order in which the platforms were silenced,
  // so the button and the state word list them alike.
  const silent = () => creatorPlatformOrder.filter((platform) => speech.silentPlatforms.has(platform))
  const silentNames = () =>
    silent()
      .map((platform) => platformNames[platform])
      .join(', ')

  /** When the team's pause ends; 0 without one. */
  function teamPause(): number {
    // The default covers a missing status as well as a missing time. An end that has passed counts
    // as 0, so callers can use the result as a yes or no.
    const { teamSpeechPausedUntil: until = 0 } = status.current ?? {}
    return until > Date.now() ? until : 0
  }

  const isElsewhere = () => status.current !== undefined && chatsReadElsewhere(status.current).length > 0

  // The first case that holds wins, so the order is the ranking. With a blocked output and a
  // paused chat the word is 'No output', because resuming alone would not make the voice heard.
  // The cases after the session check presume a running session; if only Twitch is silenced there,
  // the result is 'On without Twitch'.
  function standing(): [StateName, string] {
    if (!status.connected) return ['quiet', 'Not connected']
    if (output.blocked) return ['bad', 'No output']
    if (trouble.sentence) return ['bad', 'Can’t speak']
    if (speech.speechPaused) return ['waiting', 'Paused']
    if (teamPause()) return ['waiting', `Paused until ${clockTime(teamPause())}`]
    if (speech.activeSpeech && status.current?.naturalVoiceState === 'preparing') return ['waiting', 'Getting ready']
    if (status.current?.tavrinProfile.chatReaderEnabled === false) return ['quiet', 'Switched off']
    if (!status.sessionActive && status.current?.naturalVoiceState === 'failed') return ['waiting', 'Not ready yet']
    if (!status.sessionActive) return ['quiet', 'Ready']
    // Empty when no status has arrived or no chat is awaited; otherwise the sentence itself
    // becomes the state word.
    const awaited = status.current && chatsAwaited(status.current)
    if (awaited) return ['waiting', awaited]
    return silent().length > 0 ? ['waiting', `On without ${silentNames()}`] : ['good', 'On']
  }

  function updatePause(): void {
    const { speechPaused } = speech
    // In the narrow window nothing else says that the voice can't be heard.
    const unheard = isNarrow() && (trouble.sentence || (teamPause() && TEAM_PAUSED))
    // The creator's own pause goes before trouble in the word, though the colour still follows the
    // trouble. In a narrow window with a team pause and no trouble, the button reads 'Chat voice ·
    // Silent', has the state 'waiting' and carries the team's sentence as its title.
    const whether = speechPaused ? 'Off' : unheard ? 'Silent' : 'On'
    setClass(pause, 'state', Boolean(unheard))
    setState(
      pause,
      unheard ? (trouble.sentence ? 'bad' : 'waiting') : 'quiet',
      isNarrow() ? `Chat voice · ${whether}` : `${speechPaused ? 'Resume' : 'Pause'} chat voice`,
    )
    const effect = speechPaused ? 'Turn on chat text-to-speech' : 'Turn off chat text-to-speech'
    setAttribute(pause, 'title', unheard || effect)
    // Pressed stands for chat being read, so it is the opposite of speechPaused.
    setAttribute(pause, 'aria-pressed', String(!speechPaused))
  }

  // What waits is dropped when the creator chooses another output.
  const waitingCount = () => (output.blocked ? 0 : speech.speechQueue.length)
  // Set while a delayed updateNow is due. Further updates keep the running timer; restarting it
  // would let a steady flow of them put the line off without end.
  let breath: ReturnType<typeof setTimeout> | undefined

  // It can be called directly while a timer is due, so it clears that first; a leftover one would
  // block the next delay. The line prefers the active speech, then the team's pause, then the
  // reason why messages wait, and the idle sentence last.
  function updateNow(): void {
    clearTimeout(breath)
    breath = undefined
    const { activeSpeech } = speech
    const quiet = isElsewhere() ? elsewhere.now : 'Nothing is being said.'
    const idle = speech.speechPaused ? 'Only chat is paused, not thanks.' : quiet
    const waits = speech.held ? 'Listening to you for a moment.' : 'Waiting to go on.'
    const silence = waitingCount() > 0 ? waits : idle
    setText(now, activeSpeech ? `“${activeSpeech.text}”` : teamPause() ? TEAM_PAUSED : silence)
    // With nothing being said there is nothing to skip, even when messages wait.
    setFlag(skip, 'disabled', activeSpeech === undefined)
  }

  function updateWaiting(): void {
    const more = waitingCount()
    show(waiting, more > 0)
    setText(waiting, more ? `${counted(more, 'more waits', 'more wait')} to be said.` : '')
  }

  // Safe to repeat, as it sets everything from the current values. Only the spoken line may lag:
  // with no active speech, no hold and two messages waiting, it changes after 600 ms, unless a
  // message starts before that and updates it at once.
  function update(): void {
    const { activeSpeech, held, readSenderNames } = speech
    const [name, word] = standing()
    setState(state, name, word)
    // The short pause after each message of a busy chat changes nothing, or line and button would flicker all evening.
    if (activeSpeech || held || waitingCount() === 0) updateNow()
    else breath ??= setTimeout(updateNow, BREATH)
    secondHand.join(updateWaiting)
    updatePause()
    show(twoVoices, isElsewhere())
    setText(readAgain, `Read ${silentNames()} aloud again`)
    // Resuming brings them back, too.
    show(silenced, silent().length > 0 && !speech.speechPaused)
    names.input.checked = readSenderNames
    // The choice belongs to a creator, so it can't be changed while none is connected.
    setFlag(names.input, 'disabled', !status.creator)
    setText(names.root.querySelector('.help')!, readSenderNames ? example.named : example.unnamed)
  }

  const notes = element('div', { class: 'speechNotes help' }, waiting, timing.root)
  // The elements in standing, pause and choices are the same ones that are placed in the card. A
  // page element has one parent, so putting them elsewhere takes them out of root, while update
  // goes on serving them.
  return {
    standing: [state, now, notes],
    pause,
    choices: [silenced, names.root, saved.root],
    root: createCard(
      {
        id: 'chatVoiceCard',
        title: 'Chat voice',
        findBy: 'mute, silence, skip, TTS, read aloud',
        help: 'Messages are read in order, so busy chat can fall behind. Words in other alphabets than the Latin one are left out.',
        aside: state,
      },
      element('div', { class: 'speechNowRow' }, now, element('div', { class: 'actions' }, skip, pause)),
      twoVoices,
      notes,
      silenced,
      names.root,
      saved.root,
    ),
    update,
  }
}
