/** Whether a chat reader's start failed only because the creator stopped it, or left, while it was under way. */
export function isCancelledStart(error: unknown): boolean {
  return /\bchat start cancelled;/i.test(String(error))
}
