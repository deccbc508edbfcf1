/*
 * Turns one chat line into a request to the crowd: to leave, to get help, or to join with a look
 * and perhaps a reaction. The first word decides whether the line concerns the crowd at all, and
 * the words after it are matched against the known topics, looks and reactions. No state is kept
 * and the crowd isn't touched here, so the caller carries out whatever comes back. The help texts
 * stand beside the parser because their keys are also the words that ask for them.
 */
import {
  type CrowdReaction,
  type TavrinLook,
  tavrinAccessories,
  tavrinCharacters,
  tavrinColors,
  tavrinFamilies,
  tavrinFinishes,
} from '@qiv/events/crowd/tavrin-looks'
import { commandLine } from '../../chat/chat-rules/chat-commands.ts'

export const JOIN = '!tavrin'
export const LEAVE = '!leavetavrin'

/** What a viewer can ask about. Every answer fits into the shortest chat line that a platform takes. */
export const crowdHelp = {
  help: `Say !tavrin to join and !leavetavrin to go. Try !tavrin wave, dance, bow, sit or sleep. Looks: !tavrin colors / robots / animals / jobs / styles`,
  colors: `Colors: ${tavrinColors.join(', ')}. Use !tavrin blue.`,
  designs: 'There are robots, animals and jobs. See them with !tavrin robots / animals / jobs',
  styles:
    'Accessories: none, cap, headphones, crown, glasses. Finishes: polished, matte, metal. Use !tavrin accessory crown or !tavrin finish metal.',
  robots: `Robots: ${tavrinFamilies.robots.join(', ')}. Use !tavrin orbit.`,
  animals: `Animals: ${tavrinFamilies.animals.join(', ')}. Use !tavrin fox.`,
  jobs: `Jobs: ${tavrinFamilies.jobs.join(', ')}. Use !tavrin chef.`,
} as const
export type CrowdHelpTopic = keyof typeof crowdHelp

const reactions: Readonly<Record<string, CrowdReaction>> = {
  hi: 'hi',
  hello: 'hi',
  wave: 'wave',
  bow: 'bow',
  dance: 'dance',
  celebrate: 'celebrate',
  cheer: 'celebrate',
  sit: 'sit',
  sleep: 'sleep',
}

export type CrowdCommand =
  | { kind: 'leave' }
  | { kind: 'help'; topic: CrowdHelpTopic }
  | { kind: 'join'; look: Partial<TavrinLook>; reaction?: CrowdReaction }

const oneOf = <const Value>(values: readonly Value[], word: string | undefined): Value | undefined =>
  values.find((value) => value === word)

/** Words that are followed by their value. */
const named = {
  color: (word?: string) => ({ color: oneOf(tavrinColors, word) }),
  accessory: (word?: string) => ({ accessory: oneOf(tavrinAccessories, word) }),
  finish: (word?: string) => ({ finish: oneOf(tavrinFinishes, word) }),
}

/**
 * The last word of a kind wins, because `Object.fromEntries` keeps the later of two equal keys:
 * with two known colors, the second is worn.
 */
function lookOf(words: readonly string[]): Partial<TavrinLook> {
  const found: { [Field in keyof TavrinLook]?: TavrinLook[Field] | undefined }[] = []
  for (let place = 0; place < words.length; place += 1) {
    const word = words[place]!
    // Only own keys count, so a chat word such as `constructor` isn't taken for a field by way of
    // the prototype.
    if (Object.hasOwn(named, word)) {
      // Steps onto the value, so it isn't read again as a word of its own. At the end of the line
      // there is no value, and the field stays undefined.
      place += 1
      found.push(named[word as keyof typeof named](words[place]))
    } else if (word === 'stay' || word === 'roam') found.push({ roaming: word === 'roam' })
    else found.push({ character: oneOf(tavrinCharacters, word) }, { color: oneOf(tavrinColors, word) })
  }
  // An unknown word yields undefined fields. Left in, they would wipe out a color or character
  // found earlier in the line.
  const known = found.flatMap((fields) => Object.entries(fields)).filter(([, value]) => value !== undefined)
  return Object.fromEntries(known)
}

/** What a line asks of the crowd; nothing for ordinary talk. Words that mean nothing here are passed over. */
export function readCrowdCommand(line: string): CrowdCommand | undefined {
  const [command, ...words] = commandLine(line).split(/\s+/)
  if (command === LEAVE) return { kind: 'leave' }
  if (command !== JOIN) return undefined
  const [first = ''] = words
  // A topic counts only directly after the command; further back it is passed over like an unknown
  // word.
  if (Object.hasOwn(crowdHelp, first)) return { kind: 'help', topic: first as CrowdHelpTopic }
  // Here the first match wins, unlike for looks: `!tavrin wave dance` waves.
  const reaction = words.find((word) => Object.hasOwn(reactions, word))
  return { kind: 'join', look: lookOf(words), ...(reaction && { reaction: reactions[reaction]! }) }
}
