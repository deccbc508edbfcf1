const numbers = new Intl.NumberFormat('en-US')

/** "1,200": how every sentence and list writes a number. */
export function countText(count: number): string {
  return numbers.format(count)
}

/** "1 raid", "1,200 raids". Where "s" doesn't make the plural, `many` does. */
export function counted(count: number, one: string, many = `${one}s`): string {
  return `${countText(count)} ${count === 1 ? one : many}`
}
