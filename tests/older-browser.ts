/** Run in a page before its own scripts, this takes away what the browsers of older streaming software lack. */
export function forgetNewerWays(): void {
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()))
  const lately: [object, string[]][] = [
    [AbortSignal, ['any']],
    [Array, ['fromAsync']],
    [Array.prototype, ['toReversed', 'toSorted', 'toSpliced', 'with']],
    [iterators, ['every', 'filter', 'find', 'flatMap', 'forEach', 'map', 'some', 'take', 'toArray']],
    [Map, ['groupBy']],
    [Object, ['groupBy']],
    [Promise, ['try', 'withResolvers']],
    [Set.prototype, ['difference', 'intersection', 'isSubsetOf', 'union']],
    [URL, ['canParse', 'parse']],
  ]
  for (const [holder, names] of lately) for (const name of names) Reflect.deleteProperty(holder, name)
}

const newerRules = /@(?:container|scope|starting-style)|:(?:has|dir)\(/
/** `text-wrap` is not among them: without it, a last line is merely shorter. */
const newerProperties = /(?<=[{;])(?:container|rotate|scale|translate)[a-z-]*:/
const newerValues = /(?:color-mix|light-dark|oklab|oklch)\(|[\d.](?:cq|[dls]v)(?:[bhiw]|min|max)\b/
const newer = new RegExp([newerRules, newerProperties, newerValues].map(({ source }) => source).join('|'), 'g')

/** What a built style sheet says that those browsers don't know: they drop the declaration or rule it stands in. */
export function newerStyles(sheet: string): string[] {
  return sheet.replaceAll(/url\([^)]*\)/g, '').match(newer) ?? []
}
