import likeness from 'unhomoglyph/data.json' with { type: 'json' }

/** Unicode's table of confusable characters: what each is drawn like. */
const table: Readonly<Record<string, string>> = likeness

/** Stands for what could be an I, an l or a 1. */
export const UPRIGHT = '1'

/** Signs for which the table names no Latin letter: small capitals, and the rest of what fonts for names are made of. */
const missing: Readonly<Record<string, string>> = {
  ᴀ: 'a',
  ⲁ: 'a',
  ⱥ: 'a',
  ʙ: 'b',
  ⲃ: 'b',
  ς: 'c',
  ᴅ: 'd',
  ᴇ: 'e',
  ⲉ: 'e',
  ꜰ: 'f',
  ɢ: 'g',
  ʜ: 'h',
  ᴊ: 'j',
  ᴋ: 'k',
  ʟ: 'l',
  ᴍ: 'm',
  ɴ: 'n',
  ᴘ: 'p',
  ᴛ: 't',
  ω: 'w',
  ᗩ: 'a',
  ᑕ: 'c',
  ᑎ: 'n',
  ᔕ: 's',
  ᗯ: 'w',
  ӏ: UPRIGHT,
  ꮖ: UPRIGHT,
}

function letterOf(like = ''): string | undefined {
  if (like === 'l') return UPRIGHT
  return like === 'rn' ? 'm' : /^[a-z]$/i.exec(like)?.[0]
}

/** The Latin letter that a sign is drawn as, with a stroke or a hook more. */
const barelyLetter = (sign: string) => letterOf(table[sign]?.normalize('NFD').replace(/\p{M}/gu, ''))

const isLatin = (text: string) => /\p{sc=Latin}/u.test(text)

/** The Latin letter that a sign resembles in one of its sizes. Small letters of other alphabets are often small capitals. */
function nearLetter(sign: string): string | undefined {
  const found = missing[sign.toLowerCase()] ?? (isLatin(sign) ? undefined : barelyLetter(sign))
  return found ?? letterOf(table[sign.toUpperCase()])?.toLowerCase()
}

/** A word of one of these alphabets alone: “но” is no “ho”, though their capitals are drawn the same. */
const ownWord = /^(?:[\p{sc=Cyrillic}\p{M}]+|[\p{sc=Greek}\p{M}]+)$/u
/** “اها” is no “lol”: nobody reads it from the left. */
const fromTheRight = /^(?=\p{L})[\p{sc=Arabic}\p{sc=Hebrew}\p{M}]+$/u
const others = /[^\u0000-\u007f]/gu

/** A text with Latin letters in the place of those that look like them; `all`: also where a word is another alphabet's own. */
export function withoutLookalikes(text: string, all = false): string {
  return text.replace(/[\p{L}\p{M}]+|[^\u0000-\u007f]/gu, (run) => {
    if (fromTheRight.test(run)) return run
    const own = !all && ownWord.test(run)
    return run.replace(others, (sign) => letterOf(table[sign]) ?? (own ? undefined : nearLetter(sign)) ?? sign)
  })
}

/** A text without strokes and hooks on Latin letters, which Unicode doesn't take apart as it does with accents. */
export function withoutStrokes(text: string): string {
  return text.replace(others, (sign) => (isLatin(sign) ? barelyLetter(sign) : undefined) ?? sign)
}
