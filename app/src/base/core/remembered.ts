/**
 * Makes a value anew only when it is asked for another key than the last time. The same settings come as new
 * objects with every answer and every snapshot, so keys are told apart by what they hold.
 */
export function remembered<Key, Value>(make: (key: Key) => Value): (key: Key) => Value {
  let last: { key: Key; content: string; value: Value } | undefined
  return (key) => {
    if (last && last.key === key) return last.value
    const content = JSON.stringify(key) ?? ''
    last = { key, content, value: last?.content === content ? last.value : make(key) }
    return last.value
  }
}
