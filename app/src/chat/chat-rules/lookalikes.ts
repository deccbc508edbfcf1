import likeness from 'unhomoglyph/data.json' with { type: 'json' }
import { whenNeeded } from '../../base/core/when-needed.ts'

/** Stands for what could be an I, an l or a 1. */
export const UPRIGHT = '1'

/** Small letters for which Unicode's table of confusable characters names no Latin one. */
const missing: Readonly<Record<string, string>> = {
  ⲁ: 'a',
  ⲃ: 'b',
  ⲉ: 'e',
  ꮖ: UPRIGHT,
  ς: 'c',
  ω: 'w',
  ӏ: UPRIGHT,
  ⱥ: 'a',
  ꜰ: 'f',
  ᴋ: 'k',
  ᴍ: 'm',
  ɴ: 'n',
}

/** The one Latin letter that a sign is drawn like, if it is. */
function letterOf(like = ''): string | undefined {
  if (like === 'l') return UPRIGHT
  return like === 'rn' ? 'm' : /^[a-z]$/i.exec(like)?.[0]
}

const isLatin = (text: string) => /\p{sc=Latin}/u.test(text)

const letters = whenNeeded(() => {
  const table: Readonly<Record<string, string>> = likeness
  /** Drawn the same. */
  const same = new Map<string, string>()
  /** Small capitals, and letters with a mark more than the Latin one. */
  const near = new Map(Object.entries(missing))
  /** Latin letters with a stroke or a hook, which Unicode doesn't take apart as it does with accents. */
  const struck = new Map<string, string>()
  for (const [sign, like] of Object.entries(table)) {
    if (sign <= '\u007f') continue
    const letter = letterOf(like)
    const bare = letterOf(like.normalize('NFD').replace(/\p{M}/gu, ''))
    const capital = letterOf(table[sign.toUpperCase()])?.toLowerCase()
    if (letter) same.set(sign, letter)
    else if (bare) (isLatin(sign) ? struck : near).set(sign, bare)
    // The table likens “в” to the small capital “ʙ”, and only their capitals to “B”. But “β” is like “ß”, too.
    else if (capital && /^\p{L}$/u.test(like) && like !== 'ß') near.set(like, capital)
  }
  return { same, near, struck }
})

/** The Latin letter that a sign only resembles, in one of its sizes. */
function nearLetter(sign: string): string | undefined {
  const { same, near } = letters()
  return near.get(sign) ?? near.get(sign.toLowerCase()) ?? same.get(sign.toUpperCase())?.toLowerCase()
}

/** A word of one of these alphabets alone: “но” is no “ho”, though their capitals are drawn the same. */
const ownWord = /^(?:[\p{sc=Cyrillic}\p{M}]+|[\p{sc=Greek}\p{M}]+)$/u
/** “اها” is no “lol”: nobody reads it from the left. */
const fromTheRight = /^[\p{sc=Arabic}\p{sc=Hebrew}\p{M}]+$/u
const beyondAscii = /[^\u0000-\u007f]/

/** A text with Latin letters in the place of those that look like them; `all`: also where a word is another alphabet's own. */
export function withoutLookalikes(text: string, all = false): string {
  if (!beyondAscii.test(text)) return text
  const { same } = letters()
  return text.replace(/[\p{L}\p{M}]+|[^\u0000-\u007f]/gu, (run) => {
    if (fromTheRight.test(run)) return run
    const own = !all && ownWord.test(run)
    return Array.from(run, (sign) => same.get(sign) ?? (own ? undefined : nearLetter(sign)) ?? sign).join('')
  })
}

export function withoutStrokes(text: string): string {
  if (!beyondAscii.test(text)) return text
  const { struck } = letters()
  return Array.from(text, (sign) => struck.get(sign) ?? sign).join('')
}
