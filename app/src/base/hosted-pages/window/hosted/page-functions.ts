/** Calls functions that the control center's pages may offer. Names come from the contract with the service. */

function offered(name: string): ((...input: unknown[]) => unknown) | undefined {
  const found: unknown = Reflect.get(window, name)
  return typeof found === 'function' ? (found as (...input: unknown[]) => unknown) : undefined
}

/** Answers whether the page offers the function. What that answers isn't passed on: it may be anything. */
export async function tellPage(name: string, ...input: unknown[]): Promise<boolean> {
  const call = offered(name)
  await call?.(...input)
  return call !== undefined
}

/** The answer of the first of these functions that the page offers. */
export async function askPage(...names: string[]): Promise<unknown> {
  const call = names.map(offered).find((found) => found !== undefined)
  return call?.()
}
