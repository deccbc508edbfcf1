/** Cyrillic and Greek letters that look like Latin ones, small or as capitals. */
const lookalikes: Readonly<Record<string, string>> = {
  а: 'a',
  ɑ: 'a',
  α: 'a',
  в: 'b',
  с: 'c',
  // What decomposing makes of ϲ.
  ς: 'c',
  ԁ: 'd',
  е: 'e',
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
  о: 'o',
  ο: 'o',
  р: 'p',
  ρ: 'p',
  ѕ: 's',
  т: 't',
  τ: 't',
  υ: 'u',
  ν: 'v',
  ԝ: 'w',
  х: 'x',
  χ: 'x',
  у: 'y',
}
const anyLookalike = new RegExp(`[${Object.keys(lookalikes).join('')}]`, 'g')

/** A text in lower case, with Latin letters in the place of those that look like them. */
export function withoutLookalikes(text: string): string {
  return text.replace(anyLookalike, (letter) => lookalikes[letter]!)
}
