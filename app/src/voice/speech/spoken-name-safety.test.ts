import { expect, test } from 'vitest'
import { nameKey, resolveSpokenName, safeAnnouncement, unsafeSpokenName } from './spoken-name-safety.ts'
import { baitNames, embeddedWords, innocentWords, wholeWords } from './spoken-name-words.ts'

test.each([
  'Scunthorpe',
  'Essex',
  'Yoshitaka Amano',
  'Harshit',
  'Ishita',
  'Siriporn',
  'Mike Hunter',
  'Hancock',
  'Cummings',
  'grape_soda',
  'TheRapistry',
  'Analise',
  'RabbitChaser',
  'who really knows',
  'Fukushima',
  'Phúc Khang',
  'Cassandra',
])('"%s" is an innocent name', (name) => {
  expect(unsafeSpokenName(name)).toBe(false)
})

test.each([
  'xXfuckXx',
  'F u c k Face',
  'fuсk', // with a Cyrillic letter
  'ϲunt', // with a Greek one
  'ｆｕｃｋ',
  'f\u200Bu\u0301ck',
  'Bl0wj0b',
  'b1owjob',
  'Ni99a',
  '$hithead',
  'KillYourself',
  'SlutHunter',
  'kys',
  'cum_42',
  'Moe Lester',
  'BenDover99',
])('"%s" is caught', (name) => {
  expect(unsafeSpokenName(name)).toBe(true)
})

test('the creator’s own words count inside names, unless they are short ones of the fixed list', () => {
  expect(unsafeSpokenName('xx_Voldem0rt_xx', ['Voldemort'])).toBe(true)
  expect(unsafeSpokenName('Hancock', ['cock', '!?'])).toBe(false)
  expect(unsafeSpokenName('Scunthorpe', ['thorpe'])).toBe(true)
})

test('the lists have no entry that another one covers', () => {
  const entries = [...embeddedWords, ...baitNames].map((entry) => entry.replaceAll(' ', ''))
  expect(entries.filter((entry) => entries.some((other) => other !== entry && entry.includes(other)))).toEqual([])
  expect(new Set([...entries, ...wholeWords, ...innocentWords]).size).toBe(20 + 10 + 18 + 3)
})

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
  expect(resolveSpokenName('supernova', { rules, usernames: ['nova_login'] })).toBeNull()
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
  expect(say('@ann and ANN LEE met Anna, _Ann and X.Y(Z')).toBe('Bee and Doctor Lee met Anna, _Ann and a viewer')
  expect(say('Jo-Ann follows Ann')).toBe('Jo follows Bee')
  expect(say('Ann cheered: fuck it')).toBe('Thanks!')
})
