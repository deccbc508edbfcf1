/** Cyrillic, Greek and Armenian letters that look like Latin ones, small or as capitals. */
const lookalikes: Readonly<Record<string, string>> = {
  а: 'a',
  ɑ: 'a',
  α: 'a',
  в: 'b',
  β: 'b',
  с: 'c',
  // What decomposing makes of ϲ.
  ς: 'c',
  ԁ: 'd',
  е: 'e',
  ε: 'e',
  ɡ: 'g',
  н: 'h',
  һ: 'h',
  і: 'i',
  ι: 'i',
  ı: 'i',
  ј: 'j',
  к: 'k',
  κ: 'k',
  ӏ: 'l',
  м: 'm',
  μ: 'm',
  η: 'n',
  о: 'o',
  ο: 'o',
  օ: 'o',
  р: 'p',
  ρ: 'p',
  ѕ: 's',
  т: 't',
  τ: 't',
  υ: 'u',
  ν: 'v',
  ԝ: 'w',
  ω: 'w',
  х: 'x',
  χ: 'x',
  у: 'y',
  ζ: 'z',
  // Small capitals.
  ᴀ: 'a',
  ʙ: 'b',
  ᴄ: 'c',
  ᴅ: 'd',
  ᴇ: 'e',
  ꜰ: 'f',
  ɢ: 'g',
  ʜ: 'h',
  ɪ: 'i',
  ᴊ: 'j',
  ᴋ: 'k',
  ʟ: 'l',
  ᴍ: 'm',
  ɴ: 'n',
  ᴏ: 'o',
  ᴘ: 'p',
  ʀ: 'r',
  ꜱ: 's',
  ᴛ: 't',
  ᴜ: 'u',
  ᴠ: 'v',
  ᴡ: 'w',
  ʏ: 'y',
  ᴢ: 'z',
}
const anyLookalike = new RegExp(`[${Object.keys(lookalikes).join('')}]`, 'g')

/** White letters in black circles and squares, each a row from A to Z. */
const FIRST_BADGE = 0x1f150
const badges = /[\u{1F150}-\u{1F169}\u{1F170}-\u{1F189}]/gu

/** A text in lower case, with Latin letters in the place of those that look like them. */
export function withoutLookalikes(text: string): string {
  return text
    .replace(anyLookalike, (letter) => lookalikes[letter]!)
    .replace(badges, (badge) => String.fromCharCode(97 + ((badge.codePointAt(0)! - FIRST_BADGE) % 32)))
}

/** Latin letters with a stroke or a hook, which Unicode doesn't take apart as it does with accents. */
const strokes: Readonly<Record<string, string>> = {
  a: 'ⱥ',
  b: 'ƀɓ',
  c: 'ȼ',
  d: 'đðɗ',
  e: 'ɇ',
  g: 'ǥɠ',
  h: 'ħɦ',
  i: 'ɨ',
  j: 'ɉ',
  k: 'ƙ',
  l: 'łƚ',
  o: 'ø',
  p: 'ƥ',
  r: 'ɍ',
  t: 'ŧƭ',
  u: 'ʉ',
  v: 'ʋ',
  y: 'ɏ',
  z: 'ƶ',
}
const plainOf = new Map(Object.entries(strokes).flatMap(([plain, letters]) => [...letters].map((one) => [one, plain])))
const anyStroke = new RegExp(`[${[...plainOf.keys()].join('')}]`, 'g')

/** A text in lower case without such strokes. */
export function withoutStrokes(text: string): string {
  return text.replace(anyStroke, (letter) => plainOf.get(letter)!)
}
