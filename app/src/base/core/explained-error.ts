/** An error whose message is a sentence for the creator; of any other, the feature says its own. */
export class ExplainedError extends Error {}

export function explanationOf(error: unknown, usual: string): string {
  return error instanceof ExplainedError ? error.message : usual
}
