/** Refuses what was made for settings that have changed since. */
export function requireRevision(
  { revision }: { revision: number },
  expected: unknown,
  sentence = 'Goal settings changed. Refresh before saving again.',
): void {
  if (expected !== revision) throw new Error(sentence)
}
