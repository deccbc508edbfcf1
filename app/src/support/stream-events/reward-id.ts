/** Whether a value can be a platform's id of a channel point reward. */
export function isRewardId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,200}$/.test(value)
}

/** Stands for all rewards where a list names some. */
export const EVERY_REWARD = '*'
