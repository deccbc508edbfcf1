/*
 * Pins down the two verdicts on a chat line: whether it is a question worth an answer, and whether
 * it holds a blocked phrase. Most phrase cases are about disguises such as lookalike letters,
 * strokes and invisible signs, and about ordinary words of other languages that must not be caught
 * by mistake.
 */
import { expect, test } from 'vitest'
import { classifyChat, isResponseWorthyQuestion, phraseTest } from './chat-classifier.ts'

// With a question mark three words are enough, as in 'why not now?'. Without one it takes four and
// a question word at the start, as in 'how are you doing'.
test.each([
  'What time do you normally stream?',
  'Can you explain how that works?',
  'where did you get that game',
  'Does the Tavrin work on Kick',
  'why not now?',
  'how are you doing',
])('takes "%s" for a question', (message) => {
  expect(isResponseWorthyQuestion(message)).toBe(true)
})

// These fail for different reasons: 'how good is it?' is a reaction, 'why not?' has two words,
// 'how are you' has three and no mark, and 'a b' is under 4 characters. The last one has 4 + 498 +
// 1 = 503 characters, over the limit of 500.
test.each([
  'what a great stream',
  'how amazing was that',
  'how good is it?',
  'can confirm this works',
  'is live now on Twitch',
  'really?',
  'why not?',
  'how are you',
  'I love this stream!',
  "doesn't matter to me at all",
  'a b',
  `why ${'x '.repeat(249)}?`,
])('takes "%s" for no question', (message) => {
  expect(isResponseWorthyQuestion(message)).toBe(false)
})

// The pairs that expect false matter as much as the others: a flag isn't the word “us”, a phrase
// with its own accent or stroke doesn't catch the plain word, and a phrase that is empty or only
// signs matches nothing.
test.each([
  ['Do not call me an ass', 'ass', true],
  ['That class was helpful', 'ass', false],
  ['Please shut...up now', 'shut up', true],
  ['ＳＨＵＴ　ＵＰ', 'shut up', true],
  ['Please sh\u200but\u00ad up', 'shut up', true],
  ['I don’t care', "don't", true],
  ['What a bádword', 'badword', true],
  ['b\u0336a\u0336d\u0336word!', 'badword', true],
  ['b\u0430dword', 'badword', true],
  ['ВADWORD', 'badword', true],
  ['ʙᴀᴅᴡᴏʀᴅ', 'badword', true],
  ['🅱🅰🅳 🅦🅞🅡🅓', 'bad word', true],
  ['ƀađwørd', 'badword', true],
  ['🇧\u200b🇦\u200b🇩 word', 'bad word', true],
  ['🇧🇦🇩 word', 'bad word', true],
  ['Greetings from the 🇺🇸!', 'us', false],
  ['ꓓꓲꓚꓗ', 'dick', true], // Lisu
  ['ᎠᎥᏟᏦ', 'dick', true], // Cherokee
  ['ⲃⲉⲥⲟⲙⲉ', 'become', true], // Coptic
  ['pყthon', 'python', true], // with a Georgian letter
  ['⒟⒤⒞⒦ Ⓓⓘⓒⓚ', 'dick dick', true],
  ['p๐rn p٥rn', 'porn porn', true], // with a Thai zero and an Arabic five
  ['badǀy', 'badly', true],
  ['но это рот', 'ho', false], // Russian: but this is a mouth
  ['اها', 'lol', false], // Arabic: aha
  ['cукa', 'сука', true], // with two Latin letters
  ['Hej Bosse', 'bøsse', false],
  ['chào các bạn', 'cặc', false],
  ['đồ con cặc', 'cặc', true],
  ['ガス', 'カス', false],
  ['заткнись', 'Заткнись', true],
  ['anything', '', false],
  ['anything!', '!!', false],
])('in "%s" finds "%s": %s', (message, phrase, found) => {
  expect(phraseTest([phrase])(message)).toBe(found)
})

test('judges question and phrase apart', () => {
  expect(classifyChat('What class are you playing?', phraseTest(['ass']))).toEqual({
    responseWorthyQuestion: true,
    blockedPhraseMatched: false,
  })
  // “What a” opens a reaction, but only as a whole word, so 'What ass' still passes as a question.
  expect(classifyChat('What ass are you playing?', phraseTest(['shut up', 'ass']))).toEqual({
    responseWorthyQuestion: true,
    blockedPhraseMatched: true,
  })
})
