/** Gives a value that is made once, when it is first asked for. One made with its module would hold up the start. */
export function whenNeeded<Value>(make: () => Value): () => Value {
  let made: { value: Value } | undefined
  return () => {
    made ??= { value: make() }
    return made.value
  }
}
