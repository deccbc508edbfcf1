/*
 * Checks who answers a command in chat. Features provide their words as functions, ownerOf finds
 * the one owner of a line, and requireFree refuses a word that another feature has.
 */
import { expect, test } from 'vitest'
import { ChatCommands } from './chat-commands.ts'

test('each line has one owner, also when two features want the same word', () => {
  const commands = new ChatCommands()
  // Changed near the end, to show that the words are asked for anew at each lookup.
  let join = '!join'
  commands.provide('game queue', () => [join, '!vote'])
  commands.provide('shared poll', () => ['!vote'])
  // The poll gets '!vote' although it was provided second, as the fixed order of owners decides.
  // Only the whole first word counts, with its sign, so 'join' and '!joined' belong to nobody.
  expect(['!vote 2', ' !JOIN ', 'join', '!joined', ''].map((line) => commands.ownerOf(line))).toEqual([
    'shared poll',
    'game queue',
    undefined,
    undefined,
    undefined,
  ])
  expect(() => commands.requireFree('game queue', ['!play', '!Vote'])).toThrow(
    '!Vote already belongs to your polls. Choose another command.',
  )
  expect(() => commands.requireFree('game queue', ['!join'])).not.toThrow()
  expect(() => commands.requireFree('giveaways', ['!join me'])).toThrow('already belongs to your game queue')
  // Charity provided nothing here; its word is taken all the same.
  expect(() => commands.requireFree('giveaways', ['!Charity'])).toThrow('already belongs to your charity campaign')
  expect(commands.ownerOf('！ｖｏｔｅ　１')).toBe('shared poll')
  join = '!play'
  expect(commands.ownerOf('!join')).toBeUndefined()
})
