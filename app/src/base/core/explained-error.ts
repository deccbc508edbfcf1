/** An error whose message is a sentence for the creator; of any other, the feature says its own. */
export class ExplainedError extends Error {}
