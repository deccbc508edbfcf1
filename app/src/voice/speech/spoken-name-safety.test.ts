/*
 * Exercises name handling from the comparison key, through the choice of one name to speak, to the
 * rewriting of a whole sentence. The real word filter runs throughout, so the rude sample names
 * must stay ones that it refuses.
 */
import { expect, test } from 'vitest'
import { nameKey, resolveSpokenName, safeAnnouncement } from './spoken-name-safety.ts'

test('names are compared without what nobody sees', () => {
  expect(nameKey(' @Nova\u200B   Plays ')).toBe(nameKey('nova plays'))
})

test('the creator’s rules decide, and silence wins over a nickname', () => {
  const rules = [
    { name: 'nova_login', nickname: 'Nova' },
    { name: 'Supernova', nickname: '' },
    { name: 'Bob', nickname: 'Sh1thead' },
  ]
  expect(resolveSpokenName('NovaPlays', { rules, usernames: ['@Nova_Login'] })).toBe('Nova')
  // Both rules match here, one by the name and one by the login. The empty nickname wins although
  // the other rule comes first in the list.
  expect(resolveSpokenName('supernova', { rules, usernames: ['nova_login'] })).toBeNull()
  // An unsafe nickname gives null; the viewer's own harmless name isn't used in its place.
  expect(resolveSpokenName('Bob', { rules })).toBeNull()
  expect(resolveSpokenName('Ada', { rules, usernames: ['fuckface'] })).toBeNull()
  expect(resolveSpokenName('Ada', { rules })).toBe('Ada')
})

test('an announcement says the creator’s names, each in one pass', () => {
  const rules = [
    { name: 'Ann', nickname: 'Bee' },
    { name: 'Bee', nickname: 'Cat' },
    { name: 'Ann Lee', nickname: 'Doctor Lee' },
    { name: 'x.y(z', nickname: '' },
    { name: 'Jo-Ann', nickname: 'Jo' },
  ]
  const say = (text: string) => safeAnnouncement(text, 'Thanks!', { rules })
  // "Ann" becomes "Bee" and stays so, because the replaced text isn't searched again for the rule
  // that turns "Bee" into "Cat". "Anna" and "_Ann" fail the check for a neighbouring letter or
  // underscore.
  expect(say('@ann and ANN LEE met Anna, _Ann and X.Y(Z')).toBe('Bee and Doctor Lee met Anna, _Ann and a viewer')
  expect(say('Jo-Ann follows Ann')).toBe('Jo follows Bee')
  expect(say('Ann cheered: fuck it')).toBe('Thanks!')
})
