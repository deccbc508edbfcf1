/** Those of the names that the command line asks for, or all of them. */
export function chosen<Name extends string>(names: readonly Name[]): readonly Name[] {
  const asked = process.argv.slice(2)
  const unknown = asked.find((name) => !names.includes(name as Name))
  if (unknown) throw new Error(`There is no "${unknown}". Choose from: ${names.join(', ')}`)
  return asked.length === 0 ? names : names.filter((name) => asked.includes(name))
}
